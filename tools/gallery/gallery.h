#pragma once

#include <SDL3/SDL_render.h>

#include "launcher/app/strips.h"
#include "launcher/window/pages.h"

namespace gallery {

// Every widget of the launcher on one page; there is a page for each look at each scale. A last one
// shows the strips of news in all their states.
class Gallery : public launcher::Pages {
  public:
    explicit Gallery(SDL_Window* window) : renderer(SDL_GetRenderer(window)) {}

    void frame() override;
    int page_count() const override;

  private:
    void buttons();
    void notice();
    void texts();
    void choices();
    void rows();
    void keys();
    void marks();
    void strips();

    SDL_Renderer* renderer;
    bool muted = false, widescreen = true, hidden = true;
    int speed = 1, country = 77, row = 1, page = 0;
    bool groupOpen = true, listening = true;
    char name[32] = "Ana";
    char address[64] = "";
    char search[64] = "night";
    launcher::MessageStrip messages[2];
    ostrel::Ini ini = ostrel::Ini("");
};

}  // namespace gallery
