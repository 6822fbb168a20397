#include "runtime/dispatch/block_database.h"

namespace trevask {

void DiscoverBlocks(DispatcherState&, const Region&, uint32_t) {}

}  // namespace trevask
