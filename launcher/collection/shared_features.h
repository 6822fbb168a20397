// The features that several games of a collection have in common, which are set for all of them at
// once. Only those of the controls may a game keep for itself.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/feature_list.h"
#include "launcher/pages/feature_rows.h"

class App;

namespace launcher {

struct SharedFeature {
    // Games and their features by their indices.
    struct Place {
        size_t game, feature;
        bool operator==(const Place&) const = default;
    };

    ostrel::FeatureInfo feature;  // As the first of its games has it.
    std::vector<Place> places;    // In the order of the games.
};

class SharedFeatures {
  public:
    // Games that are new get what the others agree on.
    explicit SharedFeatures(App& app);

    const std::vector<SharedFeature>& list() const { return features; }
    bool shared(size_t game, size_t feature) const;
    // Of all features of a game, as its settings have them now.
    const std::vector<int>& values(size_t game);
    // What rows whose index is that of a shared feature write to: every game that has it.
    FeatureActions actions();

    // Whether the features of the controls are the game's own.
    bool own_controls(size_t game) const { return own[game]; }
    // A game that gives its own up takes those of the others.
    void set_own_controls(size_t game, bool on);

  private:
    void find();
    void agree();
    bool take_controls(size_t game);

    // Pages ask for the values in every frame.
    struct Known {
        std::vector<std::string> settings;
        std::vector<int> values;
    };

    App& app;
    std::vector<SharedFeature> features;
    std::vector<bool> own;
    std::vector<Known> known;
};

// Which of the games on show have a feature, by their titles; translated, and empty when all have.
std::string games_with_feature(const std::vector<std::string_view>& with,
                               const std::vector<std::string_view>& without);

}  // namespace launcher
