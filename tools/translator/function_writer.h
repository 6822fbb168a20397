// Writes one generated function.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "tools/translator/guest_code.h"

namespace translator {

struct FunctionText {
    std::string name;                       // With the set that it belongs to.
    std::span<const Block* const> entries;  // Its start, then the others by address.
    bool loops = true;                      // May go back to its own start.
};

std::string WriteFunction(const FunctionText& function);

}  // namespace translator
