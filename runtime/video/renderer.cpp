#include "runtime/video/renderer.h"

#include "runtime/archive.h"

namespace trevask::video {

void Renderer::SetMode(Mode, PictureSink) {}
void Renderer::Reset(bool) {}
void Renderer::Serialize(Archive&) {}
void Renderer::Report() const {}
void Renderer::WriteVdp2Reg(uint32_t, uint16_t) {}
void Renderer::SetField(bool) {}
void Renderer::SetResolution(uint32_t, uint32_t, bool) {}
void Renderer::LatchDisplayMode() {}
void Renderer::BeginFrame() {}
void Renderer::RenderLine(uint32_t) {}
void Renderer::EndFrame() {}

}  // namespace trevask::video
