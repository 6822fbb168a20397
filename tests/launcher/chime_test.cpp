#include "launcher/core/chime.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <gtest/gtest.h>
#include <numbers>
#include <span>

namespace launcher {
namespace {

constexpr int kRate = 44100;

// The strongest frequency, of all that a piano has.
double Pitch(std::span<const float> samples) {
    double best = 0, strongest = 0;
    for (int key = 1; key <= 88; ++key) {
        const double frequency = 440 * std::pow(2, (key - 49) / 12.0);
        std::complex<double> sum;
        for (size_t i = 0; i < samples.size(); ++i) {
            sum += std::polar<double>(samples[i], 2 * std::numbers::pi * frequency * i / kRate);
        }
        if (std::abs(sum) > strongest) {
            strongest = std::abs(sum);
            best = frequency;
        }
    }
    return best;
}

TEST(Chime, IsAnAWithAnEAbove) {
    const std::vector<float> samples = chime_samples(kRate, 0.35f);
    ASSERT_EQ(samples.size(), 27342u);
    const auto [low, high] = std::ranges::minmax(samples);
    EXPECT_NEAR(std::max(-low, high), 0.35, 1e-6);
    EXPECT_EQ(samples.back(), 0);
    const std::span all(samples);
    EXPECT_NEAR(Pitch(all.first(5700)), 880, 0.1);
    EXPECT_NEAR(Pitch(all.subspan(6000, 6000)), 1318.5, 0.1);
    EXPECT_TRUE(chime_samples(1, 1).empty());
}

}  // namespace
}  // namespace launcher
