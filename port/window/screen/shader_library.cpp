#include "port/window/screen/shader_library.h"

#include <SDL3/SDL_error.h>
#include <SDL3/SDL_filesystem.h>
#include <SDL3/SDL_loadso.h>
#include <vector>

namespace port {
namespace {

constexpr char kName[] = "librashader.dylib";

template <typename Function>
bool Bind(SDL_SharedObject* object, const char* name, Function& function) {
    function = reinterpret_cast<Function>(SDL_LoadFunction(object, name));
    return function != nullptr;
}

bool BindAll(SDL_SharedObject* object, ShaderLibrary& library) {
    constexpr size_t kAbiVersion = 2;
    Bind(object, "libra_gl_filter_chain_set_param", library.setParameter);
    return Bind(object, "libra_instance_abi_version", library.abiVersion) &&
           Bind(object, "libra_preset_create", library.createPreset) &&
           Bind(object, "libra_preset_free", library.freePreset) &&
           Bind(object, "libra_gl_filter_chain_create", library.createChain) &&
           Bind(object, "libra_gl_filter_chain_frame", library.runChain) &&
           Bind(object, "libra_gl_filter_chain_free", library.freeChain) &&
           Bind(object, "libra_error_write", library.writeError) &&
           Bind(object, "libra_error_free_string", library.freeErrorText) &&
           Bind(object, "libra_error_free", library.freeError) &&
           library.abiVersion() == kAbiVersion;
}

struct Loaded {
    Loaded() {
        std::vector<std::string> places;
        if (const char* folder = SDL_GetBasePath()) {
            places.push_back(std::string(folder) + kName);
            places.push_back(std::string(folder) + "../Frameworks/" + kName);
        }
        places.push_back(kName);  // Where the system looks.
        std::string firstError;
        for (const std::string& place : places) {
            SDL_SharedObject* const object = SDL_LoadObject(place.c_str());
            if (object == nullptr) {
                if (firstError.empty()) firstError = SDL_GetError();
                continue;
            }
            usable = BindAll(object, library);
            if (usable) return;
            SDL_UnloadObject(object);
            reason =
                std::string(kName) + " is not the version the game was made for (or has no OpenGL)";
            return;
        }
        reason = std::string("no ") + kName + " beside the game (" + firstError + ")";
    }

    ShaderLibrary library = {};
    bool usable = false;
    std::string reason;
};

}  // namespace

const ShaderLibrary* LoadShaderLibrary(std::string& reason) {
    static const Loaded loaded;
    reason = loaded.reason;
    return loaded.usable ? &loaded.library : nullptr;
}

std::string TakeShaderError(const ShaderLibrary& library, ShaderError error) {
    if (error == nullptr) return {};
    char* text = nullptr;
    std::string message = "librashader failed";
    if (library.writeError(error, &text) == 0 && text != nullptr) {
        message = text;
        library.freeErrorText(&text);
    }
    library.freeError(&error);
    return message;
}

}  // namespace port
