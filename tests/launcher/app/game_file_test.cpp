#include "launcher/app/game_file.h"

#include <chrono>
#include <condition_variable>
#include <gtest/gtest.h>
#include <vector>

#include "common/files.h"
#include "tests/support/temporary_folder.h"

namespace {

using launcher::FileCheck, launcher::GameFile;

// A drive that has to wake up: a check ends when the test lets it.
std::mutex lock;
std::condition_variable changed;
int allowed = 0;
std::vector<std::string> checked;

FileCheck Check(const std::string& path) {
    std::unique_lock guard(lock);
    checked.push_back(path);
    changed.notify_all();
    changed.wait(guard, [] { return allowed > 0; });
    --allowed;
    return {.state = path == "bad" ? FileCheck::State::Refused : FileCheck::State::Known,
            .message = path};
}

void Allow(int count) {
    const std::lock_guard guard(lock);
    allowed += count;
    changed.notify_all();
}

void WaitForCheck(const std::string& path) {
    std::unique_lock guard(lock);
    changed.wait(guard, [&] { return !checked.empty() && checked.back() == path; });
}

TEST(GameFile, ChecksTheNewestOfThoseThatComeMeanwhile) {
    GameFile file(Check);
    std::atomic<int> ends = 0;
    file.on_checked = [&] { ++ends; };
    file.take("first");
    WaitForCheck("first");
    file.take("second");
    file.take("third");
    EXPECT_TRUE(file.checking());
    EXPECT_FALSE(file.playable());
    EXPECT_FALSE(file.clear());
    Allow(2);
    while (ends == 0) std::this_thread::yield();
    EXPECT_EQ((std::vector<std::string>{"first", "third"}), checked);
    EXPECT_EQ("third", file.path());
    EXPECT_EQ("third", file.result().message);
    EXPECT_TRUE(file.playable());

    Allow(1);
    file.take("bad");
    while (ends == 1) std::this_thread::yield();
    EXPECT_FALSE(file.playable());
    EXPECT_TRUE(file.clear());
    EXPECT_EQ("", file.path());
    EXPECT_EQ("", file.result().message);
}

TEST(GameFile, ComesWithItsDrive) {
    const support::TemporaryFolder drive;
    GameFile file([](const std::string& path) {
        using State = FileCheck::State;
        const bool there = std::filesystem::exists(path);
        return FileCheck{.state = there ? State::Known : State::Refused, .message = ""};
    });
    const auto look = [&] {
        file.look_again();
        while (file.checking()) std::this_thread::yield();
        return file.playable();
    };
    file.take(drive / "disc");
    EXPECT_FALSE(look());
    EXPECT_FALSE(look());
    ASSERT_TRUE(ostrel::ReplaceFile(drive / "disc", std::string_view("x")));
    EXPECT_TRUE(look());
}

}  // namespace
