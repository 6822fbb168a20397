// A disc runs alike, frame by frame, as translated code and without: each player translates his
// own, and plays with somebody who has come further or not begun.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

#include "port/core/port.h"
#include "runtime/machine/machine.h"
#include "runtime/video/renderer.h"

namespace {

// The sanitizers take twenty times as long, and look for something else.
#ifdef __SANITIZE_ADDRESS__
constexpr uint64_t kFrames = 500;
#else
constexpr uint64_t kFrames = 20'000;
#endif

// Of every frame, played by random input and without a picture.
std::vector<uint32_t> Hashes() {
    port::Options options;
    options.headless = true;
    options.discPath = KORVANE_DISC;
    options.autoSeed = 7;
    port::Port port(options);
    std::vector<uint32_t> hashes;
    if (!port.Init()) return hashes;
    port.machine->renderer->SetMode(trevask::video::Renderer::Mode::Gpu, {});
    while (port.frameCounter < kFrames) {
        port.RunFrame();
        hashes.push_back(port.GameHash());
    }
    port.Shutdown();
    return hashes;
}

// In a process of its own, beside this one.
class Untranslated {
  public:
    Untranslated() : child(fork()) {
        if (child != 0) return;
        setenv("TREVASK_NO_BLOCKS", "1", 1);
        const std::vector<uint32_t> hashes = Hashes();
        std::fwrite(hashes.data(), sizeof hashes[0], hashes.size(), file);
        std::fflush(file);
        _exit(0);
    }
    std::vector<uint32_t> Wait() {
        waitpid(child, nullptr, 0);
        std::vector<uint32_t> hashes(kFrames);
        std::rewind(file);
        hashes.resize(std::fread(hashes.data(), sizeof hashes[0], hashes.size(), file));
        std::fclose(file);
        return hashes;
    }

  private:
    std::FILE* const file = std::tmpfile();
    const pid_t child;
};

TEST(Disc, RunsAlikeTranslatedOrNot) {
    if (!std::filesystem::exists(KORVANE_DISC)) GTEST_SKIP() << "no cross tools";
    Untranslated other;
    const std::vector<uint32_t> translated = Hashes(), untranslated = other.Wait();
    ASSERT_EQ(translated.size(), kFrames);
    ASSERT_EQ(untranslated.size(), kFrames);
    const auto apart = std::ranges::mismatch(translated, untranslated).in1;
    EXPECT_TRUE(apart == translated.end()) << "frame " << apart - translated.begin();
}

}  // namespace
