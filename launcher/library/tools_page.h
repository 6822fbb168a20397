// What there is to do for all games at once, and what they leave behind.
#pragma once

#include "launcher/app/page.h"
#include "launcher/library/saved_cards.h"
#include "launcher/pages/files_cards.h"

class App;

namespace launcher {

class ToolsPage : public Page {
  public:
    explicit ToolsPage(App& app) : app(app), saved(app), files(app) {}

    PageKind kind() const override { return PageKind::Tools; }
    const char* title() const override { return "Tools"; }
    void draw(float width) override;

  private:
    App& app;
    SavedCards saved;
    FilesCards files;
};

}  // namespace launcher
