// The comments of an Ogg Vorbis file.
#pragma once

#include <filesystem>

#include "port/media/loop_tags.h"

namespace port {

// False when they are damaged.
bool ReadVorbisComments(const std::filesystem::path& path, LoopTags& tags);

}  // namespace port
