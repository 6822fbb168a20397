// The window and what is seen in it: the GPU's own output, or a picture made in software.
#pragma once

#include <cstdint>

#include "runtime/video/gpu/picture_fit.h"

struct SDL_GPUDevice;
struct SDL_Renderer;
struct SDL_Texture;
struct SDL_Window;

namespace trevask::video {
class Gpu;
}

namespace port {

class Window {
  public:
    // Without a GPU every picture has to be handed over.
    Window(trevask::video::Gpu* drawing, SDL_GPUDevice* drawingDevice)
        : gpu(drawing), device(drawingDevice) {}
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    bool Open(const char* title, int width, int height, bool fullscreen);
    SDL_Window* Handle() const { return window; }

    bool FillsScreen() const;
    void SetFullscreen(bool on);
    // To be called once a pass: the player may change how the screen is filled at any time.
    void FollowSettings();
    // While the window is a plain one: as wide as a picture of this shape wants it.
    void SetAspect(float aspect);

    // A picture with red in its pixels' low bytes, shown until ClearPicture or the next one.
    void SetPicture(const uint32_t* pixels, uint32_t width, uint32_t height);
    // Back to what the GPU draws.
    void ClearPicture();
    void Show();

    // Where a picture stands, in the window's pixels.
    trevask::video::PictureRect Area(uint32_t pictureWidth, uint32_t pictureHeight) const;
    // The same for a place in the window that an event named, in that picture's pixels.
    void ToPicture(float& x, float& y, uint32_t pictureWidth, uint32_t pictureHeight) const;

  private:
    struct Placement {
        int x = 0, y = 0, width = 0, height = 0;
        bool maximized = false;
    };

    bool StartPresenting();
    void CoverDisplay();
    void Uncover();

    trevask::video::Gpu* gpu;
    SDL_GPUDevice* device;
    SDL_Window* window = nullptr;
    SDL_Renderer* renderer = nullptr;  // Without a GPU.
    SDL_Texture* texture = nullptr;
    uint32_t textureWidth = 0, textureHeight = 0;

    bool covering = false;  // Without edges, exactly as large as the screen.
    Placement before;
};

}  // namespace port
