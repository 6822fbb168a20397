// What the player chose for online play, and what the game is told of it when it is started for a
// match.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/settings_file.h"
#include "launcher/core/description.h"
#include "launcher/online/lobby_client.h"

namespace launcher {

// In bytes.
inline constexpr size_t kLongestOnlineName = 63, kLongestOnlineAddress = 255;

// Empty: the player has none, and isn't listed anywhere.
std::string online_name(const ostrel::Ini& ini);
// A code or an address, as it was typed last.
std::string online_address(const ostrel::Ini& ini);
// How often lists are asked for, in seconds. 0: when the player wants it.
int online_refresh(const ostrel::Ini& ini);
bool invitable(const ostrel::Ini& ini);
// Ids, the oldest first.
std::vector<std::string> blocked_players(const ostrel::Ini& ini);
int delay_chosen(const ostrel::Ini& ini, const Online& online);

// An empty version counts as this one.
bool version_matches(std::string_view version);

std::vector<std::string> host_arguments(const ostrel::Ini& ini, const Online& online);
std::vector<std::string> join_arguments(const ostrel::Ini& ini, const Online& online,
                                        const std::string& code, bool watch = false);
// Hosts a match for one player of the waiting room, in which this one has `own_id`.
std::vector<std::string> invite_arguments(const ostrel::Ini& ini, const Online& online,
                                          const RoomPlayer& player, const std::string& own_id);

}  // namespace launcher
