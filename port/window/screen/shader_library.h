// librashader's C interface, as far as it is used here. The library is looked for when the program
// runs, so these declarations are our own; they were never tried with the library itself.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

namespace port {

// Handles of the library; null = none, and for an error that all went well.
using ShaderError = void*;
using ShaderPresetHandle = void*;
using ShaderChain = void*;

struct ShaderImage {
    uint32_t texture, format, width, height;
};

struct ShaderViewport {
    float x, y;
    uint32_t width, height;
};

struct ShaderChainOptions {
    size_t version;
    uint16_t glslVersion;
    bool directStateAccess, withoutMipmaps, withoutCache;
};

struct ShaderFrameOptions {
    size_t version;
    bool clearHistory;
    int32_t direction;
    uint32_t rotation;
    uint32_t subFrames, subFrame;
    float aspect;  // 0 = as the library finds it.
    float framesPerSecond;
    uint32_t frameTime;  // Milliseconds.
    uint32_t unused;
    float brightness;
    uint32_t rest[10];
};
static_assert(sizeof(ShaderFrameOptions) == 88 && offsetof(ShaderFrameOptions, brightness) == 44);

struct ShaderLibrary {
    size_t (*abiVersion)();
    ShaderError (*createPreset)(const char* path, ShaderPresetHandle* preset);
    ShaderError (*freePreset)(ShaderPresetHandle* preset);
    // Takes the preset over.
    ShaderError (*createChain)(ShaderPresetHandle* preset, const void* (*findGl)(const char* name),
                               const ShaderChainOptions* options, ShaderChain* chain);
    ShaderError (*runChain)(ShaderChain* chain, size_t frame, ShaderImage source,
                            ShaderImage target, const ShaderViewport* viewport,
                            const float* transform, const ShaderFrameOptions* options);
    ShaderError (*freeChain)(ShaderChain* chain);
    int32_t (*writeError)(ShaderError error, char** text);  // 0 = written.
    int32_t (*freeErrorText)(char** text);
    int32_t (*freeError)(ShaderError* error);
    ShaderError (*setParameter)(ShaderChain* chain, const char* name, float value);  // May be null.
};

// Loaded when it is first asked for. Null where there is none that can be used, with the reason.
const ShaderLibrary* LoadShaderLibrary(std::string& reason);

// What went wrong, which is freed.
std::string TakeShaderError(const ShaderLibrary& library, ShaderError error);

}  // namespace port
