// Requests beside the frame loop.
#pragma once

#include <future>
#include <system_error>
#include <type_traits>
#include <utility>

#include "common/background.h"

namespace launcher {

// Where no thread can be started, the request has failed: its result is an empty one.
template <typename Work>
auto begin_request(Work work) {
    using Result = std::invoke_result_t<Work>;
    try {
        return ostrel::InBackground(std::move(work));
    } catch (const std::system_error&) {
        std::promise<Result> failed;
        failed.set_value(Result());
        return failed.get_future();
    }
}

// The result, once it is there; then the request is over.
template <typename Result>
bool take_result(std::future<Result>& request, Result& result) {
    if (!ostrel::IsReady(request)) return false;
    result = request.get();
    return true;
}

}  // namespace launcher
