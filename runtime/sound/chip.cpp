#include "runtime/sound/chip.h"

namespace trevask::sound {

void Chip::Reset() {}
void Chip::Step(uint32_t) {}
uint16_t Chip::Read(uint32_t, bool) { return 0; }
void Chip::Write(uint32_t, uint16_t, bool) {}
void Chip::Serialize(Archive&) {}

}  // namespace trevask::sound
