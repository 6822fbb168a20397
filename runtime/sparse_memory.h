// A vector for large tables that are nearly empty.
#pragma once

#include <cstddef>
#include <cstdlib>
#include <new>
#include <type_traits>
#include <vector>

namespace trevask {

// The host gives zeroed memory page by page, when it is first written to.
template <typename T>
struct ZeroedMemory {
    static_assert(std::is_trivially_copyable_v<T>);
    using value_type = T;

    T* allocate(size_t count) {
        void* const memory = std::calloc(count, sizeof(T));
        if (!memory) throw std::bad_alloc();
        return static_cast<T*>(memory);
    }
    void deallocate(T* memory, size_t) { std::free(memory); }
    // New elements are zeros already.
    void construct(T*) {}

    bool operator==(const ZeroedMemory&) const = default;
};

// Made with its final size, which it keeps.
template <typename T>
using SparseVector = std::vector<T, ZeroedMemory<T>>;

}  // namespace trevask
