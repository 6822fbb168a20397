// The decoder of each format. Each gives null for what its library refuses.
#pragma once

#include "port/media/decoder.h"

namespace port {

std::unique_ptr<Decoder> OpenVorbis(const std::filesystem::path& path);
std::unique_ptr<Decoder> OpenFlac(const std::filesystem::path& path);
std::unique_ptr<Decoder> OpenWav(const std::filesystem::path& path);
// Also takes a FLAC with an MP3's tag before it.
std::unique_ptr<Decoder> OpenMp3(const std::filesystem::path& path);

}  // namespace port
