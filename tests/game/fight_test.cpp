#include "game/guest_places.h"
#include "tests/support/game_board.h"

namespace trevask {
namespace {

constexpr uint32_t kShowClock = 0x0602F094, kFindMove = 0x06014FFC;
constexpr uint32_t kTimeTaken = 0x060E006C, kTimeStep = 0x0609D6BC;

using Fight = support::GameBoard;

TEST_F(Fight, DamageTakesOffTheGauge) {
    struct Case {
        std::string_view name;
        std::string feature;
        int player;
        uint32_t clock;
        uint8_t status, holds;
        uint16_t damage;
        int left;
        bool down;
    };
    const Case cases[] = {
        {"a hit", "", 0, 100, 0, 0, 30, 170, false},
        {"the last hit", "", 1, 100, 0, 0, 200, 0, true},
        {"more than is left", "", 1, 100, 0, 0, 900, 0, true},
        {"after time up", "", 0, 0, 0, 0, 30, 200, false},
        {"long after it", "", 0, 0xFFFFFFFF, 0, 0, 30, 200, false},
        {"already down", "", 0, 100, Fighter::kDown, 0, 30, 200, true},
        {"held back", "", 0, 100, 0, 1, 30, 200, false},
        {"no damage", "no_damage", 0, 100, 0, 0, 900, 200, false},
        {"no damage, the other player", "no_damage", 1, 100, 0, 0, 30, 170, false},
        {"no damage for player 2", "no_damage_2", 1, 100, 0, 0, 900, 200, false},
        {"one hit", "one_hit", 1, 100, 0, 0, 1, 0, true},
        {"one hit, the other player", "one_hit", 0, 100, 0, 0, 1, 199, false},
        {"one hit and no damage", "one_hit,no_damage_2", 1, 100, 0, 0, 1, 200, false},
    };
    for (const Case& c : cases) {
        for (const char* entry : {"TakeDamage (hit)", "TakeDamage (other)"}) {
            SCOPED_TRACE(std::string(c.name) + ", " + entry);
            const uint32_t fighter = kFighters[c.player];
            LoadFeatures("", c.feature);
            guest.Write32(kRoundClock, c.clock);
            guest.Write8(fighter + Fighter::kStatus, c.status);
            guest.Write8(fighter + Fighter::kHoldsDamage, c.holds);
            guest.Write16(fighter + Fighter::kGauge, 200);
            guest.R(12) = fighter;
            guest.R(4) = c.damage;
            EXPECT_TRUE(Reach(entry));
            EXPECT_EQ(guest.Read16(fighter + Fighter::kGauge), c.left);
            EXPECT_EQ((guest.Read8(fighter + Fighter::kStatus) & Fighter::kDown) != 0, c.down);
            EXPECT_EQ(guest.Read16(fighter + Fighter::kLastDamage), c.damage);
        }
    }
}

TEST_F(Fight, TheClockRunsUntilTimeIsUp) {
    PlaceEmptyRoutines({kShowClock});
    guest.Write8(kClockControl, kClockRuns | kTimeTakenRuns);
    guest.Write8(0x0605F720 + 15, 2);
    const auto step = [this](uint32_t clock) {
        guest.Write32(kRoundClock, clock);
        guest.Write8(kTimeStep, 0);
        guest.Write32(kTimeTaken, 0);
        Reach("RoundClock");
        return guest.Read32(kRoundClock);
    };
    EXPECT_EQ(step(2), 1u);
    EXPECT_EQ(guest.Read32(kTimeTaken), 2u);
    LoadFeatures("", "infinite_time");
    EXPECT_EQ(step(2), 2u);
    EXPECT_EQ(guest.Read32(kTimeTaken), 2u) << "time stands still, but is counted";
    EXPECT_EQ(guest.Read32(kRoundFlags) & kTimeUp, 0u);
    EXPECT_EQ(step(0), 0u);
    EXPECT_EQ(guest.Read32(kRoundFlags) & kTimeUp, kTimeUp);
    EXPECT_EQ(guest.Read32(kTimeTaken), 0u);

    guest.Write32(kFightControl, kFightHeld);
    LoadFeatures("", "");
    EXPECT_EQ(step(2), 2u);
}

class FightInput : public Fight {
  protected:
    static constexpr uint32_t kPad = 0x060943A2, kButtonTable = 0x0607A808;
    static constexpr uint32_t kFighter = kFighters[0], kRing = kFighter + 0x1268;

    FightInput() {
        PlaceEmptyRoutines({kFindMove});
        guest.Write32(kInputRecords[0], 1);
        guest.Write8(kHumans, 1);
        for (uint32_t bit = 0; bit < 13; ++bit) {
            guest.Write32(kButtonTable + 4 * bit, bit >= 5 ? 1u << (bit - 5) : 0);
        }
    }

    // The fighter's buttons after a frame of that pad.
    uint8_t Step(uint16_t pad) {
        guest.Write16(kPad, pad);
        guest.Write8(kFighter + Fighter::kButtons, 0);
        EXPECT_TRUE(Reach("PlayerInput1"));
        return guest.Read8(kFighter + Fighter::kButtons);
    }
};

TEST_F(FightInput, MakesButtonsOfThePad) {
    guest.Write32(kButtonTable + 4 * 13, 0x80);  // What follows a table without an end.
    EXPECT_EQ(Step(0x8100), 0x81);
    guest.Write32(kButtonTable + 4 * 12, 0xFFFFFFFF);
    EXPECT_EQ(Step(0x8100), 0x01) << "the table ends before its last bit";

    const struct {
        const char* name;
        uint32_t address, value;
    } nobody[] = {
        {"no control", kInputRecords[0], 0},
        {"the pad is not taken", kInputRecords[0], 5},
        {"locked", 0x06060154, 1},
        {"played by the game", kHumans - 1, 0},
    };
    for (const auto& [name, address, value] : nobody) {
        const uint32_t before = guest.Read32(address);
        guest.Write32(address, value);
        EXPECT_EQ(Step(0x0100), 0) << name;
        guest.Write32(address, before);
    }
    EXPECT_EQ(Step(0x0100), 0x01);
}

TEST_F(FightInput, RemembersWhatWasPressed) {
    const uint32_t stack = guest.R(15);
    guest.Write8(kFighter + 0x1226, 62);  // The ring's position, near its end.
    guest.Write8(kFighter + 0x1228, 0);
    // Down, down and a button, nothing: what is held, held with the last direction, new, let go.
    const struct {
        uint16_t pad;
        uint32_t entry;
    } frames[] = {{0x1000, 0x10101000}, {0x1100, 0x11110100}, {0, 0x00100011}};
    uint32_t position = 62;
    for (const auto& [pad, entry] : frames) {
        Step(pad);
        EXPECT_EQ(guest.Read32(kRing + 4 * position), entry) << position;
        position = (position + 1) % 64;
    }
    EXPECT_EQ(guest.Read8(kFighter + 0x1226), 1);
    EXPECT_EQ(guest.Read8(kFighter + 0x1228), 2) << "a mark moves on before the ring's position";
    EXPECT_EQ(guest.R(15), stack);
}

TEST_F(FightInput, RestsWhileTheFightIsHeld) {
    guest.Write8(kFighter + Fighter::kButtons, 7);
    guest.Write32(kFightControl, kFightHeld);
    EXPECT_TRUE(Reach("InputTask"));
    EXPECT_EQ(guest.Read8(kFighter + Fighter::kButtons), 7);
}

}  // namespace
}  // namespace trevask
