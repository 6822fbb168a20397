// The texts in other languages, by the exact English ones. An English text stands once in a table,
// and its places for values stand in the translation too.
#pragma once

#include <span>

namespace ostrel::i18n {

struct Translation {
    const char* english;
    const char* translated;
};

extern const std::span<const Translation> kPortuguese, kSpanish;

}  // namespace ostrel::i18n
