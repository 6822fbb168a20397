#include "runtime/archive.h"

namespace trevask {

void SerializeBytes(Archive& archive, std::vector<uint8_t>& bytes) { archive.Vector(bytes); }

}  // namespace trevask
