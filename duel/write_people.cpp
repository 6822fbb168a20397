// write-people FOLDER: the files of those who fight, as people.h reads them. A file whose name ends
// with 0 has the colours of the first player, one with 1 those of the second.
#include <array>
#include <filesystem>
#include <string>
#include <string_view>

#include "common/files.h"
#include "common/text.h"

namespace {

using Color = std::array<uint8_t, 3>;

struct Person {
    const char* code;
    std::string_view name;
    uint16_t size;
    uint8_t power, speed;  // 16 is the middle.
    Color skin, hair, shirt, trousers, gloves, shoes, armour;
};

constexpr Person kPeople[] = {
    {"VES",
     "VESNA",
     63000,
     16,
     17,
     {29, 21, 16},
     {27, 8, 4},
     {6, 13, 28},
     {26, 26, 29},
     {28, 24, 6},
     {9, 6, 12},
     {12, 21, 31}},
    {"DOR",
     "DORRIK",
     65535,
     16,
     16,
     {25, 17, 12},
     {5, 4, 4},
     {25, 5, 5},
     {9, 9, 12},
     {22, 22, 22},
     {6, 4, 3},
     {24, 19, 8}},
    {"MAZ",
     "MAZREN",
     64500,
     15,
     18,
     {19, 12, 8},
     {28, 28, 28},
     {8, 20, 9},
     {24, 22, 14},
     {12, 9, 5},
     {12, 9, 5},
     {20, 24, 20}},
    {"BOL",
     "BOLGAN",
     65535,
     20,
     12,
     {26, 18, 13},
     {16, 8, 3},
     {28, 18, 4},
     {12, 7, 4},
     {6, 6, 7},
     {6, 6, 7},
     {20, 20, 21}},
    {"TES",
     "TESSA",
     61500,
     14,
     20,
     {30, 23, 19},
     {30, 26, 10},
     {29, 29, 29},
     {5, 12, 10},
     {26, 6, 10},
     {26, 6, 10},
     {8, 26, 20}},
    {"LIL",
     "LILUNE",
     59000,
     13,
     22,
     {31, 24, 20},
     {8, 18, 12},
     {10, 24, 14},
     {29, 29, 24},
     {30, 16, 22},
     {14, 8, 5},
     {26, 31, 18}},
    {"KIV",
     "KIVOR",
     65000,
     18,
     18,
     {28, 20, 15},
     {10, 7, 16},
     {16, 7, 24},
     {6, 5, 10},
     {8, 24, 22},
     {4, 4, 8},
     {24, 14, 31}},
    {"PON",
     "PONDO",
     60500,
     22,
     14,
     {24, 24, 12},
     {8, 12, 4},
     {24, 20, 8},
     {18, 14, 6},
     {30, 12, 4},
     {10, 8, 4},
     {20, 28, 10}},
    // Those of the second disc.
    {"DEZ",
     "DEZEDUVA",
     65535,
     20,
     19,
     {18, 22, 26},
     {31, 31, 31},
     {4, 4, 6},
     {14, 3, 5},
     {31, 26, 8},
     {3, 3, 4},
     {28, 6, 8}},
    {"LPK",
     "LILUNE",
     59000,
     13,
     22,
     {31, 24, 20},
     {8, 18, 12},
     {31, 15, 21},
     {31, 26, 28},
     {28, 8, 16},
     {24, 8, 14},
     {31, 21, 26}},
    {"LWR",
     "LILUNE",
     59000,
     13,
     22,
     {31, 24, 20},
     {8, 18, 12},
     {14, 18, 29},
     {29, 29, 31},
     {31, 31, 31},
     {31, 31, 31},
     {30, 30, 31}},
    {"LUN",
     "LILUNE",
     59000,
     13,
     22,
     {31, 24, 20},
     {8, 18, 12},
     {6, 8, 16},
     {6, 8, 16},
     {28, 28, 28},
     {5, 3, 3},
     {12, 14, 22}},
    {"LBE",
     "LILUNE",
     59000,
     14,
     22,
     {31, 24, 20},
     {8, 18, 12},
     {31, 24, 6},
     {8, 24, 30},
     {31, 24, 20},
     {31, 24, 20},
     {31, 28, 14}},
};

// The second player's clothes have their colours' parts exchanged.
Color Other(Color color, bool second) {
    return second ? Color{color[1], color[2], color[0]} : color;
}

std::vector<uint8_t> FileOf(const Person& person, bool second) {
    constexpr size_t kNameLength = 12;
    std::vector<uint8_t> file(person.name.begin(), person.name.end());
    file.resize(kNameLength);
    file.insert(file.end(), {static_cast<uint8_t>(person.size >> 8),
                             static_cast<uint8_t>(person.size), person.power, person.speed});
    const Color armour = Other(person.armour, second);
    for (const Color& color :
         {person.skin, person.hair, Other(person.shirt, second), Other(person.trousers, second),
          Other(person.gloves, second), Other(person.shoes, second), armour, armour}) {
        file.insert(file.end(), color.begin(), color.end());
    }
    return file;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) return 2;
    for (const Person& person : kPeople) {
        for (const bool second : {false, true}) {
            const std::string name = ostrel::Format("M%s%d.BIN", person.code, second);
            if (!ostrel::ReplaceFile(std::filesystem::path(arguments[1]) / name,
                                     FileOf(person, second)))
                return 1;
        }
    }
    return 0;
}
