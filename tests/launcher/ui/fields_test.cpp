#include "launcher/ui/fields.h"

#include <array>
#include <gtest/gtest.h>
#include <imgui.h>
#include <string>

#include "launcher/ui/focus.h"
#include "tests/support/launcher_screen.h"

namespace ui {
namespace {

using support::PlayKeys, support::Screen;

struct Outcome {
    std::string text;
    bool editing;
    bool operator==(const Outcome&) const = default;
};

void PrintTo(const Outcome& outcome, std::ostream* out) {
    *out << '"' << outcome.text << '"' << (outcome.editing ? ", editing" : "");
}

using Field = decltype(text_field);

Outcome Type(Field& field, const std::string& keys) {
    std::array<char, 8> text = {"old"};
    bool editing = false;
    PlayKeys(keys, [&](Screen&) {
        const std::string before = text.data();
        const bool changed = field("##field", text, "Hint", 200);
        EXPECT_EQ(changed, text.data() != before);
        EXPECT_EQ(ImGui::GetItemRectSize().y, 36);
        editing = ImGui::GetIO().WantTextInput;
    });
    return {text.data(), editing};
}

TEST(Fields, AreTypedInAndLeft) {
    const struct {
        const char* keys;
        Outcome plain, search;
    } cases[] = {
        // Any place of the box will do to start.
        {"@90,25;()\"er\"", {"older", true}, {"older", true}},
        {"@90,25;()\"er\"e", {"older", false}, {"older", false}},
        {"@90,25;()\"er\"x", {"old", false}, {"", true}},
        {"@90,25;()\"er\"xx", {"old", false}, {"", false}},
        {"@90,25;()\"er\"B", {"older", false}, {"older", false}},
        {"@90,25;()\" and more\"", {"old and", true}, {"old and", true}},
        {"@205,40;()", {"old", true}, {"", false}},
        {"@90,25;()\"er\"@205,40;()", {"older", true}, {"", false}},
    };
    for (const auto& [keys, plain, search] : cases) {
        EXPECT_EQ(Type(text_field, keys), plain) << keys;
        EXPECT_EQ(Type(search_box, keys), search) << keys;
    }
}

TEST(Fields, TakeTheFocusAskedFor) {
    bool focused = false;
    char text[8] = "";
    PlayKeys("", [&](Screen& screen) {
        if (screen.frameNumber == 5) focus_next_item();
        text_field("##first", text, "", 200);
        if (screen.frameNumber == 5) focused = ImGui::IsItemFocused() && focus_shown();
        text_field("##second", text, "", 200);
    });
    EXPECT_TRUE(focused);
}

}  // namespace
}  // namespace ui
