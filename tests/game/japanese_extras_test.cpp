#include <cstring>

#include "game/guest_places.h"
#include "game/modules.h"
#include "runtime/host_slots.h"
#include "tests/support/game_board.h"

namespace trevask {
namespace {

constexpr uint32_t kKivor = 0x06085D60, kKivorsPortrait = 0x06086B34, kSecondPortrait = 0x06086C60;
constexpr uint32_t kLilunesOthers = 0x06085D88, kLilunesPortrait = 0x06086A08;
constexpr uint32_t kMayBeChosen = 0x06041F4C, kPortraitEntry = 0x060330CE;
constexpr uint32_t kDezeduvasEntry = 0x060330CA;

class JapaneseExtras : public support::GameBoard {
  protected:
    JapaneseExtras() {
        // The second disc lacks the gallery.
        SetDiscFileReader([](const std::string& name, std::vector<uint8_t>& out) {
            out = {0x05, 0xFF, 0x85, 0xFF};
            return name != "ZEXTRA00.BIN";
        });
        Name(kKivor, "MKIV0.BIN");
        Name(kKivorsPortrait, "PO_KIV01.BIN");
        Name(kSecondPortrait, "PO_KIV01.BIN");
        Name(kLilunesPortrait, "PO_LIL01.BIN");
        for (uint32_t i = 0; i < 4; ++i) Name(kLilunesOthers + 20 * i, "MLIL0.BIN");
        guest.Write16(kMayBeChosen, 0x05FF);
        guest.Write16(kPortraitEntry, 0x8804);
        guest.Write16(kDezeduvasEntry, 0x8803);
        guest.Write8(0x00200080, 2);
    }
    ~JapaneseExtras() override { SetDiscFileReader(nullptr); }

    void Name(uint32_t slot, const std::string& name) {
        for (uint32_t i = 0; i < 20; ++i) guest.Write8(slot + i, i < name.size() ? name[i] : 0);
    }
    std::string NameAt(uint32_t slot) { return guest.String(slot, 20); }

    // After a frame with these features.
    std::vector<uint8_t> With(const std::string& features) {
        LoadFeatures("", features);
        JapaneseAfterFrame();
        const auto& ram = board.machine->highRam;
        return {ram.begin(), ram.end()};
    }
};

TEST_F(JapaneseExtras, ComeAndGo) {
    const auto before = With("");
    const auto with = With("dezeduva,lilune_clothes=4");
    EXPECT_EQ(NameAt(kKivor), "MDEZ0.BIN");
    EXPECT_EQ(NameAt(kSecondPortrait), "PO_DEZ01.BIN");
    EXPECT_EQ(NameAt(kLilunesOthers), "MLPK0.BIN");
    EXPECT_EQ(NameAt(kLilunesOthers + 60), "MLBE0.BIN");
    EXPECT_EQ(guest.Read16(kMayBeChosen), 0x07FF);
    EXPECT_EQ(guest.Read16(kDezeduvasEntry), 0x88FF);
    EXPECT_TRUE(With("") == before);
    EXPECT_TRUE(With("dezeduva,lilune_clothes=4") == with);
}

TEST_F(JapaneseExtras, LeaveWhatIsNotTheirs) {
    Name(kKivor, "MVES0.BIN");
    guest.Write16(kMayBeChosen, 0x1234);
    With("dezeduva");
    EXPECT_EQ(NameAt(kKivor), "MVES0.BIN");
    EXPECT_EQ(guest.Read16(kMayBeChosen), 0x1234);

    const auto before = With("");
    testing::internal::CaptureStderr();
    EXPECT_TRUE(With("portrait") == before);
    With("portrait");
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "Portrait: the gallery's pictures are not on the disc (the Japanese disc is needed "
              "too); left out\n");
}

TEST_F(JapaneseExtras, DressLiluneForWhoeverPlaysHer) {
    const struct {
        GameMode mode;
        uint8_t humans, first, second;
    } cases[] = {{kVersus, 3, 13, 13},
                 {kTraining, 1, 13, 13},
                 {kArcade, 1, 13, 6},
                 {kTeamBattle, 2, 6, 13},
                 {static_cast<GameMode>(7), 3, 6, 6}};
    for (const auto& [mode, humans, first, second] : cases) {
        guest.Write8(kGameMode, mode);
        guest.Write8(kHumans, humans);
        for (const uint32_t character : kCharacters) guest.Write8(character, 6);
        With("lilune_clothes=3");
        EXPECT_EQ(guest.Read8(kCharacters[0]), first) << mode;
        EXPECT_EQ(guest.Read8(kCharacters[1]), second) << mode;
    }
    guest.Write8(kGameMode, kArcade);
    With("lilune_clothes=3");
    EXPECT_EQ(NameAt(kSecondPortrait), "PO_LIL01.BIN");
    With("");
    EXPECT_EQ(NameAt(kSecondPortrait), "PO_KIV01.BIN");
}

// The character select is loaded with words of its own for who can be chosen.
TEST_F(JapaneseExtras, ChangeTheCharacterSelectAsItIsLoaded) {
    constexpr uint32_t kName = 0x06020000, kSelect = 0x05C78000, kWords = 0x05C79F5C;
    SetDiscFileReader([](const std::string&, std::vector<uint8_t>& out) {
        out.assign(0x2000, 0);
        const uint8_t words[] = {0x05, 0xFF, 0x85, 0xFF};
        std::memcpy(&out[kWords - kSelect], words, sizeof words);
        return true;
    });
    Name(kName, "SELECT.BIN");
    board.SetLong(0x06029B44 + 128, 0x06030000);
    board.SetLong(0x06029B44 + 132, 0x06030004);
    for (const char* const features : {"", "dezeduva"}) {
        LoadFeatures("", features);
        guest.R(4) = kName;
        guest.R(5) = kSelect;
        EXPECT_TRUE(Reach("LoadFile"));
        EXPECT_EQ(guest.Read32(kWords), *features ? 0x07FF87FF : 0x05FF85FF);
    }
}

}  // namespace
}  // namespace trevask
