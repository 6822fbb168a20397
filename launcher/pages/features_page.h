// Where every game starts: the preset, and the features that the launcher shows.
#pragma once

#include "launcher/app/page.h"

class App;

namespace launcher {

class FeaturesPage : public Page {
  public:
    explicit FeaturesPage(App& app) : app(app) {}

    PageKind kind() const override { return PageKind::Settings; }
    const char* title() const override;
    void draw(float width) override;

  private:
    App& app;
};

}  // namespace launcher
