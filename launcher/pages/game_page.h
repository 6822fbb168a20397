// Where the player chooses the disc and starts the game.
#pragma once

#include <string>

#include "launcher/app/page.h"
#include "launcher/pages/files_cards.h"
#include "launcher/pages/launcher_cards.h"

class App;

namespace launcher {

class GamePage : public Page {
  public:
    explicit GamePage(App& app) : app(app), startup(app), files(app) {}

    PageKind kind() const override { return PageKind::Game; }
    const char* title() const override { return "Game"; }
    void draw(float width) override;

  private:
    App& app;
    StartupCard startup;
    FilesCards files;
    std::string steam_message;
};

}  // namespace launcher
