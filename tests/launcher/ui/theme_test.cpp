#include "launcher/ui/theme.h"

#include <cmath>
#include <gtest/gtest.h>

#include "launcher/ui/animation.h"

namespace ui {
namespace {

TEST(Theme, LengthsAreRoundedToPixels) {
    ImGui::CreateContext();
    const struct {
        float scale, length, pixels;
    } cases[] = {{1, 2.5f, 3}, {1, -2.5f, -3}, {1.5f, 1.4f, 2}, {1, 0.5f, 1}, {2, 10.2f, 20}};
    for (const auto& [scale, length, pixels] : cases) {
        apply_style(scale);
        EXPECT_EQ(px(length), pixels) << length << " at " << scale;
    }
    ImGui::DestroyContext();
}

TEST(Theme, ColoursMixAndFade) {
    const ImU32 a = IM_COL32(10, 20, 30, 40), b = IM_COL32(250, 0, 30, 240);
    EXPECT_EQ(mix(a, b, 0), a);
    EXPECT_EQ(mix(a, b, 1), b);
    EXPECT_EQ(mix(a, b, 0.5f), IM_COL32(130, 10, 30, 140));
    EXPECT_EQ(fade(b, 0.5f), IM_COL32(250, 0, 30, 120));
}

TEST(Animation, ValuesGlideToTheirTargetAndRest) {
    begin_frame(0.016f);
    EXPECT_EQ(animate(1, 5, 22), 5);
    EXPECT_FALSE(animating());

    // A long sleep counts as a tenth of a second.
    set_value(2, 0);
    begin_frame(2);
    EXPECT_NEAR(animate(2, 1, 22), 1 - std::exp(-2.2f), 1e-5);
    EXPECT_TRUE(animating());

    set_value(2, 0.999f);
    begin_frame(0.001f);
    EXPECT_EQ(animate(2, 1, 22), 1);
    EXPECT_FALSE(animating());
    set_value(2, 1);
    EXPECT_FALSE(animating());
    set_value(2, 0);
    EXPECT_TRUE(animating());
}

TEST(Animation, FramesAskedForAreDrawnOnce) {
    request_frames(5);
    request_frames(2);
    for (int i = 0; i < 5; ++i) {
        begin_frame(0.016f);
        EXPECT_TRUE(animating()) << i;
    }
    begin_frame(0.016f);
    EXPECT_FALSE(animating());
}

}  // namespace
}  // namespace ui
