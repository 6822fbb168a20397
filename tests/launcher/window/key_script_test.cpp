#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "tests/support/launcher_screen.h"

namespace launcher {
namespace {

using support::PlayKeys, support::Screen;
using Lines = std::vector<std::string>;

std::string NameOf(const SDL_Event& event) {
    switch (event.type) {
        case SDL_EVENT_KEY_DOWN: return std::string("+") + SDL_GetKeyName(event.key.key);
        case SDL_EVENT_KEY_UP: return std::string("-") + SDL_GetKeyName(event.key.key);
        case SDL_EVENT_TEXT_INPUT: return event.text.text;
        case SDL_EVENT_GAMEPAD_BUTTON_DOWN: return "+button";
        case SDL_EVENT_GAMEPAD_BUTTON_UP: return "-button";
        case SDL_EVENT_MOUSE_MOTION:
            return "to " + std::to_string(static_cast<int>(event.motion.x)) + "," +
                   std::to_string(static_cast<int>(event.motion.y));
        case SDL_EVENT_MOUSE_BUTTON_DOWN: return "+mouse";
        case SDL_EVENT_MOUSE_BUTTON_UP: return "-mouse";
        default: return "";
    }
}

// What the pages see, each with the frame that brought it about.
Lines Events(const std::string& script) {
    Lines events;
    PlayKeys(script, [&events](Screen& screen) {
        screen.onEvent = [&](const SDL_Event& event) {
            const std::string name = NameOf(event);
            if (!name.empty()) {
                events.push_back(std::to_string(screen.frameNumber) + " " + name);
            }
            return false;
        };
    });
    return events;
}

TEST(KeyScript, TakesEightFramesAStep) {
    EXPECT_EQ(Events("d\"Ab\"e"),
              (Lines{"10 +Down", "14 -Down", "26 A", "34 b", "50 +Return", "54 -Return"}));
    EXPECT_EQ(Events("@100,50;( )"), (Lines{"10 to 100,50", "18 +mouse", "34 -mouse"}));
    EXPECT_EQ(Events("A?x"), (Lines{"10 +button", "14 -button", "26 +Escape", "30 -Escape"}));
}

TEST(KeyScript, WhatFallsIntoABusyTimeIsLeftOut) {
    Lines events;
    PlayKeys("d\"A\"ue", [&events](Screen& screen) {
        screen.ready = screen.frameNumber < 12 || screen.frameNumber > 30;
        screen.onEvent = [&](const SDL_Event& event) {
            events.push_back(NameOf(event));
            return false;
        };
    });
    std::erase(events, "");
    EXPECT_EQ(events, (Lines{"+Down", "-Down", "+Up", "-Up", "+Return", "-Return"}));
}

TEST(KeyScript, DigitsChooseAPage) {
    Lines pages;
    PlayKeys("19", [&pages](Screen& screen) {
        const std::string page = std::to_string(screen.page_index);
        if (pages.empty() || pages.back() != page) pages.push_back(page);
    });
    EXPECT_EQ(pages, (Lines{"0", "1", "2"}));
}

TEST(Pictures, OneIsTakenOfEveryPageOnceItIsQuiet) {
    const support::TemporaryFolder folder;
    CommandLine line;
    line.screenshot = folder / "shot";
    std::vector<int> frames(3);
    support::Show(line, [&](Screen& screen) {
        ++frames[static_cast<size_t>(screen.page_index)];
        screen.working = screen.page_index == 1 && frames[1] < 100;
    });
    EXPECT_EQ(frames, (std::vector<int>{45, 100, 45}));
    for (const char* const name : {"shot0.png", "shot1.png", "shot2.png"}) {
        EXPECT_TRUE(std::filesystem::exists(folder / name)) << name;
    }
}

}  // namespace
}  // namespace launcher
