#include <cmath>
#include <cstdlib>
#include <numbers>

#include "game/guest_places.h"
#include "game/modules.h"
#include "runtime/hud_data.h"
#include "tests/support/game_board.h"

namespace trevask {
namespace {

constexpr uint32_t kView = 0x06040000, kAngles = kView + 24, kPosition = 0x0605FBE0;

class Camera : public support::GameBoard {
  protected:
    struct Place {
        uint32_t angles;  // Pitch and yaw.
        std::array<int32_t, 3> position;
        bool operator==(const Place&) const = default;
    };

    Camera() {
        guest.R(14) = kView;
        guest.Write32(kAngles, 0x81234567);
        for (uint32_t i = 0; i < 3; ++i) guest.Write32(kPosition + 4 * i, kGamesPosition[i]);
        for (const uint32_t centres : kBallCentres) {
            for (uint32_t i = 0; i < 3 * kBalls; ++i) {
                guest.Write32(centres + 4 * i, kMiddle[i % 3] + (i / 3 % 2 == 0 ? 0x500 : -0x500));
            }
        }
        LoadFeatures("", "free_camera");
    }
    ~Camera() override {
        LoadFeatures("", "");
        Look() = {};
        CameraAfterFrame();
    }

    Place Now() {
        Place place = {guest.Read32(kAngles), {}};
        for (uint32_t i = 0; i < 3; ++i) {
            place.position[i] = static_cast<int32_t>(guest.Read32(kPosition + 4 * i));
        }
        return place;
    }
    Place BeginView(uint32_t caller = 0x06005DF6) {
        board.cpu.PR = caller;
        EXPECT_FALSE(Reach("ViewBegun"));
        return Now();
    }
    void EndView() {
        board.cpu.PR = 0x06005E58;
        EXPECT_FALSE(Reach("ViewMoved"));
    }
    void Turn(LookInput look, int frames) {
        Look() = look;
        for (int i = 0; i < frames; ++i) CameraAfterFrame();
        Look() = {};
    }
    static double Distance(const Place& place) {
        double sum = 0;
        for (int i = 0; i < 3; ++i) sum += std::pow(place.position[i] - kMiddle[i], 2);
        return std::sqrt(sum) / 65536;
    }

    static constexpr int32_t kGamesPosition[] = {0x00012345, 0x00020001, -0x00051111};
    static constexpr int32_t kMiddle[] = {0x00008000, 0x00010000, 0x00004000};
};

TEST_F(Camera, GoesRoundTheFightersAndLeavesTheGameItsOwn) {
    const Place games = Now();
    EXPECT_EQ(BeginView(), games) << "not turned yet";
    EndView();

    Turn({1, 0.5, 0}, 100);
    EXPECT_EQ(BeginView(0x06005DF8), games) << "another view";
    const Place turned = BeginView();
    EXPECT_NE(turned.angles, games.angles);
    EXPECT_NEAR(Distance(turned), Distance(games), 1e-4);
    EndView();
    EXPECT_EQ(Now(), games);

    Turn({0, 0, 1}, 10'000);
    EXPECT_NEAR(Distance(BeginView()), Distance(games) / 4, 1e-4) << "as near as it goes";
    CameraAfterFrame();
    EXPECT_EQ(Now(), games) << "the frame has ended in between";
    EndView();
    EXPECT_EQ(Now(), games);

    LoadFeatures("", "");
    EXPECT_EQ(BeginView(), games);
    CameraAfterFrame();
    LoadFeatures("", "free_camera");
    EXPECT_EQ(BeginView(), games) << "it begins anew";

    Turn({1, 0.5, 0}, 100);
    SetFeature("free_camera", false);
    SetFeature("free_camera", true);
    EXPECT_EQ(BeginView(), games) << "also without leaving the menu";
}

// The yaw's and pitch's change, in degrees.
TEST_F(Camera, TurnsAsFarAsThePlayerAsks) {
    constexpr double kUnit = 180.0 / 32768;
    const Place games = Now();
    const auto turn = [&] {
        const uint32_t now = BeginView().angles;
        EndView();
        return std::pair(static_cast<int16_t>((games.angles >> 16) - (now >> 16)) * kUnit,
                         static_cast<int16_t>(games.angles - now) * kUnit);
    };
    Turn({1, 0, 0}, 60);
    EXPECT_NEAR(turn().second, 60 * 1.6 / 59.83 * 180 / std::numbers::pi, 0.01);
    Turn({0, 1, 0}, 1000);
    EXPECT_NEAR(turn().first, 1.2 * 180 / std::numbers::pi, 0.01) << "no farther up";
    SetRunningAhead(true);
    Turn({1, 0, 0}, 60);
    SetRunningAhead(false);
    EXPECT_NEAR(turn().second, 60 * 1.6 / 59.83 * 180 / std::numbers::pi, 0.01);
}

}  // namespace
}  // namespace trevask
