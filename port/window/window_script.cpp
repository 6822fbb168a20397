#include "port/window/window_script.h"

#include <SDL3/SDL.h>
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <sstream>
#include <string_view>

#include "common/png.h"
#include "port/core/port.h"
#include "port/window/window_loop.h"
#include "runtime/game_registry.h"

namespace port {
namespace {

struct KeyName {
    std::string_view name;
    SDL_Scancode key;
};

constexpr KeyName kKeys[] = {
    {"P", SDL_SCANCODE_P},
    {"O", SDL_SCANCODE_O},
    {"ESC", SDL_SCANCODE_ESCAPE},
    {"MINUS", SDL_SCANCODE_MINUS},
    {"EQUALS", SDL_SCANCODE_EQUALS},
    {"UP", SDL_SCANCODE_UP},
    {"DOWN", SDL_SCANCODE_DOWN},
    {"LEFT", SDL_SCANCODE_LEFT},
    {"RIGHT", SDL_SCANCODE_RIGHT},
    {"RETURN", SDL_SCANCODE_RETURN},
    {"BACKSPACE", SDL_SCANCODE_BACKSPACE},
    {"Q", SDL_SCANCODE_Q},
    {"E", SDL_SCANCODE_E},
    {"F1", SDL_SCANCODE_F1},
    {"F2", SDL_SCANCODE_F2},
    {"F3", SDL_SCANCODE_F3},
    {"F4", SDL_SCANCODE_F4},
    {"F5", SDL_SCANCODE_F5},
    {"F6", SDL_SCANCODE_F6},
    {"F7", SDL_SCANCODE_F7},
    {"F8", SDL_SCANCODE_F8},
    {"F9", SDL_SCANCODE_F9},
    {"F10", SDL_SCANCODE_F10},
    {"F11", SDL_SCANCODE_F11},
    {"F12", SDL_SCANCODE_F12},
};

void PushKey(SDL_Scancode key) {
    SDL_Event event = {};
    event.type = SDL_EVENT_KEY_DOWN;
    event.key.scancode = key;
    event.key.down = true;
    SDL_PushEvent(&event);
}

void PushMouse(std::string_view place, int button) {
    float x = 0, y = 0;
    std::sscanf(std::string(place).c_str(), "%fx%f", &x, &y);
    SDL_Event event = {};
    event.type = SDL_EVENT_MOUSE_MOTION;
    event.motion.x = x;
    event.motion.y = y;
    SDL_PushEvent(&event);
    if (button == 0) return;
    event = {};
    event.type = SDL_EVENT_MOUSE_BUTTON_DOWN;
    event.button.button = static_cast<Uint8>(button);
    event.button.down = true;
    event.button.x = x;
    event.button.y = y;
    SDL_PushEvent(&event);
}

}  // namespace

WindowScript::WindowScript() {
    const char* text = std::getenv("TREVASK_WINDOW_KEYS");
    if (text == nullptr) return;
    std::stringstream items(text);
    for (std::string item; std::getline(items, item, ',');) {
        const size_t colon = item.find(':');
        if (colon == std::string::npos) continue;
        entries.push_back({std::strtoull(item.c_str(), nullptr, 10), item.substr(colon + 1)});
    }
}

void WindowScript::Run(WindowLoop& loop) {
    ++pass;
    for (const Entry& entry : entries) {
        if (entry.pass == pass) Act(loop, entry.action);
    }
}

void WindowScript::Act(WindowLoop& loop, const std::string& action) {
    const auto argument = [&action](std::string_view name) -> const char* {
        return action.starts_with(name) ? action.c_str() + name.size() : nullptr;
    };
    // "RIGHT" alone is a key.
    const auto place = [&argument](std::string_view name) -> const char* {
        const char* text = argument(name);
        return text != nullptr && std::isdigit(static_cast<unsigned char>(*text)) ? text : nullptr;
    };
    if (action == "QUIT") {
        loop.running = false;
    } else if (const char* to = place("MOUSE")) {
        PushMouse(to, 0);
    } else if (const char* to = place("CLICK")) {
        PushMouse(to, SDL_BUTTON_LEFT);
    } else if (const char* to = place("RIGHT")) {
        PushMouse(to, SDL_BUTTON_RIGHT);
    } else if (const char* setting = argument("FEATURE=")) {
        const std::string_view text = setting;
        const size_t equals = text.find('=');
        if (equals == std::string_view::npos) return;
        trevask::SetFeatureValue(text.substr(0, equals), std::atoi(setting + equals + 1));
    } else if (const char* path = argument("SHOT")) {
        if (loop.port.menu.menu.open && !loop.picture.empty()) {
            WritePngFile(path, loop.picture, loop.pictureWidth, loop.pictureHeight);
        } else {
            loop.port.SaveShot(path);
        }
    } else {
        for (const KeyName& key : kKeys) {
            if (key.name == action) PushKey(key.key);
        }
    }
}

}  // namespace port
