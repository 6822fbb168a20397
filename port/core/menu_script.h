// The menu's keys and the export of pictures as the command line asks for them, each at a frame.
#pragma once

namespace port {

class Port;

void RunMenuScript(Port& port);
void RunPictureExport(Port& port);

}  // namespace port
