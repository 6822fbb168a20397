// The countries that players may show beside their names.
#pragma once

#include <SDL3/SDL_render.h>
#include <span>
#include <string>
#include <string_view>

namespace launcher::flags {

struct Country {
    char code[3];  // ISO 3166-1, two letters.
    const char* name;
};

// By their codes.
std::span<const Country> countries();

// In either case; -1 for one that isn't there.
int find(std::string_view code);
// The code in upper case; empty for one that isn't there.
std::string known(std::string_view code);

// Unpacks the flags on a thread: the first one to be drawn would hold the launcher up for several
// frames.
void prepare();
// Draws the flag as a widget. False, with nothing drawn, for a country that isn't there.
bool draw(SDL_Renderer* renderer, std::string_view code, float height);

}  // namespace launcher::flags
