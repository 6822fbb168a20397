#include "game/disc_names.h"

#include <map>

#include "common/settings_file.h"

namespace trevask {
namespace {

using Names = std::map<std::string, std::string, std::less<>>;

const Names kNames = {
    {"save", "KORVAN_MAST"},

    // Picture files; the first two are how their names begin.
    {"portrait", "PO_"},
    {"gallery", "ZEXTRA"},
    {"game-over", "GAMEOVER.BIN"},

    // Characters, as their files' names have them.
    {"vesna", "VES"},
    {"dorrik", "DOR"},
    {"mazren", "MAZ"},
    {"kivor", "KIV"},
    {"bolgan", "BOL"},
    {"tessa", "TES"},
    {"lilune", "LIL"},
    {"nippin", "NIP"},
    {"ox", "OX"},
    {"ursin", "URS"},
    {"pondo", "PON"},
    {"dezeduva", "DEZ"},
};

Names g_names = kNames;

}  // namespace

void LoadDiscNames(const std::filesystem::path& path) {
    ostrel::Ini file(path);
    if (!path.empty()) file.load();
    g_names = kNames;
    for (auto& [id, name] : g_names) {
        if (const std::string other = file.get("", id); !other.empty()) name = other;
    }
}

const std::string& DiscName(std::string_view id) { return g_names.find(id)->second; }

}  // namespace trevask
