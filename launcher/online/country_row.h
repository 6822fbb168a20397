// The country that the player shows to the others, from a list in the order of the launcher's
// language.
#pragma once

#include <string>
#include <vector>

#include "launcher/ui/card.h"

class App;

namespace launcher {

class CountryRow {
  public:
    // True when another one was chosen.
    bool draw(App& app, ui::Card& card);

  private:
    void sort(const std::string& chosen_language);

    std::string language;
    // English names, and the codes that belong to them; the first stands for none.
    std::vector<std::string> names, codes;
};

}  // namespace launcher
