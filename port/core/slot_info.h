#pragma once

#include <string>

#include "common/menu/menu_model.h"

namespace port {

// What the menu says of a slot: when its state was kept, where in the game, and how that looked.
ostrel::MenuSlotInfo ReadSlotInfo(const std::string& statePath);

}  // namespace port
