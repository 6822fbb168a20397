// Writes one generated function.
#pragma once

#include <span>
#include <string>

#include "tools/translator/guest_code.h"

namespace translator {

// `name` comes with the set that the function belongs to. The entries are its start, then the
// others by address.
std::string WriteFunction(const std::string& name, std::span<const Block* const> entries);

}  // namespace translator
