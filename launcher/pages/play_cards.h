// How a game is started: the Play button with what there is to say of the last run, and the
// switches for its picture and sound.
#pragma once

#include <cstddef>
#include <string>

class App;

namespace launcher {

struct Slot;

// Whether the game can be started.
bool play_button(App& app, size_t slot, float width);
// Why the last run ended, if it ended badly.
void stopped_note(const App& app, const Slot& slot, float width);
// Where several games are started from: what kept one from starting, or ended it badly.
void play_result(const App& app, const Slot& slot, float width);

// With several games, the switches that they share have a card of their own.
enum class Switches { All, OfOneGame };
void display_cards(App& app, size_t slot, Switches switches, float width);
void shared_display_card(App& app, float width);
// Other ways to play, where there are any. What came of adding the game to Steam is in `message`.
void play_cards(const App& app, size_t slot, float width, bool startable, std::string& message);

}  // namespace launcher
