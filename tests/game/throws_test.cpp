#include "game/guest_places.h"
#include "tests/support/game_board.h"

namespace trevask {
namespace {

constexpr uint32_t kMoves = 0x0606D304, kEntrySizes = 0x0606C6EE, kList = 0x06070000;
constexpr uint32_t kFirstEntry = kList + 8;

class Throws : public support::GameBoard {
  protected:
    Throws() {
        // Native routines stand in for the first two.
        PlaceEmptyRoutines({0x0600CB8E, 0x06012428, 0x06011838});
        guest.Write32(kMoves, kList);
        board.SetLong(kFirstEntry, 0x05400123);  // The kind, the recovery, the thrown one's move
    }

    void Ask(int player, uint8_t kind) {
        guest.Write32(kFighters[player] + Fighter::kRequest, kind << 24);
    }
    uint32_t Asked(int player) { return guest.Read32(kFighters[player] + Fighter::kRequest); }

    void Answer() {
        guest.R(12) = kFighters[0];
        guest.R(13) = kFighters[1];
        EXPECT_TRUE(Reach("AnswerThrows"));
        EXPECT_EQ(guest.R(12), kFighters[0]);
        EXPECT_EQ(guest.R(13), kFighters[1]);
    }
};

TEST_F(Throws, AreAnsweredByTheirRank) {
    const struct {
        const char* name;
        uint8_t first, second;
        uint32_t clock;
        uint32_t askedOfFirst, askedOfSecond;
    } cases[] = {
        {"both throw, an even clock", 39, 39, 100, 39u << 24, 0x28002123},
        {"both throw, an odd clock", 39, 39, 101, 0x28002123, 39u << 24},
        {"a better throw", 37, 39, 100, 0x28002123, 39u << 24},
        {"one throws", 37, 1, 101, 37u << 24, 0x26002123},
        {"nobody throws", 2, 1, 101, 2u << 24, 1u << 24},
    };
    for (const auto& c : cases) {
        Ask(0, c.first);
        Ask(1, c.second);
        guest.Write32(kRoundClock, c.clock);
        Answer();
        EXPECT_EQ(Asked(0), c.askedOfFirst) << c.name;
        EXPECT_EQ(Asked(1), c.askedOfSecond) << c.name;
    }
}

TEST_F(Throws, LeaveTheThrownFighterToRecover) {
    const uint32_t thrown = kFighters[1];
    Ask(0, 39);
    guest.Write32(thrown + Fighter::kMoveFlags, 1u << 21);
    guest.Write32(kFighters[0] + Fighter::kFlags, 1u << 6);
    Answer();
    EXPECT_EQ(guest.Read8(thrown + Fighter::kRecovery), 0x40);
    EXPECT_EQ(guest.Read32(thrown + Fighter::kMoveFlags), 0u);
    EXPECT_EQ(guest.Read32(thrown + Fighter::kFlags), 1u << 6);

    Ask(0, 39);
    guest.Write32(thrown + Fighter::kMoveFlags, Fighter::kBusy);
    guest.Write32(kFighters[0] + Fighter::kMoveFlags, 1u << 15);
    Answer();
    EXPECT_EQ(guest.Read8(thrown + Fighter::kRecovery), 0x50) << "a quarter more";
    EXPECT_EQ(guest.Read32(thrown + Fighter::kFlags), 0u);

    Ask(0, 43);
    guest.Write8(thrown + Fighter::kStatus, Fighter::kDown);
    Answer();
    EXPECT_EQ(Asked(0), 0x01000000u) << "nobody throws one who is down so";
}

TEST_F(Throws, WaitForARequestOfTheLastKind) {
    Ask(0, 39);
    guest.Write32(kFighters[1] + Fighter::kThrowRequest, 16 << 24);
    Answer();
    EXPECT_EQ(Asked(0), 39u << 24);
    EXPECT_EQ(Asked(1), 16u << 24) << "taken, but not answered";
    EXPECT_EQ(guest.Read32(kFighters[1] + Fighter::kThrowRequest), 0u);
}

TEST_F(Throws, TakeTheRequestThatIsDue) {
    struct Case {
        const char* name;
        uint32_t request, thisFrame, queued;
        uint16_t queuedFor;
        uint8_t status;
        uint32_t after, queuedAfter;
        uint16_t frameAfter;
    };
    const Case cases[] = {
        {"of this frame", 1u << 24, 39u << 24, 5u << 24, 10, 0, 39u << 24, 0, 10},
        {"queued for this frame", 1u << 24, 0, 5u << 24, 10, 0, 5u << 24, 0, 10},
        {"queued for another", 0, 0, 5u << 24, 11, 0, 0, 5u << 24, 10},
        {"another is there", 1u << 24, 0, 5u << 24, 11, 0, 1u << 24, 0, 10},
        {"a cancelled move", 28u << 24, 0, 5u << 24, 11, 0, 0, 5u << 24, 13},
        {"interrupted", 1u << 24, 0, 0, 0, 4, 0, 0, 10},
        {"not to be interrupted", 35u << 24, 0, 0, 0, 4, 35u << 24, 0, 10},
    };
    const uint32_t fighter = kFighters[0];
    guest.R(12) = fighter;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        guest.Write32(fighter + Fighter::kRequest, c.request);
        guest.Write32(fighter + Fighter::kThrowRequest, c.thisFrame);
        guest.Write32(fighter + Fighter::kQueuedRequest, c.queued);
        guest.Write16(fighter + Fighter::kQueuedFor, c.queuedFor);
        guest.Write16(fighter + Fighter::kMoveFrame, 10);
        guest.Write8(fighter + Fighter::kStatus, c.status);
        EXPECT_TRUE(Reach("PendingRequest"));
        EXPECT_EQ(guest.Read32(fighter + Fighter::kRequest), c.after);
        EXPECT_EQ(guest.Read32(fighter + Fighter::kQueuedRequest), c.queuedAfter);
        EXPECT_EQ(guest.Read16(fighter + Fighter::kMoveFrame), c.frameAfter);
    }
}

TEST_F(Throws, FindAnEntryInAMovesList) {
    guest.Write32(kMoves + 4 * 0x123, kList);
    guest.Write8(kEntrySizes + 1, 6);
    const auto find = [this](uint32_t first, uint8_t second) {
        board.SetLong(kFirstEntry, first);
        guest.Write8(kFirstEntry + 6, second);
        guest.R(4) = 0x7123;
        guest.R(5) = 5;
        EXPECT_TRUE(Reach("MoveRecord"));
        EXPECT_EQ(guest.R(0), guest.R(4));
        return std::pair(guest.R(0), guest.R(1));
    };
    EXPECT_EQ(find(0x05000000, 0), std::pair(kFirstEntry, 4095u));
    EXPECT_EQ(find(0x01000000, 5), std::pair(kFirstEntry + 6, 6u));
    EXPECT_EQ(find(0x01000000, 8), std::pair(0u, 6u));
    EXPECT_EQ(find(0x00000000, 5), std::pair(0u, 4095u));
    EXPECT_EQ(find(0x02000000, 5), std::pair(0u, 0u)) << "a list that goes on for ever";
}

}  // namespace
}  // namespace trevask
