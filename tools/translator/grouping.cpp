#include "tools/translator/grouping.h"

#include <algorithm>
#include <map>
#include <optional>

namespace translator {
namespace {

constexpr size_t kMostEntries = 64;

std::vector<uint32_t> CalledAddresses(std::span<const Block> blocks) {
    std::vector<uint32_t> called;
    for (const Block& block : blocks) {
        if (block.Length() < 2) continue;
        const uint32_t last = block.Length() - 2;
        if (block.At(last).Kind() == Op::Bsr) called.push_back(BranchTarget(block, last));
    }
    return called;
}

// Both can stand in memory at the same time.
bool AgreeWhereTheyOverlap(const Block& a, const Block& b) {
    const uint32_t from = std::max(a.address, b.address), to = std::min(a.End(), b.End());
    for (uint32_t i = from; i < to; i += 2) {
        if (a.opcodes[(i - a.address) / 2] != b.opcodes[(i - b.address) / 2]) return false;
    }
    return true;
}

class Grouping {
  public:
    Grouping(std::span<const Block> all, std::span<const uint32_t> syncPoints) : blocks(all) {
        for (size_t i = 0; i < blocks.size(); ++i) {
            const auto [place, first] = byAddress.emplace(blocks[i].address, i);
            // Other code stood here at another time, and nobody knows which of the two is meant.
            if (!first) place->second.reset();
        }
        // The dispatcher has to see a processor that arrives at a sync point.
        for (const uint32_t address : syncPoints) byAddress[address].reset();
    }

    std::vector<Group> Run() {
        std::vector<bool> starts(blocks.size(), true);
        for (size_t i = 0; i < blocks.size(); ++i) {
            for (const uint32_t address : NextAddresses(blocks[i])) {
                if (const auto next = At(address); next && *next != i) starts[*next] = false;
            }
        }
        for (const uint32_t address : CalledAddresses(blocks)) {
            if (const auto start = At(address)) starts[*start] = true;
        }
        taken.resize(blocks.size());
        for (size_t i = 0; i < blocks.size(); ++i) {
            if (starts[i]) StartAt(i);
        }
        // What is left are loops that only a jump leads into.
        for (size_t i = 0; i < blocks.size(); ++i) {
            if (!taken[i]) StartAt(i);
        }
        std::ranges::sort(groups);
        return std::move(groups);
    }

  private:
    std::optional<size_t> At(uint32_t address) const {
        const auto found = byAddress.find(address);
        return found == byAddress.end() ? std::nullopt : found->second;
    }

    void StartAt(size_t start) {
        if (At(blocks[start].address) != start) return;
        Group group = {start};
        for (size_t i = 0; i < group.size(); ++i) {
            for (const uint32_t address : NextAddresses(blocks[group[i]])) {
                const auto next = At(address);
                if (!next || group.size() == kMostEntries) continue;
                const bool fits = std::ranges::all_of(group, [&](size_t member) {
                    return member != *next && AgreeWhereTheyOverlap(blocks[member], blocks[*next]);
                });
                if (fits) group.push_back(*next);
            }
        }
        for (const size_t member : group) taken[member] = true;
        if (group.size() < 2) return;
        std::sort(group.begin() + 1, group.end());
        groups.push_back(std::move(group));
    }

    std::span<const Block> blocks;
    std::map<uint32_t, std::optional<size_t>> byAddress;
    std::vector<bool> taken;
    std::vector<Group> groups;
};

}  // namespace

std::vector<Group> GroupBlocks(std::span<const Block> blocks,
                               std::span<const uint32_t> syncPoints) {
    return Grouping(blocks, syncPoints).Run();
}

}  // namespace translator
