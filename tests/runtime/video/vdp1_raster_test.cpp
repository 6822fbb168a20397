#include <gtest/gtest.h>

#include <random>

#include "tests/support/plain_raster.h"
#include "tests/support/vdp1_board.h"

namespace trevask::video {
namespace {

std::string Describe(const Command& command) {
    std::string text;
    const auto* words = reinterpret_cast<const uint16_t*>(&command.control);
    for (int i = 0; i < 16; ++i) text += std::to_string(words[i]) + " ";
    return text;
}

class RandomScene {
  public:
    explicit RandomScene(uint32_t seed) : random(seed) {}

    int Upto(int most) { return static_cast<int>(random() % (most + 1)); }
    bool Once(int in) { return random() % in == 0; }

    void Fill(std::vector<uint8_t>& bytes) {
        for (uint8_t& byte : bytes) byte = random();
    }

    int Coordinate(int reach) {
        if (Once(40)) return Upto(8191) - 4096;
        return Once(3) ? Upto(2000) - 800 : Upto(reach + 60) - 30;
    }

    Command NextCommand() {
        static constexpr uint16_t kCodes[] = {0, 1, 2, 2, 2, 4, 4, 4, 5, 6, 6};
        const uint16_t code = kCodes[Upto(std::size(kCodes) - 1)];
        Command command = MakeCommand(code | (random() & 0xF30), random(), random());
        // Most commands have few of the rarer bits.
        if (!Once(4)) command.mode &= ~(Command::kMsbOn | Command::kMesh);
        if (!Once(3)) command.mode &= ~(Command::kUseUserClip | Command::kOutsideUserClip);
        command.source = random();
        command.size = Upto(Once(4) ? 63 : 8) << 8 | Upto(Once(4) ? 255 : 40);
        command.gouraudTable = random();
        const int x = Coordinate(352), y = Coordinate(224);
        const int size = Once(3) ? 500 : 60;
        for (auto& vertex : command.vertices) {
            vertex[0] = x + Upto(size) - (code == 1 ? 0 : size / 2);
            vertex[1] = y + Upto(size) - (code == 1 ? 0 : size / 2);
        }
        if (Once(30)) command.vertices[Upto(3)][Upto(1)] = random();
        return command;
    }

  private:
    std::mt19937 random;
};

TEST(Vdp1Raster, DrawsWhatPlainSteppingDraws) {
    RandomScene scene(1);
    Vdp1Board fast, plain;
    scene.Fill(fast.memory);
    scene.Fill(fast.frameBuffer);
    plain.memory = fast.memory;
    plain.frameBuffer = fast.frameBuffer;
    for (int i = 0; i < 20000; ++i) {
        if (i % 100 == 0) {
            fast.regs.SetGeometry(scene.Once(2) ? 0 : scene.Upto(7));
            fast.regs.die = scene.Once(4);
            fast.regs.dil = scene.Upto(1);
            fast.regs.eos = scene.Upto(1);
            fast.doubleDensity = scene.Once(2);
            fast.clip.sysClipX = scene.Once(4) ? scene.Upto(700) : 351;
            fast.clip.sysClipY = scene.Once(4) ? scene.Upto(500) : 223;
            fast.clip.userX0 = scene.Upto(200);
            fast.clip.userY0 = scene.Upto(200);
            fast.clip.userX1 = scene.Upto(400);
            fast.clip.userY1 = scene.Upto(400);
            fast.clip.localX = scene.Once(2) ? 0 : scene.Upto(300) - 150;
            fast.clip.localY = scene.Once(2) ? 0 : scene.Upto(300) - 150;
            plain.regs = fast.regs;
            plain.clip = fast.clip;
            plain.doubleDensity = fast.doubleDensity;
        }
        const Command command = scene.NextCommand();
        fast.Draw(command);
        PlainRasterCommand(plain.Target(), command);
        ASSERT_EQ(fast.frameBuffer == plain.frameBuffer, true) << i << ": " << Describe(command);
    }
}

}  // namespace
}  // namespace trevask::video
