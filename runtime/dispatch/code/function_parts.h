// How the parts of a generated function hang together.
#pragma once

#include <cstdint>
#include <span>

#include "runtime/translated_code.h"

namespace trevask {

using FunctionParts = std::span<const FunctionEntry>;

// The part that begins at the offset, or null.
const FunctionEntry* PartAt(FunctionParts parts, int32_t offset);

// The same, looked for from another part on. Inline: the interpreter asks after every part, and
// most of them lead back to their own start or to one close behind.
inline const FunctionEntry* PartAt(FunctionParts parts, int32_t offset, const FunctionEntry& from) {
    const FunctionEntry *part = &from, *const end = parts.data() + parts.size();
    while (part != end && part->offset < offset) ++part;
    return part != end && part->offset == offset ? part : PartAt(parts, offset);
}

// The part that this one ends by calling, or null. Such a call stays inside the function, and so
// does the return from it.
const FunctionEntry* CalledInside(FunctionParts parts, const FunctionEntry& part);

// Whether the function comes to the part without the dispatcher.
bool IsReachedInside(FunctionParts parts, const FunctionEntry& part);

}  // namespace trevask
