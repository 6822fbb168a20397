#include "common/menu/power_request.h"

#include <string_view>

#include "common/environment.h"
#include "common/files.h"

namespace ostrel {
namespace {

std::string RequestFile() { return EnvironmentValue("OSTREL_POWER_FILE"); }

}  // namespace

bool PowerRequestsTaken() { return !RequestFile().empty(); }

bool WritePowerRequest(bool restart) {
    return PowerRequestsTaken() &&
           ReplaceFile(RequestFile(), std::string_view(restart ? "restart\n" : "shutdown\n"));
}

}  // namespace ostrel
