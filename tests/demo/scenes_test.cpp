// Draws every scene of the demo disc and compares it with the picture that was kept of it. With
// KORVANE_KEEP_PICTURES set, the pictures are written anew: look at each before you commit it.
#include <gtest/gtest.h>

#include "common/files.h"
#include "common/png.h"
#include "port/core/pad_bits.h"
#include "tests/support/demo_scenes.h"

namespace {

using trevask::test::Picture;

// How many pixels differ, and the box that they lie in.
std::string Differences(const Picture& drawn, const Picture& kept) {
    if (drawn.width != kept.width || drawn.height != kept.height) return "another size";
    uint32_t count = 0, left = drawn.width, right = 0, top = drawn.height, bottom = 0;
    for (uint32_t i = 0; i < drawn.pixels.size(); ++i) {
        if (drawn.pixels[i] == kept.pixels[i]) continue;
        const uint32_t x = i % drawn.width, y = i / drawn.width;
        ++count;
        left = std::min(left, x);
        right = std::max(right, x);
        top = std::min(top, y);
        bottom = std::max(bottom, y);
    }
    if (count == 0) return "";
    return std::to_string(count) + " pixels from " + std::to_string(left) + "," +
           std::to_string(top) + " to " + std::to_string(right) + "," + std::to_string(bottom);
}

void Compare(const std::string& name, const Picture& drawn) {
    const std::string path = KORVANE_KEPT_SCENES "/" + name + ".png";
    if (std::getenv("KORVANE_KEEP_PICTURES")) {
        EXPECT_TRUE(port::WritePngFile(path, drawn.pixels, drawn.width, drawn.height));
        return;
    }
    int width = 0, height = 0;
    Picture kept;
    const auto file = ostrel::ReadFile(path);
    ASSERT_TRUE(file) << path;
    kept.pixels = port::DecodePng(*file, width, height);
    kept.width = width;
    kept.height = height;
    const std::string differences = Differences(drawn, kept);
    if (differences.empty()) return;
    const std::string now = testing::TempDir() + name + ".png";
    port::WritePngFile(now, drawn.pixels, drawn.width, drawn.height);
    ADD_FAILURE() << name << ": " << differences << "; it is now " << now;
}

// One after the other, by the pad, so that none may rely on what the memories hold at the start.
TEST(Scenes, LookAsTheyDid) {
    if (!std::filesystem::exists(support::kDemoDisc)) GTEST_SKIP() << "no cross tools";
    const auto port = support::PlayDemoDisc("software");
    ASSERT_TRUE(port);
    support::GoToDemoScene(*port, 0);
    for (const char* name : support::kDemoScenes) {
        Compare(name, support::NextPicture(*port));
        for (int frame = 0; frame < 60; ++frame) {
            port->pads[0] = frame < 8 ? port::kRight : 0;
            port->RunFrame();
        }
    }
    Compare(support::kDemoScenes[0], support::NextPicture(*port));
    port->Shutdown();
}

}  // namespace
