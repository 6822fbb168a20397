// The features that a collection's games have in common, set for all of them at once.
#pragma once

#include <vector>

#include "launcher/app/page.h"
#include "launcher/pages/feature_rows.h"
#include "launcher/pages/launcher_cards.h"

class App;

namespace launcher {

class Library;

class SharedFeaturesPage : public Page {
  public:
    SharedFeaturesPage(App& app, Library& library) : app(app), library(library), startup(app) {}

    PageKind kind() const override { return PageKind::Settings; }
    const char* title() const override;
    void draw(float width) override;

  private:
    void draw_scope(float width) const;
    void draw_preset();
    std::vector<FeatureRow> rows() const;
    void draw_rows(float width);

    App& app;
    Library& library;
    StartupCard startup;
};

}  // namespace launcher
