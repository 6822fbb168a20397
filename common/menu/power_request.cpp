#include "common/menu/power_request.h"

#include <cstdlib>
#include <string_view>

#include "common/files.h"

namespace ostrel {
namespace {

std::string_view RequestFile() {
    const char* const path = std::getenv("OSTREL_POWER_FILE");
    return path != nullptr ? path : "";
}

}  // namespace

bool PowerRequestsTaken() { return !RequestFile().empty(); }

bool WritePowerRequest(bool restart) {
    return PowerRequestsTaken() &&
           ReplaceFile(RequestFile(), std::string_view(restart ? "restart\n" : "shutdown\n"));
}

}  // namespace ostrel
