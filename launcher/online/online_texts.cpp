#include "launcher/online/online_texts.h"

#include <algorithm>
#include <vector>

#include "common/text.h"
#include "common/translation.h"
#include "common/version.h"
#include "launcher/online/online_settings.h"
#include "launcher/resources/flags.h"

namespace launcher {
namespace {

using ostrel::i18n::Tr, ostrel::i18n::TrFormat;

constexpr const char* kVersion = "Version {}";
constexpr const char* kBothNeed = " (you have {}): both need the same version.";

std::string OtherRelease(const std::string& version) {
    return TrFormat(kVersion, {version}) + TrFormat(kBothNeed, {ostrel::kVersion});
}

// Where the player is, and how far.
std::vector<std::string> PlaceOf(const RoomPlayer& player) {
    std::vector<std::string> parts;
    if (const int country = flags::find(player.country); country >= 0) {
        parts.emplace_back(Tr(flags::countries()[static_cast<size_t>(country)].name));
    }
    if (player.ping >= 0) {
        parts.push_back(TrFormat("Ping ~{} ms", {std::to_string(player.ping)}));
    }
    return parts;
}

// "FT" and a number is a set that goes on until one player has won so many games.
std::string KindOfMatch(const std::string& set) {
    if (set == "Casual") return Tr("a casual match");
    const bool counted = set.size() > 2 && set.starts_with("FT") &&
                         set.find_first_not_of("0123456789", 2) == std::string::npos;
    return counted ? TrFormat("a first-to-{} set", {set.substr(2)}) : set;
}

}  // namespace

std::string player_line(const RoomPlayer& player, const OnlineReader& reader, const char* state) {
    std::vector<std::string> parts = PlaceOf(player);
    parts.push_back(
        TrFormat(kVersion, {player.version.empty() ? ostrel::kVersion : player.version}));
    if (*state != '\0') parts.emplace_back(Tr(state));
    const bool has_game = std::ranges::count(player.games, reader.game) > 0;
    parts.push_back(TrFormat(has_game ? "Has {}." : "Hasn't added {} yet: they can when invited.",
                             {reader.title}));
    if (!reader.named) parts.back() += std::string(" ") + Tr("Give yourself a name to invite.");
    return ostrel::Join(parts, " · ");
}

std::string other_player_line(const RoomPlayer& player) {
    std::vector<std::string> parts = PlaceOf(player);
    if (!player.version.empty()) parts.push_back(OtherRelease(player.version));
    return ostrel::Join(parts, " · ");
}

std::string match_line(const OpenMatch& match) {
    constexpr int kMinute = 60;
    std::string line = match.watching ? Tr("Match in progress")
                       : match.waiting < kMinute
                           ? Tr("Waiting for a player")
                           : TrFormat("Waiting {} min", {std::to_string(match.waiting / kMinute)});
    if (match.ping >= 0) line += ". " + TrFormat("Ping ~{} ms", {std::to_string(match.ping)});
    if (match.version.empty()) return line;
    return line + ". " +
           (version_matches(match.version) ? TrFormat(kVersion, {match.version})
                                           : OtherRelease(match.version));
}

std::string invitation_title(const Invitation& invitation, const OnlineReader& reader) {
    const std::string& title = invitation.game == reader.game ? reader.title : invitation.title;
    const std::string kind = KindOfMatch(invitation.set);
    if (kind.empty()) return TrFormat("{} invites you to {}", {invitation.name, title});
    return TrFormat("{} invites you to {} of {}", {invitation.name, kind, title});
}

std::string invitation_help(const Invitation& invitation, const OnlineReader& reader, bool ready) {
    if (invitation.game != reader.game) {
        return TrFormat("Your version of {} hasn't {}: update to play it.",
                        {reader.title, invitation.title});
    }
    if (!ready) return TrFormat("Add your {} {} to accept.", {reader.title, Tr("game files")});
    if (!invitation.ask) return Tr("Accept starts the game and joins their match.");
    return TrFormat("Accept, and the game starts for both of you as soon as {}'s is ready.",
                    {invitation.name});
}

}  // namespace launcher
