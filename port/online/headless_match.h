#pragma once

namespace port {

class Port;
struct NetSettings;

// Plays a match without a window, as fast as both sides can, with the pads of the input movie.
// Gives the program's exit status.
int PlayHeadlessMatch(Port& port, const NetSettings& settings);

}  // namespace port
