// A training session on memory that the test fills, frame by frame.
#pragma once

#include "game/guest_places.h"
#include "game/modules.h"
#include "game/training/move_tracking.h"
#include "game/training/state.h"
#include "game/training/tape.h"
#include "game/training/training.h"
#include "tests/support/game_board.h"

namespace kr::training {

using trevask::Fighter, trevask::kFighters;

class TrainingBoard : public support::GameBoard {
  protected:
    TrainingBoard() {
        guest.Write8(trevask::kGameMode, trevask::kTraining);
        guest.Write32(trevask::kRoundState, trevask::kTrainingSession);
        g_saved = {};
        g_tape = {};
        g_moveTable = {};
    }

    void SetFlags(int player, uint32_t flags) {
        guest.Write32(kFighters[player] + Fighter::kMoveFlags, flags);
    }
    void SetMove(int player, uint16_t move, int frame) {
        guest.Write16(kFighters[player] + Fighter::kMove, move);
        guest.Write16(kFighters[player] + Fighter::kMoveFrame, static_cast<uint16_t>(frame));
    }
    void Step() {
        Frame(guest, false);
        trevask::TrainingAfterFrame();
    }
};

constexpr uint32_t kBusy = Fighter::kBusy, kGuardStun = kBusy | Fighter::kGuardStun,
                   kHitStun = kBusy | Fighter::kHitStun, kThrown = kBusy | Fighter::kThrown,
                   kFalling = kBusy | Fighter::kKnockedDown, kLying = kBusy | Fighter::kOnTheGround;

}  // namespace kr::training
