// Where every game starts: the preset, and the features that the launcher shows.
#pragma once

#include <string>

#include "launcher/app/page.h"

class App;

namespace launcher {

struct Description;

class FeaturesPage : public Page {
  public:
    explicit FeaturesPage(App& app) : app(app) {}

    PageKind kind() const override { return PageKind::Settings; }
    const char* title() const override;
    void draw(float width) override;

  private:
    App& app;
};

// What the page of several games begins with, too: the title with what there is to say of it (where
// the launcher shows all features, `text`), and the presets. Of those, the one that was picked, or
// null.
void features_heading(const Description& description, const char* text, float width);
const char* pick_preset(const Description& description, const std::string& current);

}  // namespace launcher
