// Runs a guest program on the sound processor, with sound RAM and two system calls.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "runtime/bytes.h"
#include "runtime/sound/m68k.h"
#include "tests/support/guest_program.h"

namespace support {

class M68kGuest final : public trevask::sound::M68KBus {
  public:
    // `arguments` counts the program's own name too.
    explicit M68kGuest(const GuestProgram& program, uint32_t arguments = 1) {
        for (const GuestProgram::Segment& segment : program.segments) {
            std::copy(segment.bytes.begin(), segment.bytes.end(), &ram.at(segment.address));
        }
        SetLong(0, kStack);
        SetLong(4, program.entry);
        for (uint32_t vector = 2; vector < 256; ++vector) SetLong(4 * vector, kUnexpected);
        SetLong(4 * kSystemCall, kHandler);
        SetLong(kUnexpected, 0x4E722700);  // STOP #$2700
        // The handler shows the call's registers to this bus: MOVEM.L D0-D3,kCall; RTE.
        SetLong(kHandler, 0x48F9000F);
        SetLong(kHandler + 4, kCall);
        SetLong(kHandler + 8, 0x4E734E71);
        SetLong(kStack, arguments);
        cpu.Reset(true);
    }

    // Runs to the program's end and returns how many instructions that took; 0 when it met an
    // exception instead.
    uint64_t Run() {
        uint64_t instructions = 0;
        for (; !ended; ++instructions) {
            cpu.Step();
            if (cpu.stopped) return 0;
        }
        return instructions;
    }
    uint64_t Count() { return Run(); }

    uint8_t Read8(uint32_t) override { return 0; }
    uint16_t Read16(uint32_t) override { return 0; }
    void Write8(uint32_t, uint8_t) override {}
    void Write16(uint32_t address, uint16_t value) override {
        const uint32_t half = (address - kCall) / 2;
        if (half >= 2 * call.size()) return;
        call[half / 2] = call[half / 2] << 16 | value;
        if (half == 2 * call.size() - 1) Serve();
    }

    std::string output;

  private:
    static constexpr uint32_t kStack = 0xFF00;
    static constexpr uint32_t kHandler = 0x400, kUnexpected = 0x410, kCall = 0x100000;
    static constexpr uint32_t kSystemCall = 32, kExit = 1, kWrite = 4;

    void SetLong(uint32_t address, uint32_t value) { trevask::Store32(&ram[address], value); }

    void Serve() {
        const auto [number, file, buffer, size] = call;
        if (number == kExit) ended = true;
        if (number == kWrite) output.append(reinterpret_cast<const char*>(&ram[buffer]), size);
    }

    std::vector<uint8_t> ram = std::vector<uint8_t>(0x80000);
    std::array<uint32_t, 4> call = {};
    bool ended = false;
    trevask::sound::M68K cpu{*this, ram.data()};
};

}  // namespace support
