#include "common/translation_tables.h"

namespace ostrel::i18n {
namespace {

constexpr Translation kRows[] = {
    {"Join a match", "Entrar em uma partida", "Unirse a una partida"},
};

}  // namespace

const std::span<const Translation> kOnlineTexts = kRows;

}  // namespace ostrel::i18n
