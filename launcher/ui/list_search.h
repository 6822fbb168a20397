// Finding entries of a list by some words of them or by their initials.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ui {

// The letters and digits alone, in lower case.
std::string fold(std::string_view text);
// "Night Racer II" gives "nr2".
std::string initials(std::string_view text);

// The places of the entries in which every word of the query occurs, in English or translated.
std::vector<int> find_entries(const std::vector<std::string>& entries, std::string_view query);

}  // namespace ui
