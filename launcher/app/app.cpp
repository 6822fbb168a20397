#include "launcher/app/app.h"

#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <future>
#include <imgui_internal.h>
#include <utility>

#include "common/feature_settings.h"
#include "launcher/app/page_list.h"
#include "launcher/core/change_settings.h"
#include "launcher/core/folders.h"
#include "launcher/core/game_start.h"
#include "launcher/core/language.h"
#include "launcher/host/host.h"
#include "launcher/ui/theme.h"

namespace {

using launcher::PageKind;

void WakeWindow() {
    SDL_Event event = {.type = SDL_EVENT_USER};
    SDL_PushEvent(&event);
}

// Of all games at once.
void ReadFeatures(std::vector<std::unique_ptr<App::Slot>>& slots) {
    std::vector<std::future<std::string>> lists;
    for (const auto& slot : slots) {
        lists.push_back(std::async(std::launch::async, [program = slot->program()] {
            return launcher::GameProcess::output_of(program, {"--list-features"});
        }));
    }
    for (size_t i = 0; i < slots.size(); ++i) slots[i]->take_features(lists[i].get());
}

// The first start that knows a game chooses its preset, if nobody has yet.
void ChoosePreset(ostrel::Ini& ini, App::Slot& slot) {
    const std::string& id = slot.target.id;
    const std::string known = "preset_chosen" + (id.empty() ? "" : "." + id);
    if (!ini.get("launcher", known).empty()) return;
    if (slot.settings.get("features", "preset").empty()) {
        launcher::change_setting(slot.settings, "features", "preset", "enhanced");
    }
    launcher::change_setting(ini, "launcher", known, "1");
}

}  // namespace

App::App(SDL_Window* window, std::vector<launcher::Target> targets)
    : window(window),
      description(*targets.front().description),
      ini(launcher::home_folder() / "launcher.ini") {
    ui::set_menu_look(description.layout == launcher::Description::Layout::TopBar);
    ui::apply_style(ui::scale());
    ini.load();
    launcher::use_language(ini);
    for (launcher::Target& target : targets) {
        slots.push_back(std::make_unique<Slot>(std::move(target)));
    }
    ReadFeatures(slots);
    for (const auto& slot : slots) {
        ChoosePreset(ini, *slot);
        slot->disc.on_checked = slot->process.on_end = WakeWindow;
        const std::string file = launcher::game_file(ini, slot->target);
        if (!file.empty()) slot->disc.take(file);
    }
    pages = launcher::make_pages(*this);
}

App::~App() = default;

bool App::any_running() const {
    return std::ranges::any_of(slots, [](const auto& slot) { return slot->process.running(); });
}

bool App::busy() const {
    return std::ranges::any_of(pages, &launcher::Page::busy) ||
           std::ranges::any_of(slots, [](const auto& slot) { return slot->disc.checking(); });
}

bool App::ready_for_keys() const { return !busy() && !any_running(); }

bool App::navigation_paused() const {
    return refocus || any_running() ||
           std::ranges::any_of(pages, &launcher::Page::holds_navigation);
}

int App::place_of(PageKind kind) const {
    const auto page = std::ranges::find(pages, kind, &launcher::Page::kind);
    return page == pages.end() ? 0 : static_cast<int>(page - pages.begin());
}

void App::open_address(const std::string& address) const {
    if (interactive()) launcher::host().open_address(address);
}

bool App::consume(const SDL_Event& event) {
    switch (event.type) {
        case SDL_EVENT_KEY_DOWN:
        case SDL_EVENT_MOUSE_MOTION:
        case SDL_EVENT_MOUSE_BUTTON_DOWN:
        case SDL_EVENT_MOUSE_WHEEL:
        case SDL_EVENT_FINGER_DOWN:
        case SDL_EVENT_GAMEPAD_BUTTON_DOWN: last_input = SDL_GetTicks(); break;
        default: break;
    }
    return std::ranges::any_of(pages, [&](const auto& page) { return page->consume(event); });
}

void App::set_interactive() { shown = true; }

void App::minimized() {
    for (const auto& page : pages) page->minimized();
}

void App::play(size_t index, const std::vector<std::string>& extra) {
    Slot& slot = *slots[index];
    if (slot.process.running()) return;
    slot.play_message.clear();
    slot.stopped = {};
    slot.was_running =
        launcher::start_game(slot.process, ini, slot.target, extra, slot.play_message);
}

void App::frame() {
    page_index = std::clamp(page_index, 0, std::max(page_count() - 1, 0));
    for (size_t i = 0; i < pages.size(); ++i) pages[i]->follow(static_cast<int>(i) == page_index);

    const ImGuiViewport& viewport = *ImGui::GetMainViewport();
    ImGui::SetNextWindowPos(viewport.Pos);
    ImGui::SetNextWindowSize(viewport.Size);
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {ui::px(44), ui::px(40)});
    ImGui::Begin("##root", nullptr, ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove);
    ImGui::PopStyleVar();
    pages[static_cast<size_t>(page_index)]->draw(
        std::min(ui::px(720), ImGui::GetContentRegionAvail().x));
    ImGui::End();
    power.end_frame();
}
