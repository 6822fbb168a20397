// Translated code that is made while the game runs, in a library of its own.
#pragma once

#include <filesystem>
#include <future>
#include <optional>
#include <span>

#include "runtime/dispatch/code/generated_entries.h"

namespace trevask {

// A library on its way into the game. Each call is made between two frames; what has come in until
// then is used from there on, and nothing else changes.
class JoiningCode {
  public:
    // It is opened on a thread of its own: the system takes longer than a frame has time for.
    explicit JoiningCode(const std::filesystem::path& library);

    // Takes in no more than any frame has time for. True once nothing is left to do.
    bool GoOn();
    // Waits for all of it.
    void Finish();

    // It was cut short or made for another release, as a line has told.
    bool IsRefused() const { return isRefused; }

  private:
    using Code = std::optional<std::span<const BlockTable>>;

    bool TakeIn(size_t places);

    std::future<Code> opened;
    std::optional<CodeIntake> intake;
    bool isRefused = false;
};

}  // namespace trevask
