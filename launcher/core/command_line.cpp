#include "launcher/core/command_line.h"

#include <cstdio>

namespace launcher {
namespace {

void TakeSize(CommandLine& line, const std::string& text) {
    constexpr int kLeastWidth = 320, kLeastHeight = 240;
    line.has_size = true;
    int width = 0, height = 0;
    const bool read = std::sscanf(text.c_str(), "%dx%d", &width, &height) == 2;
    if (!read || width < kLeastWidth || height < kLeastHeight) return;
    line.width = width;
    line.height = height;
}

}  // namespace

CommandLine read_command_line(const std::vector<std::string>& arguments) {
    CommandLine line;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string& option = arguments[i];
        const bool last = i + 1 == arguments.size();
        if (option == "--") {
            line.game_arguments.assign(arguments.begin() + i + 1, arguments.end());
            break;
        }
        if (option == "--play") {
            line.play = true;
            if (!last && !arguments[i + 1].starts_with('-')) line.game = arguments[++i];
        } else if (last) {
            break;
        } else if (option == "--screenshot") {
            line.screenshot = arguments[++i];
        } else if (option == "--press") {
            line.keys = arguments[++i];
        } else if (option == "--page") {
            line.page = arguments[++i];
        } else if (option == "--size") {
            TakeSize(line, arguments[++i]);
        }
    }
    return line;
}

}  // namespace launcher
