// Points in time as text, in strftime's formats. Empty when there is no such date.
#pragma once

#include <ctime>
#include <string>

namespace ostrel {

[[gnu::format(strftime, 1, 0)]] std::string LocalTimeText(const char* format, std::time_t time);
[[gnu::format(strftime, 1, 0)]] std::string UtcTimeText(const char* format, std::time_t time);

}  // namespace ostrel
