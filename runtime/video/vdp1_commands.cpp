#include "runtime/video/vdp1_commands.h"

#include "runtime/video/renderer.h"

namespace trevask::video {

void Renderer::WriteVdp1Reg(uint32_t, uint16_t) {}
void Renderer::EraseFramebuffer(uint64_t) {}
void Renderer::SwapFramebuffer() { vdp1.shownFramebuffer ^= 1; }
void Renderer::BeginDrawing() {}
void Renderer::DrawCommand(uint32_t) {}
void Renderer::EndDrawing() {}

}  // namespace trevask::video
