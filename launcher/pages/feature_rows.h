// The game's features as rows of cards, where the player finds and changes them. What they write to
// is the caller's: a game's settings, or those of several.
#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "common/feature_list.h"

namespace ui {
class Card;
}

namespace launcher {

struct Slot;

struct FeatureRow {
    const ostrel::FeatureInfo* feature;
    int value;
    size_t index;                   // In the game's list.
    std::string note = "";          // Behind the description; translated.
    std::vector<bool> hidden = {};  // Choices that this version of the game hasn't.
};

// The choices to offer, by their places; the one chosen is always among them.
std::vector<int> offered_choices(const FeatureRow& row);
// The rows in which every word of the query occurs, in English or as they are shown.
std::vector<const FeatureRow*> find_features(const std::vector<FeatureRow>& rows,
                                             std::string_view query);

struct FeatureActions {
    std::function<void(const FeatureRow&, int value)> set_value;
    // Which choices the game's own menu offers.
    std::function<std::vector<bool>(const FeatureRow&)> menu_choices;
    std::function<void(const FeatureRow&, const std::vector<bool>&)> set_menu_choices;
};
// On the settings of one game.
FeatureActions actions_on(Slot& slot);

// What its lists keep between frames: one search and one set of open editors for all pages.
class FeatureRows {
  public:
    // Ctrl+F and Cmd+F lead to it. True when the player looks for something else than before.
    bool draw_search(float width);
    // A card for each page of the game's menu, with the rows that the search leaves. `none` is
    // said where there are no rows at all.
    void draw_found(const std::vector<FeatureRow>& rows, const FeatureActions& actions, float width,
                    const char* none = "No optional features yet.");
    void draw(ui::Card& card, const FeatureRow& row, const FeatureActions& actions);

  private:
    void draw_menu_choices(ui::Card& card, const FeatureRow& row, const FeatureActions& actions);

    std::array<char, 128> search = {};
    std::vector<std::string> open_menu_choices;  // Names of features.
};

}  // namespace launcher
