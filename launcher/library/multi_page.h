// Playing several games in turn: the collection's modes, and the run that is under way.
#pragma once

#include "launcher/app/page.h"
#include "launcher/library/collection.h"

class App;

namespace ui {
class Card;
}

namespace launcher {

class Library;

class MultiPage : public Page {
  public:
    MultiPage(App& app, Library& library) : app(app), library(library) {}

    PageKind kind() const override { return PageKind::Multi; }
    const char* title() const override { return "Multi game"; }
    void draw(float width) override;

  private:
    void draw_run(float width);
    void draw_mode(const MultiMode& mode, float width);
    void draw_options(const MultiMode& mode, float width);
    // Returns whether any takes part.
    bool draw_games(const MultiMode& mode, float width);

    App& app;
    Library& library;
};

}  // namespace launcher
