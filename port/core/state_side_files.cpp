#include "port/core/state_side_files.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <system_error>

#include "common/files.h"

namespace port {
namespace {

constexpr int kLongSide = 192;

struct Size {
    int width, height;
};

Size ThumbnailSize(int width, int height) {
    const float shape = static_cast<float>(width) / static_cast<float>(height);
    const int fittingHeight = static_cast<int>(kLongSide / shape + 0.5f);
    if (fittingHeight <= kLongSide) {
        return {std::min(width, kLongSide), std::clamp(fittingHeight, 1, height)};
    }
    const int fittingWidth = static_cast<int>(shape * kLongSide + 0.5f);
    return {std::clamp(fittingWidth, 1, width), std::min(height, kLongSide)};
}

struct Span {
    int from, to;

    // The source pixels that one of `parts` pixels covers, at least one.
    Span(int length, int part, int parts)
        : from(length * part / parts), to(std::max(length * (part + 1) / parts, from + 1)) {}
};

void AppendMean(std::vector<uint8_t>& out, const uint32_t* pixels, int stride, Span x, Span y) {
    uint32_t sums[3] = {};
    for (int row = y.from; row < y.to; ++row) {
        for (int column = x.from; column < x.to; ++column) {
            const uint32_t pixel = pixels[static_cast<size_t>(row) * stride + column];
            for (int channel = 0; channel < 3; ++channel)
                sums[channel] += pixel >> 8 * channel & 255;
        }
    }
    const uint32_t count = (x.to - x.from) * (y.to - y.from);
    for (const uint32_t sum : sums) out.push_back(static_cast<uint8_t>(sum / count));
}

std::vector<uint8_t> MakeThumbnail(const uint32_t* pixels, int width, int height, int stride) {
    const Size size = ThumbnailSize(width, height);
    std::vector<uint8_t> file(kStatePictureMagic, std::end(kStatePictureMagic) - 1);
    for (const int side : {size.width, size.height}) {
        file.push_back(static_cast<uint8_t>(side));
        file.push_back(static_cast<uint8_t>(side >> 8));
    }
    for (int row = 0; row < size.height; ++row) {
        for (int column = 0; column < size.width; ++column) {
            AppendMean(file, pixels, stride, Span(width, column, size.width),
                       Span(height, row, size.height));
        }
    }
    return file;
}

}  // namespace

bool WriteStateSideFiles(const std::string& statePath, std::string place, const uint32_t* pixels,
                         int width, int height, int stride) {
    using namespace std::chrono;
    std::replace(place.begin(), place.end(), '\n', ' ');
    const auto when = duration_cast<seconds>(system_clock::now().time_since_epoch()).count();
    const std::string info = "when=" + std::to_string(when) + "\nwhere=" + place + "\n";
    const bool informed = ostrel::ReplaceFile(statePath + kStateInfoEnding, info);

    const std::string picturePath = statePath + kStatePictureEnding;
    if (pixels == nullptr || width <= 0 || height <= 0) {
        std::error_code ignored;
        std::filesystem::remove(picturePath, ignored);
        return informed;
    }
    return ostrel::ReplaceFile(picturePath, MakeThumbnail(pixels, width, height, stride)) &&
           informed;
}

}  // namespace port
