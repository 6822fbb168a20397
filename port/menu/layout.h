// Where things stand in the menu: which features it lists and in what order, its pages and tabs.
#pragma once

#include <string_view>
#include <vector>

#include "common/menu/menu_model.h"
#include "runtime/game_registry.h"

namespace port {

// The ids of the menu's items that are this program's own.
enum PortItem { kSetResetPoint = 1, kGoToResetPoint, kLeaveMatch };

// The positions of the game's features that the menu lists, in the menu's order.
std::vector<size_t> ListedFeatures(const std::vector<trevask::Feature>& features);
// Whether a feature only shows its value.
bool Fixed(const trevask::Feature& feature);

// The pages, the tabs and the quick row around what the configuration already holds.
void LayOutMenu(ostrel::MenuConfig& config, const std::vector<trevask::MenuPage>& gamePages);
// The same for a match: one page with all features.
void LayOutMatchMenu(ostrel::MenuConfig& config);

}  // namespace port
