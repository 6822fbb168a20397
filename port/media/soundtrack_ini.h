// The settings file in a soundtrack's folder: what plays for a song, and how.
#pragma once

#include <map>
#include <string>
#include <string_view>

namespace port {

// By lower-case names. What stands before the first section is in the one without a name.
using SoundtrackSection = std::map<std::string, std::string>;
using SoundtrackIni = std::map<std::string, SoundtrackSection>;

SoundtrackIni ParseSoundtrackIni(std::string_view text);

// In seconds, from "90", "1:30.5" or "1:00:00".
double ParseLoopTime(std::string_view text);

}  // namespace port
