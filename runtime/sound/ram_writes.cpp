#include "runtime/sound/ram_writes.h"

#include <algorithm>

namespace trevask::sound {

uint16_t RamWrites::After(uint32_t steps, uint32_t word, uint16_t value) const {
    const auto end = writes.begin() + count;
    const auto later = std::find_if(writes.begin(), end, [&](const Write& write) {
        return write.step >= steps && write.word == word;
    });
    return later == end ? value : later->before;
}

}  // namespace trevask::sound
