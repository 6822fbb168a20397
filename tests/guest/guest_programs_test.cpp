#include <filesystem>
#include <gtest/gtest.h>
#include <string>

#include "tests/guest/support/arithmetic.h"
#include "tests/support/guest_program.h"

// Guards the way from C to the SH-2: the compiler's plugin and options, and what its code calls.
TEST(GuestPrograms, CompiledCodeComputesAsTheHostDoes) {
    const std::string program = KORVANE_GUEST_DIR "/arithmetic.elf";
    if (!std::filesystem::exists(program)) GTEST_SKIP() << "no cross tools: " << program;
    const auto output = support::OutputOf("qemu-sh4eb '" + program + "'");
    if (!output) GTEST_SKIP() << "qemu-sh4eb is missing";
    ASSERT_EQ(output->size(), 8000u);

    Word state = 1;
    for (size_t i = 0; i < output->size(); i += 4) {
        Word result = 0;
        for (size_t k = 0; k < 4; ++k)
            result = result << 8 | static_cast<unsigned char>((*output)[i + k]);
        ASSERT_EQ(result, MixedArithmetic(&state)) << "result " << i / 4;
    }
}
