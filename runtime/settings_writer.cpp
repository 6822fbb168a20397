#include "runtime/settings_writer.h"

#include <chrono>
#include <cstdio>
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
    Changes changes;  // With those that couldn't be saved before.
    std::unique_lock lock(mutex);
    for (bool last = false; !last;) {
        wake.wait(lock, [this] { return finishing || !waiting.empty(); });
        wake.wait_for(lock, kCloseTogether, [this] { return finishing; });
        last = finishing;
        for (auto& [path, change] : std::exchange(waiting, {})) {
            changes[path].push_back(std::move(change));
        }
        lock.unlock();
        Save(changes);
        lock.lock();
    }
}

void SettingsWriter::Save(Changes& files) {
    std::erase_if(files, [](const auto& file) {
        const auto& [path, changes] = file;
        const bool saved = ostrel::Ini(path).change([&changes](ostrel::Ini& settings) {
            for (const Change& change : changes) change(settings);
        });
        if (!saved) std::fprintf(stderr, "trevask: cannot save the settings in %s\n", path.c_str());
        return saved;
    });
}

}  // namespace trevask
