// Stands in for the shader library: its presets are texts that name what happens to the colours.
// Built with STAND_IN_ABI, and without one function where STAND_IN_LACKS_ONE is set.
#include <SDL3/SDL_opengl.h>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <string>
#include <vector>

#include "port/window/screen/shader_library.h"

using namespace port;

namespace {

struct Preset {
    std::string colours;           // "negative", "swapped" or "shape".
    size_t failsFrom = 1'000'000;  // The frame from which on it fails, for three frames.
};

struct Chain {
    Preset preset;
    const void* (*findGl)(const char* name);
    float width = 0, height = 0;  // As it was told.
};

template <typename Function>
Function Find(const Chain& chain, const char* name) {
    return reinterpret_cast<Function>(const_cast<void*>(chain.findGl(name)));
}

ShaderError Error(const char* text) { return strdup(text); }

uint32_t Change(const Chain& chain, uint32_t pixel) {
    const std::string& colours = chain.preset.colours;
    if (colours == "shape") {
        return 0xFF000000 | static_cast<uint32_t>(30 * chain.width / chain.height + 0.5f);
    }
    if (colours == "negative") return pixel ^ 0xFFFFFF;
    return (pixel & 0xFF00FF00) | (pixel & 0xFF) << 16 | (pixel >> 16 & 0xFF);
}

}  // namespace

extern "C" {

size_t libra_instance_abi_version() { return STAND_IN_ABI; }

ShaderError libra_preset_create(const char* path, ShaderPresetHandle* preset) {
    Preset read;
    std::ifstream file(path);
    if (!(file >> read.colours) || read.colours == "broken") return Error("not a preset");
    file >> read.failsFrom;
    *preset = new Preset(read);
    return nullptr;
}

ShaderError libra_preset_free(ShaderPresetHandle* preset) {
    delete static_cast<Preset*>(*preset);
    *preset = nullptr;
    return nullptr;
}

ShaderError libra_gl_filter_chain_create(ShaderPresetHandle* preset,
                                         const void* (*findGl)(const char* name),
                                         const ShaderChainOptions* options, ShaderChain* chain) {
    if (options->glslVersion != 410) return Error("not the options that were agreed on");
    const Preset made = *static_cast<Preset*>(*preset);
    libra_preset_free(preset);
    if (made.colours == "impossible") return Error("it can't be compiled");
    *chain = new Chain{made, findGl};
    return nullptr;
}

ShaderError libra_gl_filter_chain_frame(ShaderChain* chain, size_t frame, ShaderImage source,
                                        ShaderImage target, const ShaderViewport* viewport,
                                        const float*, const ShaderFrameOptions* options) {
    const Chain& running = *static_cast<Chain*>(*chain);
    const size_t failsFrom = running.preset.failsFrom;
    if (frame >= failsFrom && frame < failsFrom + 3) return Error("the frame failed");
    if (viewport->width != target.width || options->brightness != 200) return Error("bad values");
    const auto bind = Find<decltype(&glBindTexture)>(running, "glBindTexture");
    const auto read = Find<decltype(&glGetTexImage)>(running, "glGetTexImage");
    const auto write = Find<decltype(&glTexSubImage2D)>(running, "glTexSubImage2D");
    std::vector<uint32_t> in(size_t{source.width} * source.height);
    std::vector<uint32_t> out(size_t{target.width} * target.height);
    bind(GL_TEXTURE_2D, source.texture);
    read(GL_TEXTURE_2D, 0, GL_RGBA, GL_UNSIGNED_BYTE, in.data());
    for (uint32_t y = 0; y < target.height; ++y) {
        const uint32_t* row = &in[size_t{y * source.height / target.height} * source.width];
        for (uint32_t x = 0; x < target.width; ++x) {
            out[size_t{y} * target.width + x] =
                Change(running, row[x * source.width / target.width]);
        }
    }
    bind(GL_TEXTURE_2D, target.texture);
    write(GL_TEXTURE_2D, 0, 0, 0, static_cast<int>(target.width), static_cast<int>(target.height),
          GL_RGBA, GL_UNSIGNED_BYTE, out.data());
    return nullptr;
}

ShaderError libra_gl_filter_chain_set_param(ShaderChain* chain, const char* name, float value) {
    Chain& told = *static_cast<Chain*>(*chain);
    (std::string(name) == "ASPECTx" ? told.width : told.height) = value;
    return nullptr;
}

ShaderError libra_gl_filter_chain_free(ShaderChain* chain) {
    delete static_cast<Chain*>(*chain);
    *chain = nullptr;
    return nullptr;
}

#ifndef STAND_IN_LACKS_ONE
int32_t libra_error_write(ShaderError error, char** text) {
    *text = strdup(static_cast<char*>(error));
    return 0;
}
#endif

int32_t libra_error_free_string(char** text) {
    free(*text);
    return 0;
}

int32_t libra_error_free(ShaderError* error) {
    free(*error);
    return 0;
}

}  // extern "C"
