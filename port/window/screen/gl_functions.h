// OpenGL 3.3, looked up in the context that is current.
#pragma once

#include <SDL3/SDL_opengl.h>

namespace port {

struct GlFunctions {
    // False when the context lacks one.
    bool Load();

    decltype(&::glGenTextures) genTextures;
    decltype(&::glDeleteTextures) deleteTextures;
    decltype(&::glBindTexture) bindTexture;
    decltype(&::glTexImage2D) texImage2D;
    decltype(&::glTexSubImage2D) texSubImage2D;
    decltype(&::glTexParameteri) texParameteri;
    decltype(&::glPixelStorei) pixelStorei;
    decltype(&::glClearColor) clearColor;
    decltype(&::glClear) clear;
    decltype(&::glEnable) enable;
    decltype(&::glDisable) disable;
    decltype(&::glBlendFunc) blendFunc;
    decltype(&::glViewport) viewport;
    decltype(&::glReadPixels) readPixels;
    decltype(&::glDrawArrays) drawArrays;
    PFNGLACTIVETEXTUREPROC activeTexture;
    PFNGLBINDFRAMEBUFFERPROC bindFramebuffer;
    PFNGLCREATESHADERPROC createShader;
    PFNGLSHADERSOURCEPROC shaderSource;
    PFNGLCOMPILESHADERPROC compileShader;
    PFNGLDELETESHADERPROC deleteShader;
    PFNGLCREATEPROGRAMPROC createProgram;
    PFNGLATTACHSHADERPROC attachShader;
    PFNGLLINKPROGRAMPROC linkProgram;
    PFNGLDELETEPROGRAMPROC deleteProgram;
    PFNGLUSEPROGRAMPROC useProgram;
    PFNGLGETUNIFORMLOCATIONPROC getUniformLocation;
    PFNGLUNIFORM1IPROC uniform1i;
    PFNGLUNIFORM4FPROC uniform4f;
    PFNGLGENVERTEXARRAYSPROC genVertexArrays;
    PFNGLDELETEVERTEXARRAYSPROC deleteVertexArrays;
    PFNGLBINDVERTEXARRAYPROC bindVertexArray;
};

}  // namespace port
