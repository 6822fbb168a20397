#pragma once

#include <cstdint>
#include <span>

namespace ostrel {

// The programs' icon, which also stands for the game: a PNG file.
extern const std::span<const uint8_t> kIconPng;

}  // namespace ostrel
