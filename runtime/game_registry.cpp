#include "runtime/game_registry.h"

#include <functional>
#include <map>

namespace trevask {
namespace {

std::map<std::string, int32_t, std::less<>> g_featureValues;

}  // namespace

Game& TheGame() {
    static Game game;
    return game;
}

int32_t FeatureValue(std::string_view id) {
    const auto found = g_featureValues.find(id);
    return found == g_featureValues.end() ? 0 : found->second;
}

bool FeatureOn(std::string_view id) { return FeatureValue(id) != 0; }

void SetFeatureForNow(std::string_view id, int32_t value) {
    g_featureValues.insert_or_assign(std::string(id), value);
}

}  // namespace trevask
