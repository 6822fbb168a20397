#include "runtime/hud_data.h"
#include "tests/game/training/training_board.h"

namespace kr::training {
namespace {

class TrainingOverlays : public TrainingBoard {
  protected:
    TrainingOverlays() { trevask::SetPictureAspect(4.0f / 3.0f); }
    ~TrainingOverlays() override {
        g_saved = {};
        trevask::TrainingAfterFrame();
    }

    static constexpr uint32_t Fixed(double length) {
        return static_cast<uint32_t>(static_cast<int32_t>(length * 65536));
    }
    void SetBall(int player, uint32_t ball, double x, double y, double z, double radius) {
        const uint32_t centre = trevask::kBallCentres[player] + 12 * ball;
        guest.Write32(centre, Fixed(x));
        guest.Write32(centre + 4, Fixed(y));
        guest.Write32(centre + 8, Fixed(z));
        guest.Write32(trevask::kBallRadii[player] + 4 * ball, Fixed(radius));
    }
    // The game draws, and looks along the z axis.
    void See() {
        constexpr uint32_t kGlobals = 0x06040000, kMatrix = 0x06040100;
        board.cpu.GBR = kGlobals;
        guest.Write32(kGlobals + 0x1C, kMatrix);
        const double rows[] = {1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0};
        for (uint32_t i = 0; i < 12; ++i) guest.Write32(kMatrix + 4 * i, Fixed(rows[i]));
        EXPECT_FALSE(Reach("ViewSeen"));
    }
    // The texts after a frame with these features.
    std::vector<std::string> Texts(const std::string& features) {
        trevask::LoadFeatures("", features);
        Step();
        std::vector<std::string> texts;
        for (const trevask::HudLine& line : trevask::Hud()) texts.push_back(line.text);
        return texts;
    }
};

TEST_F(TrainingOverlays, BallsLieOnTheBodies) {
    // 30 to the right and up and 300 away, as the game's view counts.
    SetBall(0, 3, 0.1, 0.1, -1, 0.08);
    SetBall(1, 0, 0, 0, -0.05, 0.08);  // Right before the camera.
    SetBall(1, 5, 0, 0, -1, 0.08);
    guest.Write32(trevask::kAttackingBalls[0], 1u << 3);
    guest.Write32(trevask::kTouchedBalls[0] + 12, 1u << 5 | 1u << 6);
    trevask::LoadFeatures("", "hit_overlay");
    Step();
    EXPECT_TRUE(trevask::HudCircles().empty()) << "nothing has been drawn yet";
    See();
    Step();
    const auto& circles = trevask::HudCircles();
    ASSERT_EQ(circles.size(), 4u);
    EXPECT_NEAR(circles[0].x, 0.5 + 0.096875, 1e-4);
    EXPECT_NEAR(circles[0].y, 0.5 - 0.125, 1e-4);
    EXPECT_NEAR(circles[0].radius, 0.1, 1e-4);
    EXPECT_FALSE(circles[0].faint);
    EXPECT_EQ(circles[2].colour, (std::array<uint8_t, 3>{255, 60, 50})) << "it attacks";
    EXPECT_EQ(circles[3].colour, (std::array<uint8_t, 3>{255, 225, 60})) << "it is touched";
    EXPECT_TRUE(circles[3].faint);

    trevask::SetPictureAspect(16.0f / 9.0f);
    Step();
    EXPECT_NEAR(trevask::HudCircles()[0].x, 0.5 + 0.096875 * 0.75, 1e-4);
    guest.Write32(kFighters[1] + Fighter::kUntouchableBalls, 1u << 5);
    Step();
    EXPECT_EQ(trevask::HudCircles().size(), 3u);
    trevask::LoadFeatures("", "");
    Step();
    EXPECT_TRUE(trevask::HudCircles().empty());
}

TEST_F(TrainingOverlays, ASideViewFollowsTheLineBetweenTheFighters) {
    // They stand behind each other, as the camera sees it.
    SetBall(0, 11, 5, 0.5, 2, 0.1);
    SetBall(1, 11, 5, 0.5, 4, 0.1);
    trevask::LoadFeatures("", "hit_view");
    Step();
    const trevask::HudDiagram& diagram = trevask::TheHudDiagram();
    ASSERT_EQ(diagram.points.size(), 2u);
    EXPECT_NEAR(diagram.xRange, 2 * 1.9, 1e-4);
    EXPECT_NEAR(diagram.points[0].x, 1.9 - 1, 1e-4);
    EXPECT_NEAR(diagram.points[1].x, 1.9 + 1, 1e-4);
    EXPECT_NEAR(diagram.points[1].y, 0.6, 1e-4);
    guest.Write32(kFighters[0], Fighter::kFacing);
    Step();
    EXPECT_NEAR(trevask::TheHudDiagram().points[0].x, 1.9 + 1, 1e-4) << "he stands on the right";
    for (int i = 0; i < 31; ++i) trevask::TrainingAfterFrame();
    EXPECT_EQ(trevask::TheHudDiagram().width, 0) << "the fight is over";
}

TEST_F(TrainingOverlays, TellWhatIsInTheWayOfAThrow) {
    constexpr uint32_t kOnHisFeet = 0x400;
    const uint32_t thrower = kFighters[0], other = kFighters[1];
    // Angles have 65536 a turn: both face each other.
    guest.Write16(other + Fighter::kAngle, 0x8000);
    guest.Write32(thrower + Fighter::kDistance, Fixed(1.5));
    SetFlags(1, kOnHisFeet);
    const auto tell = [this] { return Texts("throw_range").front(); };
    EXPECT_EQ(tell(), "THROW 1.50/1.70 NO");
    guest.Write32(thrower + Fighter::kThrowsNow, 2);
    EXPECT_EQ(tell(), "THROW 1.50/1.70 OK");
    guest.Write32(thrower + Fighter::kThrowsNow, 1);
    guest.Write16(other + Fighter::kAngle, 0x4000);
    EXPECT_EQ(tell(), "THROW 1.50/1.70 TURNED");
    guest.Write16(other + Fighter::kAngle, 5460);
    EXPECT_EQ(tell(), "THROW 1.50/1.40 FAR") << "from behind";
    guest.Write8(trevask::kThrowsWait, 3);
    EXPECT_EQ(tell(), "THROW 1.50/1.40 WAIT");
    SetFlags(0, Fighter::kBusy | Fighter::kThrown);
    guest.Write16(thrower + Fighter::kMayStruggle, 1);
    guest.Write16(thrower + Fighter::kPressesNeeded, 7);
    guest.Write16(thrower + Fighter::kPresses, 3);
    EXPECT_EQ(tell(), "STRUGGLE 3 OF 8");
}

TEST_F(TrainingOverlays, ReadoutsSayWhatHappened) {
    using Texts = std::vector<std::string>;
    guest.Write32(kFighters[0] + Fighter::kUpperArmour, 70);
    guest.Write32(kFighters[0] + Fighter::kUpperArmourDamage, 90);
    guest.Write8(kFighters[0] + Fighter::kArmour, Fighter::kLowerArmourOff);
    EXPECT_EQ(this->Texts("armour_readout"), Texts({"ARMOUR 0 / OFF", "ARMOUR 0 / 0"}));

    InputSeen(0, kDown | kBack | kFacingBit, true);
    InputSeen(0, kDown | kForward | kGuard | kPunch, false);
    InputSeen(0, kDown | kForward | kGuard | kPunch, false);
    InputSeen(0, 0, false);
    EXPECT_EQ(this->Texts("input_display"), Texts({"  2 3GP ", "  1 3   "}));

    SetFlags(1, kHitStun);
    Damage(1, 12);
    EXPECT_EQ(this->Texts("damage_readout"), Texts({"12"}));
    Damage(1, 16);
    EXPECT_EQ(this->Texts("damage_readout"), Texts({"16  2 HITS 28"}));

    g_saved.frameData = {.advantage = -3, .hitFrame = 13, .age = 0, .guarded = 1};
    EXPECT_EQ(this->Texts("frame_data"), Texts({"HITS ON 13  GUARD -3"}));
    g_saved.frameData = {.advantage = 5, .age = 0, .thrown = 1, .grabFrames = 8};
    EXPECT_EQ(this->Texts("frame_data"), Texts({"GRAB 8  ESCAPED  +5"}));

    EXPECT_EQ(this->Texts("dummy_replay"), Texts({"NOTHING RECORDED"}));
    g_saved.recordBegun = 1;
    g_tape.length = 599;
    EXPECT_EQ(this->Texts("dummy_record"), Texts({"REC 9.9"}));
    g_tape.length = 600;
    EXPECT_EQ(this->Texts("dummy_record"), Texts({"REC FULL"}));
}

TEST_F(TrainingOverlays, MoveDataAddsUpWhatIsKnownOfAMove) {
    TrackedMove& move = g_saved.moves[0];
    move = {.move = 0x14, .lastStartup = 13, .lastActive = 23, .total = 40, .damage = 26, .age = 0};
    move.level = 1;
    move.result = kHit;
    move.advantage = 3;
    NoteMove(move);
    move.result = kGuarded;
    move.advantage = -7;
    NoteMove(move);
    move.total = move.lastActive = move.damage = 0;  // It has begun again.
    EXPECT_EQ(Texts("move_data"),
              std::vector<std::string>({"MOVE 014 MID", "START 14 ACT 10 REC 17",
                                        "DMG 26  ARMOUR 0", "HIT +3  GUARD -7"}));
}

}  // namespace
}  // namespace kr::training
