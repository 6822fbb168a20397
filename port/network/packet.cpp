#include "port/network/packet.h"

#include "common/text.h"

namespace port {

std::string CleanText(std::string_view text, size_t most) {
    std::string clean;
    for (const char letter : text) {
        if (letter >= ' ' && letter <= '~' && clean.size() < most) clean += letter;
    }
    return std::string(ostrel::Trim(clean));
}

}  // namespace port
