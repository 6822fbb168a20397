#include "launcher/app/news.h"

#include <SDL3/SDL_events.h>
#include <cstdlib>

#include "common/version.h"
#include "launcher/app/app.h"
#include "launcher/core/build_settings.h"
#include "launcher/core/folders.h"
#include "launcher/core/language.h"
#include "launcher/ui/focus.h"

namespace launcher {

using State = Updater::State;

News::News()
    : updater(launcher_folder(), "korvane-launcher", ostrel::kVersion, kReleaseRepository,
              wake_window),
      messages(kNewsFeed, "korvane-ostrel", ostrel::kVersion, Updater::platform(), wake_window) {
    if (std::getenv("OSTREL_UPDATE_RELEASES") != nullptr) updater.check();
    if (std::getenv("OSTREL_MESSAGES") != nullptr) messages.load();
}

void News::ask(const ostrel::Ini& ini) {
    if (ini.get("update", "check") == "0") return;
    if (Updater::has_service() && updater.status().state == State::Idle) updater.check();
    messages.load();
}

bool News::installing() const {
    const State state = updater.status().state;
    return state == State::Installing || state == State::Installed;
}

void News::follow(const App& app) {
    if (!app.interactive() || relaunched || updater.status().state != State::Installed) return;
    if (!updater.relaunch()) return;
    relaunched = true;
    SDL_Event quit = {.type = SDL_EVENT_QUIT};
    SDL_PushEvent(&quit);
}

UpdateActions News::actions(const App& app) {
    return {.busy = updater.busy() || !Updater::has_service(),
            .game_running = app.any_running(),
            .check = [&] { updater.check(); },
            .install = [&] { updater.install(); },
            .open = [&](const std::string& address) { app.open_address(address); }};
}

float News::draw(App& app, float width) {
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const UpdateActions actions = this->actions(app);
    const float top = update_strip(updater.status(), width, actions);
    if (messages.list().empty()) return top;
    ImGui::SetCursorScreenPos(corner + ImVec2(0, top));
    const float height = message_strip.draw(messages.list(), chosen_language(app.ini), app.ini,
                                            width, top > 0, actions.open);
    if (message_strip.take_dismissed() && ui::focus_shown()) app.navigation.focus_tab = true;
    return top + height;
}

}  // namespace launcher
