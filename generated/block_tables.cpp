// The sets of generated code in this build: none.
#include "runtime/translated_code.h"

namespace trevask {

const BlockTable g_blockTables[1] = {};
const uint64_t g_blockTableCount = 0;

}  // namespace trevask
