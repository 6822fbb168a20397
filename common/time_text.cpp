#include "common/time_text.h"

namespace ostrel {
namespace {

[[gnu::format(strftime, 1, 0)]] std::string DateText(const char* format, const std::tm* date) {
    char text[64];
    if (date == nullptr) return "";
    return {text, std::strftime(text, sizeof text, format, date)};
}

}  // namespace

std::string LocalTimeText(const char* format, std::time_t time) {
    std::tm date = {};
    return DateText(format, localtime_r(&time, &date));
}

std::string UtcTimeText(const char* format, std::time_t time) {
    std::tm date = {};
    return DateText(format, gmtime_r(&time, &date));
}

}  // namespace ostrel
