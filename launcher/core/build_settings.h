// Addresses and names that a release is built with. An empty address leaves out what would need it.
#pragma once

namespace launcher {

// Of the launcher, in the form that systems ask for: a domain's parts, the last one first.
inline constexpr char kIdentifier[] = "local.korvane";
// The form for a new issue, up to and with "title=".
inline constexpr char kIssueForm[] = "";
// An invitation to where the players meet.
inline constexpr char kCommunityLink[] = "";
// Where releases are found: the service's address, up to what comes before the repository's name,
// and that name ("owner/name").
inline constexpr char kReleaseService[] = "";
inline constexpr char kReleaseRepository[] = "";
// The developer's messages to the players.
inline constexpr char kNewsFeed[] = "";

}  // namespace launcher
