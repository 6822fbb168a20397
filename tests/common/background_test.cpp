#include "common/background.h"

#include <gtest/gtest.h>

namespace {

TEST(Background, NobodyWaitsForOneThatIsNoLongerWanted) {
    std::promise<void> end, ended;
    ostrel::InBackground([&] {
        end.get_future().wait();
        ended.set_value_at_thread_exit();
    });
    end.set_value();
    ended.get_future().wait();
}

}  // namespace
