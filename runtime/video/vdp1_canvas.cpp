#include "runtime/video/vdp1_canvas.h"

#include <algorithm>

namespace trevask::video {

Canvas::Canvas(const DrawTarget& target, const Command& command)
    : frameBuffer(target.frameBuffer),
      pixelBytes(target.regs.eightBit ? 1 : 2),
      lineBytes(target.regs.fbWidth * pixelBytes),
      first{0, 0},
      last{target.clip.sysClipX, target.clip.sysClipY},
      holeFirst{target.clip.userX0, target.clip.userY0},
      holeLast{target.clip.userX1, target.clip.userY1},
      hole(false),
      goesOnOutside((command.mode & Command::kOutsideUserClip) != 0),
      mesh((command.mode & Command::kMesh) != 0),
      halfLines(target.regs.die),
      oneField(target.regs.die && target.doubleDensity),
      fieldLine(target.regs.dil) {
    if ((command.mode & Command::kUseUserClip) && !goesOnOutside) {
        first = holeFirst;
        last = {std::min(last.x, holeLast.x), std::min(last.y, holeLast.y)};
    }
    hole = (command.mode & Command::kUseUserClip) && goesOnOutside;
}

}  // namespace trevask::video
