#include "port/media/soundtrack_ini.h"

#include <cstdlib>

#include "common/text.h"

namespace port {

SoundtrackIni ParseSoundtrackIni(std::string_view text) {
    SoundtrackIni ini;
    std::string section;
    for (std::string_view line : ostrel::Lines(text)) {
        line = ostrel::Trim(line);
        if (line.empty() || line[0] == '#' || line[0] == ';') continue;
        if (line[0] == '[') {
            const size_t end = line.find(']');
            if (end == std::string_view::npos) continue;
            section = ostrel::LowerCase(ostrel::Trim(line.substr(1, end - 1)));
            continue;
        }
        const size_t equals = line.find('=');
        if (equals == std::string_view::npos) continue;
        const std::string key = ostrel::LowerCase(ostrel::Trim(line.substr(0, equals)));
        std::string_view value = line.substr(equals + 1);
        // A file's name may hold the marks that begin a comment.
        if (key != "file" && key != "disc") value = value.substr(0, value.find_first_of("#;"));
        ini[section][key] = ostrel::Trim(value);
    }
    return ini;
}

double ParseLoopTime(std::string_view text) {
    double seconds = 0;
    for (const std::string_view part : ostrel::Split(text, ':')) {
        seconds = seconds * 60 + std::strtod(std::string(part).c_str(), nullptr);
    }
    return seconds;
}

}  // namespace port
