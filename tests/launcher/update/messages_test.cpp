#include "launcher/update/messages.h"

#include <atomic>
#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "common/files.h"
#include "tests/support/temporary_folder.h"

namespace {

using launcher::Messages;

std::vector<std::string> Shown(const std::string& items) {
    std::vector<std::string> ids;
    for (const launcher::Message& message : Messages::parse(
             "{\"messages\":[" + items + "]}", "korvane-ostrel", "0.4.0", "macos", "2026-12-25")) {
        ids.push_back(message.id);
    }
    return ids;
}

TEST(Messages, AreShownToThoseTheyAreMeantFor) {
    const struct {
        std::string rule;
        bool shown;
    } cases[] = {
        {R"("for":null)", true},
        {R"("for":["korvane-ostrel","other"],"platforms":["macos"])", true},
        {R"("for":["other"])", false},
        {R"("for":[])", false},
        {R"("for":"korvane-ostrel")", false},
        {R"("platforms":["windows"])", false},
        {R"("below":"0.4.0")", false},
        {R"("below":"0.4.1")", true},
        {R"("until":"2026-12-25")", true},
        {R"("until":"2026-12-24")", false},
        {R"("id":"not an id")", true},  // The first member of a name counts.
    };
    for (const auto& [rule, shown] : cases) {
        EXPECT_EQ(shown ? 1u : 0u, Shown(R"({"id":"a","title":"A",)" + rule + "}").size()) << rule;
    }
    EXPECT_TRUE(Shown(R"({"id":"a b","title":"A"},{"id":"a","title":""},{"title":"A"})").empty());
    EXPECT_TRUE(
        Shown(R"({"id":"a","title":"A","text":")" + std::string(1001, 'x') + "\"}").empty());
    // Of two with the same id only the first counts, even when it isn't shown.
    EXPECT_TRUE(Shown(R"({"id":"a","title":"A","for":[]},{"id":"a","title":"A"})").empty());
}

TEST(Messages, ComeOnceInTheReadersLanguage) {
    const support::TemporaryFolder folder;
    ASSERT_TRUE(ostrel::ReplaceFile(folder / "news.json", std::string(R"({"messages":[{"id":"a",
        "title":"News","text":"All","link":"http://example.com","es":{"title":"","text":"Todo"},
        "pt-BR":{"title":"Novas"}}]})")));
    std::atomic<int> woken = 0;
    Messages news("file://" + (folder / "news.json").string(), "", "1", "", [&] {
        ++woken;
        woken.notify_all();
    });
    EXPECT_TRUE(news.list().empty());
    news.load();
    news.load();
    woken.wait(0);
    ASSERT_EQ(1u, news.list().size());
    const launcher::Message& message = news.list()[0];
    EXPECT_EQ("", message.link);
    EXPECT_EQ("News", message.in("es").title);
    EXPECT_EQ("Todo", message.in("es").text);
    EXPECT_EQ("Novas", message.in("pt-BR").title);
    EXPECT_EQ("All", message.in("en").text);
}

}  // namespace
