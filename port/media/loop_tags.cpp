#include "port/media/loop_tags.h"

#include <string>

#include "common/text.h"
#include "port/media/decoder.h"

namespace port {

void LoopTags::Read(std::string_view comment) {
    constexpr int64_t kLast = int64_t{1} << 48;  // So that a sum of two stays a number.
    const size_t equals = comment.find('=');
    if (equals == std::string_view::npos) return;
    const std::string name = ostrel::UpperCase(comment.substr(0, equals));
    const int64_t value =
        ostrel::LeadingNumber<int64_t>(comment.substr(equals + 1), -1, kLast).value_or(0);
    if (name == "LOOPSTART") {
        start = value;
    } else if (name == "LOOPEND") {
        end = value;
        length = -1;
    } else if (name == "LOOPLENGTH") {
        length = value;
        end = -1;
    }
}

void LoopTags::ApplyTo(Decoder& decoder) const {
    decoder.loopStart = start;
    decoder.loopEnd = length >= 0 && start >= 0 ? start + length : end;
}

}  // namespace port
