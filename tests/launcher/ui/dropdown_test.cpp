#include "launcher/ui/dropdown.h"

#include <gtest/gtest.h>
#include <imgui_internal.h>
#include <string>
#include <vector>

#include "tests/support/launcher_screen.h"

namespace ui {
namespace {

using support::PlayKeys, support::Screen;

struct Result {
    int chosen;
    int picks = 0;
    // Of the open list, as it was last.
    ImRect popup = {};
    bool typing = false;
    ImRect rows = {}, focusedRow = {};
};

Result Choose(int count, int chosen, const std::string& keys, float y = 20) {
    std::vector<std::string> entries;
    for (int i = 1; i <= count; ++i) entries.push_back("Game " + std::to_string(i));
    Result result = {chosen};
    PlayKeys(keys, [&](Screen&) {
        ImGui::SetCursorPos({20, y});
        if (dropdown("##games", entries, result.chosen, 200)) ++result.picks;
        const ImGuiContext& context = *GImGui;
        if (context.OpenPopupStack.empty() || context.OpenPopupStack[0].Window == nullptr) return;
        result.popup = context.OpenPopupStack[0].Window->Rect();
        result.typing = context.IO.WantTextInput;
        ImGuiWindow* const list = context.NavWindow;
        result.rows = list->InnerRect;
        result.focusedRow = ImGui::WindowRectRelToAbs(list, list->NavRectRel[0]);
    });
    return result;
}

TEST(Dropdown, PicksByMouseKeysAndGamepad) {
    const struct {
        int count;
        const char* keys;
        int chosen, picks;
    } cases[] = {
        {5, "@50,30;()@50,120;()", 1, 1},
        {5, "ueue", 1, 1},
        {5, "uee", 2, 1},
        {5, "uedx", 2, 0},
        {13, "UADA", 3, 1},
        {13, "UADB", 2, 0},
        {5, "@50,30;()@500,350;()", 2, 0},
        {13, "@50,30;()\"game 12\"e", 11, 1},
        {13, "@50,30;()\"none\"e", 2, 0},
    };
    for (const auto& [count, keys, chosen, picks] : cases) {
        const Result result = Choose(count, 2, keys);
        EXPECT_EQ(result.chosen, chosen) << keys;
        EXPECT_EQ(result.picks, picks) << keys;
    }
}

TEST(Dropdown, TheListStandsWhereThereIsRoom) {
    const Result below = Choose(5, 2, "ue");
    EXPECT_EQ(below.popup.Min.y, 20 + 36 + 6);
    EXPECT_EQ(below.popup.GetWidth(), 200);
    EXPECT_EQ(below.popup.GetHeight(), 5 * 34 + 12);

    const Result above = Choose(13, 2, "ue", 300);
    EXPECT_EQ(above.popup.Max.y, 300 - 6);
    EXPECT_EQ(above.popup.GetWidth(), 380);
    EXPECT_EQ(above.popup.GetHeight(), 300 - 6);
}

TEST(Dropdown, RowsEndWhereTheScrollBarBegins) {
    for (const int count : {5, 12, 40}) {
        const Result list = Choose(count, 2, "UA");
        EXPECT_LE(list.focusedRow.Max.x, list.rows.Max.x) << count;
    }
}

TEST(Dropdown, ALongListIsSearchedByKeysAndWalkedByGamepad) {
    const Result keys = Choose(40, 20, "ue\"game 1\"");
    EXPECT_TRUE(keys.typing);
    EXPECT_EQ(keys.popup.GetHeight(), Choose(40, 20, "ue").popup.GetHeight());

    const Result gamepad = Choose(40, 20, "UA");
    EXPECT_FALSE(gamepad.typing);
    const float listTop = gamepad.popup.Min.y + 6 + 42;
    EXPECT_NEAR(gamepad.focusedRow.GetCenter().y, (listTop + gamepad.popup.Max.y - 6) / 2, 2);
}

}  // namespace
}  // namespace ui
