#include "port/window/screen/gl_functions.h"

#include <SDL3/SDL_video.h>
#include <type_traits>

namespace port {

bool GlFunctions::Load() {
    bool complete = true;
    const auto find = [&complete](const char* name, auto& function) {
        function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(
            SDL_GL_GetProcAddress(name));
        complete &= function != nullptr;
    };
    find("glGenTextures", genTextures);
    find("glDeleteTextures", deleteTextures);
    find("glBindTexture", bindTexture);
    find("glTexImage2D", texImage2D);
    find("glTexSubImage2D", texSubImage2D);
    find("glTexParameteri", texParameteri);
    find("glPixelStorei", pixelStorei);
    find("glClearColor", clearColor);
    find("glClear", clear);
    find("glEnable", enable);
    find("glDisable", disable);
    find("glBlendFunc", blendFunc);
    find("glViewport", viewport);
    find("glReadPixels", readPixels);
    find("glDrawArrays", drawArrays);
    find("glActiveTexture", activeTexture);
    find("glBindFramebuffer", bindFramebuffer);
    find("glCreateShader", createShader);
    find("glShaderSource", shaderSource);
    find("glCompileShader", compileShader);
    find("glDeleteShader", deleteShader);
    find("glCreateProgram", createProgram);
    find("glAttachShader", attachShader);
    find("glLinkProgram", linkProgram);
    find("glDeleteProgram", deleteProgram);
    find("glUseProgram", useProgram);
    find("glGetUniformLocation", getUniformLocation);
    find("glUniform1i", uniform1i);
    find("glUniform4f", uniform4f);
    find("glGenVertexArrays", genVertexArrays);
    find("glDeleteVertexArrays", deleteVertexArrays);
    find("glBindVertexArray", bindVertexArray);
    return complete;
}

}  // namespace port
