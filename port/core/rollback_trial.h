#pragma once

namespace port {

class Port;

// Runs the game as an online match would: every so many frames it is put back and run on, which
// must leave no trace. `--rollback-test EVERY:BACK[:1]`; with 1, the frames to be thrown away get
// made-up controls. False when that is more than it can go back, or a frame wasn't kept whole.
bool RunRollbackTest(Port& port);

}  // namespace port
