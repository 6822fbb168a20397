#include "runtime/settings_writer.h"

#include <chrono>
#include <cstdio>
#include <map>
#include <utility>

namespace trevask {

void SettingsWriter::Add(std::string path, Change change) {
    {
        const std::lock_guard lock(mutex);
        waiting.push_back({std::move(path), std::move(change)});
    }
    wake.notify_one();
    if (!thread.joinable()) thread = std::thread(&SettingsWriter::Run, this);
}

void SettingsWriter::Finish() {
    if (!thread.joinable()) return;
    {
        const std::lock_guard lock(mutex);
        finishing = true;
    }
    wake.notify_one();
    thread.join();
    finishing = false;
}

void SettingsWriter::Run() {
    constexpr std::chrono::milliseconds kCloseTogether(250);
    std::unique_lock lock(mutex);
    for (;;) {
        wake.wait(lock, [this] { return finishing || !waiting.empty(); });
        if (waiting.empty()) return;
        wake.wait_for(lock, kCloseTogether, [this] { return finishing; });
        const std::vector<Entry> entries = std::exchange(waiting, {});
        lock.unlock();
        Save(entries);
        lock.lock();
    }
}

void SettingsWriter::Save(const std::vector<Entry>& entries) {
    std::map<std::string, std::vector<Change>> files;
    for (const auto& [path, change] : entries) files[path].push_back(change);
    for (const auto& [path, changes] : files) {
        const bool saved = ostrel::Ini(path).change([&changes](ostrel::Ini& settings) {
            for (const Change& change : changes) change(settings);
        });
        if (!saved) std::fprintf(stderr, "trevask: cannot save the settings in %s\n", path.c_str());
    }
}

}  // namespace trevask
