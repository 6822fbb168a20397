#include "tools/translator/database.h"

#include <optional>

#include "common/text.h"
#include "runtime/bytes.h"
#include "runtime/dispatch/block_rules.h"

namespace translator {
namespace {

constexpr size_t kAddressDigits = 8;

bool InMemory(uint32_t address, size_t size) {
    const auto inside = [=](uint32_t base, uint32_t length) {
        return address >= base && address - base + size <= length;
    };
    return inside(0x06000000, 0x100000) || inside(0x00200000, 0x100000) || inside(0, 0x80000);
}

std::optional<std::vector<uint8_t>> Bytes(std::string_view digits) {
    std::vector<uint8_t> bytes;
    for (size_t i = 0; i + 2 <= digits.size(); i += 2) {
        const auto byte = ostrel::HexNumber(digits.substr(i, 2));
        if (!byte) return std::nullopt;
        bytes.push_back(static_cast<uint8_t>(*byte));
    }
    return bytes;
}

// What is wrong with a line, or nothing when it is a block.
const char* ReadLine(std::string_view line, std::span<const uint32_t> syncPoints, Block& block) {
    const auto address = ostrel::HexNumber(line.substr(0, kAddressDigits));
    if (!address || line.size() <= kAddressDigits || line[kAddressDigits] != ' ') {
        return "no address";
    }
    const std::string_view digits = line.substr(kAddressDigits + 1);
    const auto code = Bytes(digits);
    if (!code || code->empty() || digits.size() % 4 != 0) return "no whole instructions";
    block = {static_cast<uint32_t>(*address), {}};
    if (block.address % 2 != 0 || !InMemory(block.address, code->size())) {
        return "no code can stand at this address";
    }
    for (size_t i = 0; i < code->size(); i += 2)
        block.opcodes.push_back(trevask::Load16(&(*code)[i]));
    uint64_t mask;
    const uint32_t size = static_cast<uint32_t>(code->size());
    const bool whole =
        trevask::ScanBlock(code->data(), size, mask, block.address, syncPoints) == block.Length();
    return whole ? nullptr : "not one whole block";
}

}  // namespace

std::vector<Block> ReadBlocks(std::string_view text, std::span<const uint32_t> syncPoints,
                              std::vector<std::string>& complaints) {
    std::vector<Block> blocks;
    for (const std::string_view line : ostrel::Lines(text)) {
        if (line.empty() || line[0] == '#') continue;
        Block block;
        if (const char* complaint = ReadLine(line, syncPoints, block)) {
            complaints.push_back(std::string(line.substr(0, 20)) + ": " + complaint);
        } else {
            blocks.push_back(std::move(block));
        }
    }
    return blocks;
}

}  // namespace translator
