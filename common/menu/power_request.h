// What the launcher is asked to do to the computer once the game has ended.
#pragma once

namespace ostrel {

// Whether there is a launcher to ask: it names the file for the request in OSTREL_POWER_FILE.
bool PowerRequestsTaken();
bool WritePowerRequest(bool restart);

}  // namespace ostrel
