#pragma once

#include <string>

namespace support {

// The path of a program that was built from tests/guest/, such as "arithmetic.bin"; empty where the
// cross tools were missing, and then the test that needs it is skipped.
std::string GuestFile(const std::string& name);

}  // namespace support
