// How gamepads work the game's menu and the launcher.
#pragma once

#include "common/settings_file.h"

namespace launcher {

void menu_buttons_card(ostrel::Ini& ini, float width);

}  // namespace launcher
