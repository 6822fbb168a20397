// The one serialiser of the machine's state: save-state files, reset points, rollback and
// run-ahead.
#pragma once

#include <cstdint>
#include <cstring>
#include <type_traits>
#include <vector>

namespace trevask {

// A component's Serialize visits its fields in a fixed order; the archive's direction decides
// whether they are stored or read back. A read that does not fit leaves its target alone and clears
// `ok`. The operations are inline: online play saves a whole state every frame.
struct Archive {
    std::vector<uint8_t>* data = nullptr;
    uint64_t pos = 0;
    bool saving = false;
    bool ok = true;

    static Archive Saving(std::vector<uint8_t>& stream) { return {&stream, 0, true, true}; }
    static Archive Loading(std::vector<uint8_t>& stream) { return {&stream, 0, false, true}; }

    void Bytes(void* bytes, uint64_t count) {
        if (saving) {
            const auto* from = static_cast<const uint8_t*>(bytes);
            data->insert(data->end(), from, from + count);
        } else if (count > data->size() - pos) {
            ok = false;
        } else if (count != 0) {
            std::memcpy(bytes, data->data() + pos, count);
            pos += count;
        }
    }

    template <typename T>
    void Value(T& value) {
        static_assert(std::is_trivially_copyable_v<T>);
        if constexpr (std::is_same_v<T, bool>) {
            uint8_t byte = value;
            Bytes(&byte, 1);
            if (!saving) value = byte != 0;
        } else {
            Bytes(&value, sizeof value);
        }
    }

    void Tag(uint32_t tag) {
        uint32_t stored = tag;
        Bytes(&stored, sizeof stored);
        if (stored != tag) ok = false;
    }

    template <typename T>
    void Vector(std::vector<T>& items) {
        static_assert(std::is_trivially_copyable_v<T>);
        uint64_t count = items.size();
        Value(count);
        if (saving) {
            Bytes(items.data(), count * sizeof(T));
        } else if (!ok || count > (data->size() - pos) / sizeof(T)) {
            ok = false;
        } else {
            items.resize(count);
            Bytes(items.data(), count * sizeof(T));
        }
    }
};

void SerializeBytes(Archive& archive, std::vector<uint8_t>& bytes);

// A memory of fixed size, in the same stream form as a vector; a stored length that is not the
// memory's own clears `ok` and changes nothing.
void SerializeMemory(Archive& archive, uint8_t* bytes, uint64_t size);

}  // namespace trevask
