// The table of a program that links no translated code. It stands alone, so that any other takes
// its place.
#include "runtime/translated_code.h"

namespace trevask {

const BlockTable g_blockTables[1] = {};
const uint64_t g_blockTableCount = 0;

}  // namespace trevask
