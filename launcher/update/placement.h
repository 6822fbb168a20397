// Puts the files of a new release where the old ones stand, so that whatever happens on the way,
// there is a launcher that starts. No path ever stands empty: each new file is renamed over the old
// one, which has a second name meanwhile. What is to be done is written down first, so that the
// next start can end what was begun, or put the old files back.
#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "common/files.h"

namespace launcher {

// In the folder where the release is installed, while an install lasts.
inline constexpr char kUpdateFolder[] = ".update";

// A file's bytes in hexadecimal digits; empty when it can't be read.
std::string sha256_of_file(const std::filesystem::path& path);

class Placement {
  public:
    // Takes the update folder for itself, and settles what an earlier install left there.
    explicit Placement(const std::filesystem::path& root);
    // Removes it, unless it holds an old file that couldn't be put back.
    ~Placement();
    Placement(const Placement&) = delete;
    Placement& operator=(const Placement&) = delete;

    // At the launcher's start.
    static void settle(const std::filesystem::path& root);

    // Another launcher is installing.
    bool taken() const { return lock == nullptr; }
    // False then, and when nothing can be written there.
    bool ready() const { return isReady; }
    const std::filesystem::path folder;

    struct File {
        std::string path, sha256;
        std::filesystem::path from;  // Checked already.
        bool executable = false;
    };
    struct Dropped {
        std::string path, sha256;
    };
    struct Failure {
        std::string reason = "";
        std::string lost = "", copy = "";  // What couldn't be put back, and where it lies now.
    };
    // All of the files, in this order, or none. Dropped ones go unless the player has changed them.
    // The last file tells a later start whether all were placed.
    std::optional<Failure> place(const std::vector<File>& files,
                                 const std::vector<Dropped>& dropped);

  private:
    struct Step;

    std::filesystem::path OldCopy(size_t number) const;
    bool KeepOld(Step& step, size_t number) const;
    std::optional<Failure> PutBack(const std::vector<Step>& steps) const;
    void Drop(const std::vector<Dropped>& dropped) const;
    bool Settle() const;

    const std::filesystem::path root;
    std::shared_ptr<ostrel::FileLock> lock;  // It ends with the process.
    bool isReady = false;
    bool keepFolder = false;
};

}  // namespace launcher
