#include "launcher/library/collection.h"

#include <set>

namespace launcher {

std::string collection_error(const std::vector<Target>& games) {
    std::set<std::string> ids;
    for (const Target& game : games) {
        if (game.id.empty() || game.id.find_first_of(", \t/") != std::string::npos) {
            return "\"" + game.id + "\" can't be a game's id";
        }
        if (!ids.insert(game.id).second) return "two games have the id \"" + game.id + "\"";
        if (game.series.find(',') != std::string::npos) {
            return "the series \"" + game.series + "\" has a comma";
        }
    }
    return "";
}

}  // namespace launcher
