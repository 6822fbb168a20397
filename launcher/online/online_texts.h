// What the Online page says of players, invitations and matches; translated.
#pragma once

#include <string>

#include "launcher/online/lobby_client.h"

namespace launcher {

// What the texts say of the player who reads them.
struct OnlineReader {
    std::string title;  // The game's.
    std::string game;   // What the service calls it.
    bool named = false;
};

// `state` is the challenge's, in English.
std::string player_line(const RoomPlayer& player, const OnlineReader& reader, const char* state);
// Of a player with another release.
std::string other_player_line(const RoomPlayer& player);

std::string match_line(const OpenMatch& match);

std::string invitation_title(const Invitation& invitation, const OnlineReader& reader);
// What comes of accepting it, or what has to be done first. `ready`: the game can be started.
std::string invitation_help(const Invitation& invitation, const OnlineReader& reader, bool ready);

}  // namespace launcher
