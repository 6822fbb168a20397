#include "port/window/sound_output.h"

#include <SDL3/SDL.h>
#include <algorithm>
#include <cstdlib>
#include <fcntl.h>
#include <future>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "tests/support/temporary_folder.h"

namespace {

// As PulseAudio's do while another user has the computer.
TEST(SoundOutput, ADeviceThatPausesDoesNotHoldTheGameUp) {
    constexpr uint64_t kMs = 1'000'000, kPause = 2500 * kMs, kLongestWait = 200 * kMs;
    const support::TemporaryFolder folder;
    const std::string device = folder / "device";
    ASSERT_EQ(mkfifo(device.c_str(), 0600), 0);
    const int reader = open(device.c_str(), O_RDONLY | O_NONBLOCK);
    setenv("SDL_AUDIO_DRIVER", "disk", 1);
    setenv("SDL_AUDIO_DISK_OUTPUT_FILE", device.c_str(), 1);
    ASSERT_TRUE(SDL_Init(SDL_INIT_AUDIO)) << SDL_GetError();

    std::future<void> goesOn;
    uint64_t longest = 0;
    {
        port::SoundOutput sound;
        goesOn = std::async(std::launch::async, [reader] {
            SDL_DelayNS(kPause + kLongestWait);
            fcntl(reader, F_SETFL, 0);
            for (char bytes[4096]; read(reader, bytes, sizeof bytes) > 0;) {
            }
            close(reader);
        });
        const uint64_t end = SDL_GetTicksNS() + kPause;
        for (uint64_t now = SDL_GetTicksNS(); now < end; now = SDL_GetTicksNS()) {
            for (int sample = 0; sample < 800; ++sample) sound.Add(1, 1);
            sound.Play();
            longest = std::max(longest, SDL_GetTicksNS() - now);
            SDL_Delay(16);
        }
    }
    SDL_Quit();
    EXPECT_LT(longest, kLongestWait);
}

}  // namespace
