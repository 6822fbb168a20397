#include "launcher/online/open_matches.h"

#include <utility>

#include "launcher/online/request.h"

namespace launcher {

void OpenMatches::follow(int refresh, bool focused) {
    constexpr uint64_t kRarely = 10'000;  // ms
    if (Answer answer; take_result(fetching, answer)) {
        last_failed = !answer;
        if (answer) matches = *std::move(answer);
        fetched = now();
    }
    if (fetching.valid()) return;
    const uint64_t interval = focused ? static_cast<uint64_t>(refresh) * 1000 : kRarely;
    if (fetched != 0 && (refresh == 0 || now() - fetched <= interval)) return;
    fetching = fetch();
}

}  // namespace launcher
