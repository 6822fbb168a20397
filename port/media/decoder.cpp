#include "port/media/decoder.h"

#include <fstream>
#include <string_view>

#include "port/media/decoder_kinds.h"

namespace port {
namespace {

std::unique_ptr<Decoder> OpenByMark(std::string_view mark, const std::filesystem::path& path) {
    if (mark == "OggS") return OpenVorbis(path);
    if (mark == "fLaC") return OpenFlac(path);
    if (mark == "RIFF" || mark == "RF64") return OpenWav(path);
    return OpenMp3(path);  // Which may begin with anything.
}

}  // namespace

std::unique_ptr<Decoder> OpenDecoder(const std::filesystem::path& path) {
    char mark[4];
    if (!std::ifstream(path, std::ios::binary).read(mark, sizeof mark)) return nullptr;
    std::unique_ptr<Decoder> decoder = OpenByMark({mark, sizeof mark}, path);
    if (decoder && (decoder->rate == 0 || decoder->channels == 0)) return nullptr;
    return decoder;
}

}  // namespace port
