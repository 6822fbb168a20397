// Requests to the online service.
#pragma once

#include <string>

#include "common/child_process.h"

namespace port {

// Waits for the answer, for up to ten seconds. The body is JSON, or empty for none.
launcher::HttpAnswer ServiceRequest(const std::string& method, const std::string& url,
                                    const std::string& body);

}  // namespace port
