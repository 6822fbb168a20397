// write-people FOLDER: the files of those who fight, as people.h reads them. A file whose name ends
// with 0 has the colours of the first player, one with 1 those of the second. Each has a portrait,
// too.
#include <array>
#include <filesystem>
#include <string>
#include <string_view>

#include "common/files.h"
#include "common/text.h"
#include "duel/people_table.h"
#include "duel/portrait.h"

namespace {

using duel::Color, duel::Person, duel::kPeople;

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

bool Write(const std::filesystem::path& folder, const std::string& name,
           const std::vector<uint8_t>& file) {
    return ostrel::ReplaceFile(folder / name, file);
}

int main(int count, char** arguments) {
    if (count != 2) return 2;
    constexpr int kOnFirstDisc = std::size(kPeople) - duel::kOnSecondDisc;
    bool written = true;
    for (int i = 0; i < static_cast<int>(std::size(kPeople)); ++i) {
        const Person& person = kPeople[i];
        for (const bool second : {false, true}) {
            written &= Write(arguments[1], ostrel::Format("M%s%d.BIN", person.code, second),
                             FileOf(person, second));
        }
        const std::string picture = i < kOnFirstDisc
                                        ? ostrel::Format("PO_%s01.BIN", person.code)
                                        : ostrel::Format("ZEXTRA%02d.BIN", i - kOnFirstDisc);
        written &= Write(arguments[1], picture, duel::Portrait(person));
    }
    return written ? 0 : 1;
}
