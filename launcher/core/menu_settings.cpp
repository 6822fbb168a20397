#include "launcher/core/menu_settings.h"

#include <iterator>
#include <string>

namespace launcher {

int menu_button_setting(const ostrel::Ini& ini) {
    const std::string setting = ini.get("launcher", "menu_button");
    for (int i = 0; i < static_cast<int>(std::size(kMenuButtons)); ++i) {
        if (setting == kMenuButtons[i].setting) return i;
    }
    return 0;
}

bool menu_tabs(const ostrel::Ini& ini) { return ini.get("launcher", "menu_tabs") != "0"; }

bool menu_confirm_east(const ostrel::Ini& ini) {
    return ini.get("launcher", "menu_confirm") == "east";
}

}  // namespace launcher
