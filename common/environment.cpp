#include "common/environment.h"

#include <cstdlib>

namespace ostrel {

std::string EnvironmentValue(const char* name) {
    const char* const value = std::getenv(name);
    return value != nullptr ? value : "";
}

}  // namespace ostrel
