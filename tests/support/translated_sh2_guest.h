// A guest program that runs as translated code, as far as the build has its blocks.
#pragma once

#include "runtime/dispatch/attach.h"
#include "runtime/dispatch/reports/run_report.h"
#include "runtime/game_registry.h"
#include "tests/support/sh2_guest.h"

namespace support {

class TranslatedSh2Guest : public Sh2Guest {
  public:
    explicit TranslatedSh2Guest(const GuestProgram& program, uint32_t arguments = 1,
                                const trevask::Options& options = {})
        : Sh2Guest(program, arguments) {
        trevask::RegisterGame();
        trevask::Attach(Board(), options);
    }
    ~TranslatedSh2Guest() { trevask::Finish(); }
    TranslatedSh2Guest(const TranslatedSh2Guest&) = delete;
    TranslatedSh2Guest& operator=(const TranslatedSh2Guest&) = delete;
};

}  // namespace support
