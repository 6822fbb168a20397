#include "launcher/update/version_order.h"

#include <gtest/gtest.h>
#include <vector>

namespace {

TEST(VersionOrder, IsWhatPlayersExpect) {
    // From the oldest to the newest; what stands together is the same.
    const std::vector<std::vector<const char*>> ages = {{""},
                                                        {"1.2.9"},
                                                        {"1.2.10-1"},
                                                        {"1.2.10-rc"},
                                                        {"1.2.10-rc.1"},
                                                        {"1.2.10", "v1.2.010"},
                                                        {"1.3-beta.2"},
                                                        {"1.3-beta.10"},
                                                        {"1.3", "1.3.0", "V1.3.", "1.3.0.0"},
                                                        {"1.10"},
                                                        {"1.99999999999999999999"},
                                                        {"1.a"},
                                                        {"2"}};
    for (size_t i = 0; i < ages.size(); ++i) {
        for (size_t j = 0; j < ages.size(); ++j) {
            for (const char* const a : ages[i]) {
                for (const char* const b : ages[j]) {
                    EXPECT_TRUE(launcher::compare_versions(a, b) == (i <=> j)) << a << ", " << b;
                }
            }
        }
    }
}

}  // namespace
