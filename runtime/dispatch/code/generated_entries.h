// Makes the dispatcher's entries of what the translator has written.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "runtime/translated_code.h"

namespace trevask {

struct DispatcherState;

// Takes code in by portions. What is in is used, with more to come or not.
class CodeIntake {
  public:
    explicit CodeIntake(std::span<const BlockTable> code) : tables(code) {}

    // Takes in the next code, with so many places at which it can be entered, and more only to
    // finish a function. True once all code is in.
    bool TakeIn(DispatcherState& state, size_t places = SIZE_MAX);

  private:
    size_t TakeNext(DispatcherState& state);

    // All blocks come first: functions stand in front of them.
    std::span<const BlockTable> tables;
    size_t table = 0, record = 0;
    bool blocksAreIn = false;
};

}  // namespace trevask
