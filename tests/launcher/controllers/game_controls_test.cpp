// Keys and buttons that all games of a collection have, and those that one has for itself. "Paper
// Kites" names three inputs, two of which every game has.
#include "launcher/controllers/game_controls.h"

#include "tests/support/collection_app.h"

namespace {

using launcher::GameControls;
using ostrel::Bindings;

constexpr size_t kUp = 0;  // The first of the inputs in both tables.

class GameControlsTest : public support::CollectionApp {
  protected:
    GameControlsTest() {
        for (const char* const game : {"harbor", "harbor2"}) {
            Write(home / game / "settings.ini", "[keyboard1]\nup=W\na=J\n");
        }
    }
    // A game's keys for up, down, A and the wait for a gust.
    std::string Keys(const std::string& game) const {
        std::string keys;
        for (const char* const input : {"up", "down", "a", "gust"}) {
            keys += Setting(game, "keyboard1", input) + ' ';
        }
        return keys;
    }
    static auto Up(SDL_Scancode key) {
        return [key](Bindings& bindings) { bindings.keys[0][kUp] = key; };
    }
};

TEST_F(GameControlsTest, AGamesOwnLayoutBeginsAsEveryGamesAndEndsWithIt) {
    With([&](App& app) {
        GameControls controls(app);
        EXPECT_EQ("W Down J  ", Keys("kites")) << "a new game has what the others have";
        controls.set_own_layout(kKites, true);
        EXPECT_EQ("W none J G ", Keys("kites"));
        EXPECT_EQ("none", Setting("kites", "gamepad2", "up"));
        EXPECT_EQ("back", Setting("kites", "gamepad1", "gust"));

        controls.change(kKites, Up(SDL_SCANCODE_P));
        controls.change(GameControls::kEveryGame, Up(SDL_SCANCODE_O));
        EXPECT_EQ("P none J G ", Keys("kites"));
        EXPECT_EQ("O Down J  ", Keys("harbor2"));

        controls.set_own_layout(kKites, false);
        EXPECT_EQ("O Down J G ", Keys("kites"));
        controls.set_own_layout(kKites, true);
        EXPECT_EQ("O none J G ", Keys("kites")) << "not as it was before";
    });
    EXPECT_TRUE(Read(home / "launcher.ini").ends_with("\n[controls]\nkites=own\n"));
}

TEST_F(GameControlsTest, EveryGamesLayoutIsNeverThatOfOneGame) {
    With([&](App& app) {
        GameControls(app).set_own_layout(kHarbor, true);
        GameControls controls(app);
        controls.change(kHarbor, Up(SDL_SCANCODE_P));
        EXPECT_EQ(SDL_SCANCODE_W, controls.bindings(GameControls::kEveryGame).keys[0][kUp]);
        // It is still there when no game has it, and the launcher starts anew.
        for (size_t game = 0; game < app.slots.size(); ++game) controls.set_own_layout(game, true);
        controls.change(GameControls::kEveryGame, Up(SDL_SCANCODE_O));
        GameControls(app).set_own_layout(kTurbo, false);
        EXPECT_EQ("O Down J  ", Keys("harbor-turbo"));
    });
}

TEST_F(GameControlsTest, WhatAGameChangesReachesThoseThatShareItsLayout) {
    With([&](App& app) {
        GameControls controls(app);
        controls.set_own_layout(kKites, true);
        app.slots[kHarbor2]->settings.set("keyboard1", "a", "M");
        controls.game_ended(*app.slots[kHarbor2]);
        EXPECT_EQ("W Down M  ", Keys("harbor"));
        EXPECT_EQ("W none J G ", Keys("kites"));

        app.slots[kKites]->settings.set("keyboard1", "a", "N");
        controls.game_ended(*app.slots[kKites]);
        EXPECT_EQ("W Down M  ", Keys("harbor"));
        EXPECT_EQ(SDL_SCANCODE_N, controls.bindings(kKites).keys[0][1]);
    });
}

TEST_F(GameControlsTest, AGameWhoseSettingsCantBeWrittenKeepsEveryGamesLayout) {
    With([&](App& app) {
        GameControls controls(app);
        app.settings_writer.finish();
        std::filesystem::remove(home / "kites/settings.ini");
        std::filesystem::create_directory(home / "kites/settings.ini");
        controls.set_own_layout(kKites, true);
        EXPECT_FALSE(controls.own_layout(kKites));
        EXPECT_EQ("W", app.slots[kKites]->settings.get("keyboard1", "up"));
        EXPECT_EQ("Down", app.slots[kKites]->settings.get("keyboard1", "down"));
    });
}

TEST_F(GameControlsTest, TheControllersPageGivesAGameItsOwnKeys) {
    // The game is the last in the list. Below its switch are two buttons, then its
    // first input.
    PlayOn(launcher::PageKind::Controllers, "dedddddededdlel");
    EXPECT_EQ("Left none J G ", Keys("kites"));
    EXPECT_EQ("W  J  ", Keys("harbor"));
}

}  // namespace
