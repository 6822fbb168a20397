#include "launcher/core/power.h"

#include <unistd.h>

#include "tests/support/launcher_host.h"

namespace launcher {
namespace {

using PowerRequest = support::LauncherHost;

TEST_F(PowerRequest, CountsOnce) {
    EXPECT_EQ(take_power_request(home), Power::None);
    struct {
        const char* text;
        Power request;
    } const cases[] = {{"restart\n", Power::Restart},
                       {" shutdown now", Power::ShutDown},
                       {"Restart\n", Power::None},
                       {"", Power::None}};
    for (const auto& [text, request] : cases) {
        Write(power_request_file(home), text);
        EXPECT_EQ(take_power_request(home), request) << text;
        EXPECT_EQ(Read(power_request_file(home)), "(no file)") << text;
    }
}

TEST_F(PowerRequest, ThatStaysIsNotActedOn) {
    Write(power_request_file(home), "restart\n");
    std::filesystem::permissions(folder.path, std::filesystem::perms(0755));
    std::filesystem::permissions(home, std::filesystem::perms(0555));
    // The superuser may delete anything, so somebody else asks.
    constexpr uid_t kNobody = 65534;
    const uid_t user = geteuid();
    ASSERT_EQ(seteuid(user == 0 ? kNobody : user), 0);
    const Power request = take_power_request(home);
    ASSERT_EQ(seteuid(user), 0);
    EXPECT_EQ(request, Power::None);
    EXPECT_EQ(Read(power_request_file(home)), "restart\n");
    std::filesystem::permissions(home, std::filesystem::perms(0755));
}

TEST_F(PowerRequest, SaysWhatDidNotHappen) {
    std::string error;
    EXPECT_TRUE(power(Power::None, error));
    EXPECT_EQ(Read(powerLog), "(no file)");
    EXPECT_TRUE(power(Power::Restart, error));
    EXPECT_EQ(error, "");
    host().restart = {};
    EXPECT_FALSE(power(Power::Restart, error));
    EXPECT_EQ(error, "The computer would not restart.");
}

}  // namespace
}  // namespace launcher
