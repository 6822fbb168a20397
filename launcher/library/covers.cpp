#include "launcher/library/covers.h"

#include <utility>

#include "launcher/app/app.h"
#include "launcher/library/cover_download.h"

namespace launcher {

Covers::~Covers() {
    quitting = true;
    if (thread.joinable()) thread.join();
}

std::string Covers::message() const {
    const std::lock_guard guard(lock);
    return failure;
}

void Covers::start(std::vector<CoverJob> jobs) {
    if (at_work) return;
    if (thread.joinable()) thread.join();
    {
        const std::lock_guard guard(lock);
        failure.clear();
    }
    done = kept = missing = 0;
    total = static_cast<int>(jobs.size());
    if (jobs.empty()) return;
    stopping = false;
    at_work = true;
    thread = std::thread([this, jobs = std::move(jobs)] { run(jobs); });
}

void Covers::run(const std::vector<CoverJob>& jobs) {
    std::string reason;
    for (const CoverJob& job : jobs) {
        if (stopping || quitting) break;
        std::string message;
        const CoverAnswer answer =
            download_cover(job.address, job.target, message, [this] { return !quitting; });
        if (answer == CoverAnswer::Failed) {
            reason = message;
            break;
        }
        ++(answer == CoverAnswer::Kept ? kept : missing);
        ++done;
        wake_window();
    }
    {
        const std::lock_guard guard(lock);
        failure = reason;
    }
    at_work = false;
    wake_window();
}

}  // namespace launcher
