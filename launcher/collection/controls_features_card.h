// The features that change how the games are controlled: for every game, and for those that keep
// their own.
#pragma once

#include <cstddef>
#include <vector>

#include "launcher/pages/feature_rows.h"

class App;

namespace launcher {

class Library;

class ControlsFeaturesCard {
  public:
    ControlsFeaturesCard(App& app, Library& library) : app(app), library(library) {}

    void draw(float width);

  private:
    static constexpr size_t kEveryGame = static_cast<size_t>(-1);

    void choose_game(float width);
    std::vector<FeatureRow> rows() const;
    FeatureActions actions();

    App& app;
    Library& library;
    size_t game = kEveryGame;
};

}  // namespace launcher
