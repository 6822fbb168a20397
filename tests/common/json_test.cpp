#include "common/json.h"

#include <gtest/gtest.h>

namespace ostrel {
namespace {

std::string Nested(int depth) { return std::string(depth, '[') + std::string(depth, ']'); }

TEST(Json, ReadsValuesAndWritesThemWithoutBlanks) {
    struct {
        std::string text, written;
    } const cases[] = {
        {" { \"a\" : [ 1 , -1.5e3 , true , false , null ] , \"b\" : { } }\r\n",
         R"({"a":[1,-1.5e3,true,false,null],"b":{}})"},
        {R"("\"\\\/\u00e9\ud83d\ude00\u0041")", "\"\\\"\\\\/é😀A\""},
        {R"("a\n\tb\u0001")", R"("ab")"},
        {"\"tab\there\"", R"("tabhere")"},
        {R"({"a":1,"a":2})", R"({"a":1,"a":2})"},
        {"[]", "[]"},
        {Nested(65), Nested(65)},
    };
    for (const auto& [text, written] : cases) {
        const std::optional<Json> value = ParseJson(text);
        ASSERT_TRUE(value) << text;
        EXPECT_EQ(WriteJson(*value), written);
    }
}

TEST(Json, RefusesAnythingThatIsNotOneWholeValue) {
    const std::string wrong[] = {
        "",
        " ",
        "[1,]",
        "{\"a\":1,}",
        "{\"a\" 1}",
        "{a:1}",
        "[1",
        "{\"a\":1",
        "\"a",
        "\"a\\",
        "\"\\u12",
        "\"\\u12g4\"",
        "tru",
        "nul",
        "+1",
        ".5",
        "1 2",
        "[1]]",
        "[1 2]",
        "{\"a\"}",
        Nested(66),
        std::string(100000, '['),
        "{\"a\":" + std::string(100000, '{'),
    };
    for (const std::string& text : wrong) EXPECT_FALSE(ParseJson(text)) << text.substr(0, 20);
}

TEST(Json, HalfACharacterTakesNothingOfWhatFollows) {
    const std::optional<Json> value = ParseJson(R"("\ud83d\u0041\ud83dB")");
    ASSERT_TRUE(value);
    EXPECT_EQ(value->text,
              "\xED\xA0\xBD"
              "A\xED\xA0\xBD"
              "B");
}

TEST(Json, MembersAreFoundByName) {
    const Json value = *ParseJson(R"({"a":{"b":"first"},"b":"second","b":"third"})");
    EXPECT_EQ(value["a"]["b"].text, "first");
    EXPECT_EQ(value["b"].text, "second");
    EXPECT_EQ(value["b"]["b"].kind, Json::Kind::Null);
    EXPECT_EQ(value["c"]["d"].items.size(), 0u);
}

TEST(Json, IsBuiltFromPlainValues) {
    const std::vector<std::string> games = {"one", "t\"wo"};
    Json body = Json::Object({{"secret", "x"}, {"games", games}, {"port", 7846}, {"open", true}});
    body.members.emplace_back("ask", Json::Object({{"to", std::string("you")}}));
    EXPECT_EQ(
        WriteJson(body),
        R"({"secret":"x","games":["one","t\"wo"],"port":7846,"open":true,"ask":{"to":"you"}})");
}

}  // namespace
}  // namespace ostrel
