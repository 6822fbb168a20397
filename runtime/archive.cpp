#include "runtime/archive.h"

namespace trevask {

void SerializeBytes(Archive& archive, std::vector<uint8_t>& bytes) { archive.Vector(bytes); }

void SerializeMemory(Archive& archive, uint8_t* bytes, uint64_t size) {
    uint64_t stored = size;
    archive.Value(stored);
    if (stored != size) {
        archive.ok = false;
        return;
    }
    archive.Bytes(bytes, size);
}

}  // namespace trevask
