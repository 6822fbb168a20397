#include "tools/translator/program.h"

#include <algorithm>
#include <set>
#include <utility>

namespace translator {
namespace {

void SortOut(std::vector<Block>& blocks) {
    std::ranges::sort(blocks);
    blocks.erase(std::unique(blocks.begin(), blocks.end()), blocks.end());
}

}  // namespace

Program Combine(std::vector<std::vector<Block>> databases,
                const std::vector<uint32_t>& syncPoints) {
    Program program;
    for (std::vector<Block>& blocks : databases) {
        SortOut(blocks);
        program.blocks.insert(program.blocks.end(), blocks.begin(), blocks.end());
    }
    SortOut(program.blocks);

    std::set<size_t> starts;
    for (const std::vector<Block>& blocks : databases) {
        for (Group group : GroupBlocks(blocks, syncPoints)) {
            for (size_t& member : group) {
                const auto place = std::ranges::lower_bound(program.blocks, blocks[member]);
                member = static_cast<size_t>(place - program.blocks.begin());
            }
            if (starts.insert(group[0]).second) program.groups.push_back(std::move(group));
        }
    }
    std::ranges::sort(program.groups);
    return program;
}

}  // namespace translator
