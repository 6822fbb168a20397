#pragma once

namespace port {

class Online;
class Port;

// Plays the game in a window until the player leaves, a match first if there is one. Gives the
// program's exit status.
int RunWindowed(Port& port, Online* online);

}  // namespace port
