#include "common/translation_tables.h"

namespace ostrel::i18n {
namespace {

constexpr Translation kRows[] = {
    {"Check now", "Verificar agora", "Comprobar ahora"},
};

}  // namespace

const std::span<const Translation> kUpdateTexts = kRows;

}  // namespace ostrel::i18n
