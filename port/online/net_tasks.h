// What online play has done beside the frame loop, as it waits for others.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "common/child_process.h"
#include "port/online/net_address.h"
#include "port/online/port_mapping.h"
#include "port/online/relay_grant.h"

namespace port {

// Runs the work on a thread of its own. Nobody has to wait for the result.
template <typename Work>
auto InBackground(Work work) {
    std::packaged_task<std::invoke_result_t<Work>()> task(std::move(work));
    auto result = task.get_future();
    std::thread(std::move(task)).detach();
    return result;
}

template <typename Result>
bool IsReady(const std::future<Result>& result) {
    return result.valid() && result.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

struct NetTasks {
    using StopFlag = std::shared_ptr<std::atomic<bool>>;

    std::function<std::future<launcher::HttpAnswer>(std::string method, std::string url,
                                                    std::string body)>
        ask;
    struct Host {
        std::optional<NetAddress> address;
        std::string whyNot;
    };
    std::function<std::future<Host>(std::string name, int port)> findHost;
    std::function<std::future<std::vector<NetAddress>>(std::string list)> findStunServers;
    std::function<std::future<RelayGrant>(std::string url)> findRelay;
    std::function<std::future<portmap::Mapping>(int port, StopFlag stop)> forwardPort;
    std::function<std::future<bool>(portmap::Mapping forward, StopFlag stop)> renewForward;
    // This one is waited for, for less than a second.
    std::function<void(const portmap::Mapping&)> removeForward;
};

// The real ones.
NetTasks BackgroundTasks();

}  // namespace port
