#include "common/translation_tables.h"

namespace ostrel::i18n {
namespace {

constexpr Translation kRows[] = {
    {"Controllers", "Controles", "Mandos"},
};

}  // namespace

const std::span<const Translation> kControllerTexts = kRows;

}  // namespace ostrel::i18n
