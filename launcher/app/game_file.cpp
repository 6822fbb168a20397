#include "launcher/app/game_file.h"

#include <filesystem>
#include <system_error>
#include <utility>

namespace launcher {
namespace {

bool IsThere(const std::string& path) {
    std::error_code ignored;
    return std::filesystem::exists(path, ignored);
}

}  // namespace

GameFile::~GameFile() {
    {
        // Nobody waits for what hasn't begun.
        const std::lock_guard guard(lock);
        wanted.clear();
    }
    if (thread.joinable()) thread.join();
}

void GameFile::take(const std::string& path, Turns* turns) {
    file = path;
    {
        const std::lock_guard guard(lock);
        wanted = path;
        if (std::exchange(running, true)) return;
    }
    if (thread.joinable()) thread.join();
    thread = std::thread(&GameFile::run, this, turns);
}

void GameFile::look_again(Turns* turns) {
    {
        const std::lock_guard guard(lock);
        if (running || !missing) return;
    }
    if (IsThere(file)) take(file, turns);
}

bool GameFile::clear() {
    const std::lock_guard guard(lock);
    if (running) return false;
    file.clear();
    missing = false;
    found = {};
    return true;
}

void GameFile::run(Turns* turns) {
    if (turns != nullptr) turns->acquire();
    std::unique_lock guard(lock);
    while (!wanted.empty()) {
        const std::string path = std::exchange(wanted, "");
        guard.unlock();
        const bool there = IsThere(path);
        FileCheck result = check(path);
        guard.lock();
        if (!wanted.empty()) continue;
        missing = !there && result.state == FileCheck::State::Refused;
        found = std::move(result);
    }
    running = false;
    guard.unlock();
    if (turns != nullptr) turns->release();
    on_checked();
}

bool GameFile::checking() const {
    const std::lock_guard guard(lock);
    return running;
}

FileCheck GameFile::result() const {
    const std::lock_guard guard(lock);
    return found;
}

bool GameFile::playable() const {
    const std::lock_guard guard(lock);
    return !running && found.state != FileCheck::State::Refused;
}

}  // namespace launcher
