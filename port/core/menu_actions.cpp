// What the menu's choices do, and the menu and picture export as the command line asks for them.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string_view>
#include <system_error>

#include "common/png.h"
#include "port/core/pad_bits.h"
#include "port/core/picture_export.h"
#include "port/core/port.h"
#include "runtime/game_registry.h"

namespace port {
namespace {

using Action = Menu::Action;

// The frame that a text like "120:..." begins with.
bool ForThisFrame(const std::string& text, uint64_t frame) {
    return !text.empty() && std::strtoull(text.c_str(), nullptr, 10) == frame;
}

// Takes the text up to the next colon off its front.
std::string_view TakePart(std::string_view& text) {
    const std::string_view part = text.substr(0, text.find(':'));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    return part;
}

}  // namespace

void Port::MenuAct(Action action) {
    std::string& notice = menu.menu.notice;
    switch (action) {
        case Action::None: return;
        case Action::SaveState:
        case Action::LoadState:
        case Action::SetResetPoint:
        case Action::GoToResetPoint:
        case Action::ResetGame:
            if (online) {
                notice = "Not during an online match.";
            } else if (ChangeGame(action, notice)) {
                menu.menu.open = false;
            }
            return;
        case Action::ResetAll:
            trevask::ResetFeatures();
            notice = "Every option is back as it first was.";
            return;
        case Action::ExportPictures: {
            const std::string folder = PicturesFolder();
            const int written = ExportPictures(folder, notice);
            if (written >= 0) {
                notice = "Wrote " + std::to_string(written) + " pictures to " + folder;
            }
            return;
        }
        case Action::ShowPicturesFolder: {
            const std::string folder = PicturesFolder();
            std::error_code ignored;
            std::filesystem::create_directories(folder, ignored);
            if (showFolder) showFolder(folder);
            notice = "Opened " + folder;
            return;
        }
        case Action::EditTouchLayout:
            touchLayoutRequest = true;
            menu.menu.open = false;
            return;
        case Action::CrtPicture:
            notice = "Only with the CRT output on, in full screen on the CRT, on Windows.";
            return;
        case Action::Quit:
            KeepPicture();
            quitRequest = true;
            menu.menu.open = false;
            return;
    }
}

// What fails says why in `message`.
bool Port::ChangeGame(Action action, std::string& message) {
    const std::string path = StatePath(menu.menu.slot);
    switch (action) {
        case Action::SaveState: return SaveState(path, message);
        case Action::LoadState: return LoadState(path, message);
        case Action::GoToResetPoint: return GoToResetPoint(message);
        case Action::ResetGame: return ResetGame(message);
        default: SetResetPoint(); return true;
    }
}

void Port::RunMenuScript() {
    if (!ForThisFrame(options.menuScript, frameCounter)) return;
    std::string_view rest = options.menuScript;
    TakePart(rest);
    const std::string_view keys = TakePart(rest);
    menu.Open();
    for (const char key : keys) PressMenuKey(key);
    if (menu.menu.open && !rest.empty()) WriteMenuPicture(std::string(rest));
    menu.menu.open = false;
}

void Port::PressMenuKey(char key) {
    using namespace ostrel;
    switch (key) {
        case 'a': return MenuAct(menu.Buttons(kA));
        case 's': return MenuAct(menu.Buttons(kStart));
        case 'u': return MenuAct(menu.Buttons(kUp));
        case 'd': return MenuAct(menu.Buttons(kDown));
        case 'l': return MenuAct(menu.Buttons(kLeft));
        case 'r': return MenuAct(menu.Buttons(kRight));
        case 'b': return MenuAct(menu.Press(kMenuBack));
        case 'q': return MenuAct(menu.Press(kMenuPreviousTab));
        case 'e': return MenuAct(menu.Press(kMenuNextTab));
        case 'x': return MenuAct(menu.Press(kMenuDefault));
        case 'h': return MenuAct(menu.Press(kMenuHotkey));
        case 'c':  // A key pressed while the menu is closed; none is bound to anything.
            menu.menu.open = false;
            std::fputs("hotkey: \n", stderr);
            return;
    }
}

void Port::WriteMenuPicture(const std::string& path) {
    std::vector<uint32_t> pixels;
    uint32_t width = 0, height = 0;
    if (!MenuPicture(pixels, width, height)) return;
    menu.menu.Draw(pixels.data(), static_cast<int>(width), static_cast<int>(height));
    if (!WritePngFile(path, pixels, width, height)) {
        std::fprintf(stderr, "Cannot write the picture '%s'\n", path.c_str());
    }
}

void Port::RunPictureExport() {
    if (!ForThisFrame(options.exportPicturesAt, frameCounter)) return;
    std::string_view rest = options.exportPicturesAt;
    TakePart(rest);
    std::string message;
    const int written =
        ExportPictures(rest.empty() ? PicturesFolder() : std::string(rest), message);
    if (written >= 0) message = std::to_string(written) + " written";
    std::fprintf(stderr, "export pictures: %s\n", message.c_str());
}

}  // namespace port
