#include "tests/support/guest_file.h"

#include <filesystem>

namespace support {

std::string GuestFile(const std::string& name) {
    const std::string path = KORVANE_GUEST_DIR "/" + name;
    return std::filesystem::exists(path) ? path : std::string();
}

}  // namespace support
