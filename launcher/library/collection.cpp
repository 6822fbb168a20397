#include "launcher/library/collection.h"

#include <set>

namespace launcher {

std::vector<Lineup::Link> links_of(const Collection& collection) {
    const auto labelled = [](const std::string& label, const char* usual) {
        return label.empty() ? usual : label;
    };
    std::vector<Lineup::Link> links = {
        {"##community", collection.community_link,
         labelled(collection.community_label, "Join the community")},
        {"##repo", collection.source_link, labelled(collection.source_label, "Source code")}};
    std::erase_if(links, [](const Lineup::Link& link) { return link.address.empty(); });
    return links;
}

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
