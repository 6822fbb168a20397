#include "tools/gallery/gallery.h"

#include <cstdio>
#include <imgui_internal.h>
#include <string>
#include <vector>

#include "launcher/resources/flags.h"
#include "launcher/ui/buttons.h"
#include "launcher/ui/dropdown.h"
#include "launcher/ui/fields.h"
#include "launcher/ui/focus.h"
#include "launcher/ui/marks.h"
#include "launcher/ui/rows.h"
#include "launcher/ui/text.h"
#include "launcher/ui/theme.h"

namespace gallery {
namespace {

using ui::Font, ui::Kind;

struct Look {
    const char* name;
    bool menu, dark;
};
constexpr Look kLooks[] = {{"Menu", true, true}, {"Dark", false, true}, {"Light", false, false}};
constexpr float kScales[] = {1, 1.5f, 2};
constexpr int kLookCount = std::size(kLooks), kScaleCount = std::size(kScales);

constexpr float kColumn = 290;

void SetLook(int page) {
    const Look& look = kLooks[page % kLookCount];
    const float scale = kScales[page / kLookCount];
    ui::set_menu_look(look.menu);
    ui::set_dark(look.dark);
    ui::apply_style(scale);
}

// Passes on whether the widget was pressed, and says so.
bool Pressed(bool pressed, const char* widget) {
    if (!pressed) return false;
    const char* source = "keys";
    if (ImGui::IsMouseReleased(ImGuiMouseButton_Left)) source = "mouse";
    if (ui::gamepad_in_use()) source = "gamepad";
    std::printf("%s: %s\n", widget, source);
    std::fflush(stdout);
    return true;
}

void Heading(const char* text) {
    ui::gap(16);
    ui::text(text, Font::Semibold, 12.5f, ui::palette().muted);
    ui::gap(8);
}

void Beside(float gap = 10) { ImGui::SameLine(0, ui::px(gap)); }

template <typename... Parts>
void Column(int index, Parts... parts) {
    ImGui::SetCursorPos({ui::px(30 + static_cast<float>(index) * (kColumn + 25)), ui::px(8)});
    ImGui::BeginGroup();
    (parts(), ...);
    ImGui::EndGroup();
}

}  // namespace

int Gallery::page_count() const { return kLookCount * kScaleCount + 1; }

void Gallery::frame() {
    const bool strips = page_index == page_count() - 1;
    SetLook(strips ? 0 : page_index);
    const ImGuiViewport& screen = *ImGui::GetMainViewport();
    ImGui::SetNextWindowPos(screen.Pos);
    ImGui::SetNextWindowSize(screen.Size);
    ImGui::Begin("##gallery", nullptr,
                 ImGuiWindowFlags_NoTitleBar | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoMove);
    if (strips) {
        this->strips();
        return ImGui::End();
    }
    Column(
        0, [this] { buttons(); }, [this] { notice(); }, [this] { texts(); });
    Column(
        1, [this] { choices(); }, [this] { rows(); });
    Column(
        2, [this] { keys(); }, [this] { marks(); });
    ImGui::End();
}

void Gallery::buttons() {
    Heading("Buttons");
    Pressed(ui::button("Play###play", Kind::Primary, 140, true, 44), "play");
    Beside();
    Pressed(ui::button("Play###no-play", Kind::Primary, 140, false, 44), "disabled");
    ui::gap(10);
    Pressed(ui::button("Secondary", Kind::Secondary, 140), "secondary");
    Beside();
    Pressed(ui::button("Secondary##disabled", Kind::Secondary, 140, false), "disabled");
    ui::gap(10);
    Pressed(ui::button("Ghost", Kind::Ghost, 140), "ghost");
    Beside();
    Pressed(ui::button("Delete", Kind::Danger, 140), "danger");
    ui::gap(14);
    if (Pressed(ui::toggle("##muted", muted), "muted")) muted = !muted;
    Beside(16);
    if (Pressed(ui::toggle("##widescreen", widescreen), "widescreen")) widescreen = !widescreen;
}

void Gallery::notice() {
    Heading("On a notice");
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    ImGui::GetWindowDrawList()->AddRectFilled(corner, corner + ImVec2(ui::px(kColumn), ui::px(96)),
                                              ui::notice_color());
    ImGui::SetCursorScreenPos(corner + ImVec2(ui::px(12), ui::px(8)));
    ImGui::BeginGroup();
    Pressed(ui::button("Update", Kind::Notice, 120), "notice");
    Beside();
    Pressed(ui::button("What's new", Kind::NoticeOutline, 120), "notice outline");
    ui::gap(8);
    if (Pressed(ui::check_box("##never", "Do not show again", hidden, ui::notice_ink()),
                "check box")) {
        hidden = !hidden;
    }
    ImGui::EndGroup();
}

void Gallery::texts() {
    Heading("Texts");
    const ui::Palette& look = ui::palette();
    const std::pair<const char*, ImU32> inks[] = {{"Text", look.text},   {"muted", look.muted},
                                                  {"faint", look.faint}, {"accent", look.accent},
                                                  {"error", look.error}, {"success", look.success}};
    for (const auto& [name, ink] : inks) {
        ui::text(name, Font::Regular, 14, ink);
        Beside(8);
    }
    ImGui::NewLine();
    ui::gap(6);
    ui::text("A longer text that is wrapped where its card ends, in the smaller size.",
             Font::Regular, 12.5f, look.muted, ui::px(kColumn));
    ui::gap(8);
    Pressed(ui::link("##news", "Release notes", 14), "link");
    Beside(8);
    Pressed(ui::link("##source", "Source code", 12.5f), "second link");
    ImGui::NewLine();
    ui::gap(8);
    const std::vector<ui::Piece> pieces = {{"Saves"},
                                           {"Night Racer II", Font::Semibold, true},
                                           {"Pictures", Font::Regular, true},
                                           {"a folder with a long name"},
                                           {"end", Font::Semibold}};
    const int piece = ui::pieces(pieces, " \u00b7 ", 14, look.muted, look.text, ui::px(kColumn));
    Pressed(piece >= 0, "piece");
    ui::gap(8);
    const std::string path = "/Users/ana/Gáme díscs/Night Racer II (Europe)/disc.cue";
    for (const auto fit : {ui::fit_end, ui::fit_start}) {
        ui::text(fit(path, Font::Regular, 14, ui::px(kColumn)).c_str(), Font::Regular, 14,
                 look.text);
    }
}

void Gallery::choices() {
    Heading("Choices and fields");
    static const std::vector<std::string> speeds = {"Slow", "Normal", "Fast", "As fast as it can"};
    static const std::vector<std::string> countries = [] {
        std::vector<std::string> names;
        for (const auto& country : launcher::flags::countries()) names.emplace_back(country.name);
        return names;
    }();
    Pressed(ui::dropdown("##speed", speeds, speed, kColumn), "speed");
    ui::gap(10);
    Pressed(ui::dropdown("##country", countries, country, kColumn), "country");
    ui::gap(10);
    Pressed(ui::text_field("##name", name, "Your name", kColumn), "name");
    ui::gap(10);
    Pressed(ui::text_field("##address", address, "Address or code", kColumn), "address");
    ui::gap(10);
    Pressed(ui::search_box("##search", search, "Search", kColumn), "search");
}

void Gallery::rows() {
    Heading("Rows");
    const char* const names[] = {"Night Racer II", "Space Pilot 3D", "Big Castle IV"};
    for (int i = 0; i < 3; ++i) {
        if (Pressed(ui::list_item(names[i], i == row, kColumn), "row")) row = i;
    }
    ui::gap(10);
    const auto group = groupOpen ? ui::Group::Open : ui::Group::Closed;
    if (Pressed(ui::nav_item("Library", false, 200, true, 0, group), "group")) {
        groupOpen = !groupOpen;
    }
    const char* const entries[] = {"All games", "A series with a name that is too long"};
    for (int i = 0; i < 2; ++i) {
        if (Pressed(ui::nav_item(entries[i], i == page, 200, true, 14), "entry")) page = i;
    }
}

void Gallery::keys() {
    Heading("Keys");
    ImRect place;
    Pressed(ui::key_chip("##up", "Up", false, 140, place), "chip");
    Beside();
    const char* const waiting = listening ? "Press a key..." : "Not set";
    if (Pressed(ui::key_chip("##down", waiting, listening, 140, place), "listening")) {
        listening = true;
    }
    ui::gap(10);
    for (const char* const key : {"A", "F5", "Left Shift", "Start"}) {
        ui::keycap(key);
        Beside(8);
    }
    ImGui::NewLine();
}

void Gallery::marks() {
    Heading("Progress and marks");
    const ui::Palette& look = ui::palette();
    ImGuiID bar = ImGui::GetID("##progress");
    for (const float fraction : {0.0f, 0.01f, 0.4f, 1.0f}) {
        ui::progress_bar(bar++, fraction, kColumn, 6);
        ui::gap(8);
    }
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const auto at = [corner](float x) { return corner + ImVec2(ui::px(x), ui::px(14)); };
    ui::check_mark(at(10), ui::px(12), look.success);
    ui::cross_mark(at(40), ui::px(12), look.error);
    ui::chevron(at(70), ui::px(12), look.text, true);
    ui::chevron(at(100), ui::px(12), look.text, false);
    ui::spinner(at(130), ui::px(8), look.accent);
    ui::gap(28);
    ui::separator(kColumn);
    Heading("Flags");
    for (const char* const code : {"de", "JP", "br", "US", "NP", "CH"}) {
        launcher::flags::draw(renderer, code, 22);
        Beside(8);
    }
    ImGui::NewLine();
}

void Gallery::strips() {
    using State = launcher::Updater::State;
    const launcher::Updater::Status states[] = {
        {State::Available, "0.5.0", "You have 0.4.0. The download is 12 MB; 14 files change.",
         "https://example.org"},
        {State::NotUpdatable, "0.5.0",
         "This copy (in a folder that can't be written) can't renew "
         "itself.",
         "https://example.org"},
        {State::Installing, "0.5.0", "Downloading 4 MB of 12 MB…", "", 0.35},
        {State::Installed, "0.5.0", "Starting the new version…", "", 1},
        {State::Failed, "0.5.0", "The download was cut off. Nothing was changed.", "", 0, true}};
    const std::vector<launcher::Message> news = {
        {"long",
         "https://example.org",
         {"A tournament on Saturday", "Sixteen players, rounds of three. Everyone may watch.", ""},
         {}}};
    const float width = ImGui::GetMainViewport()->Size.x;
    const auto open = [](const std::string& address) { Pressed(true, address.c_str()); };
    ImVec2 corner = ImGui::GetMainViewport()->Pos;
    const auto next = [&](float height) {
        corner.y += height + (height > 0 ? ui::px(10) : 0);
        ImGui::SetCursorScreenPos(corner);
    };
    next(0);
    for (size_t i = 0; i < std::size(states); ++i) {
        ImGui::PushID(static_cast<int>(i));
        const launcher::UpdateActions actions = {
            .busy = false, .game_running = i == 0, .check = [] {}, .install = [] {}, .open = open};
        next(launcher::update_strip(states[i], width, actions));
        ImGui::PopID();
    }
    next(messages[0].draw(news, "en", ini, width, false, open));
    next(messages[1].draw(news, "en", ini, ui::px(560), true, open));
    ImGui::Dummy({0, 0});
}

}  // namespace gallery
