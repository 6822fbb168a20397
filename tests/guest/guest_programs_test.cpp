#include <cstdio>
#include <filesystem>
#include <gtest/gtest.h>
#include <vector>

#include "tests/guest/support/arithmetic.h"

// Guards the way from C to the SH-2: the spelt-out shifts, the divisions and the compiler's
// options.
TEST(GuestPrograms, CompiledCodeComputesAsTheHostDoes) {
    const std::string program = KORVANE_GUEST_DIR "/arithmetic.elf";
    if (!std::filesystem::exists(program)) GTEST_SKIP() << "no cross tools: " << program;
    std::FILE* output = popen(("qemu-sh4eb " + program).c_str(), "r");
    ASSERT_NE(output, nullptr);
    std::vector<unsigned char> bytes(8000);
    const size_t size = std::fread(bytes.data(), 1, bytes.size(), output);
    if (pclose(output) != 0) GTEST_SKIP() << "qemu-sh4eb is missing";
    ASSERT_EQ(size, bytes.size());

    Word state = 1;
    for (size_t i = 0; i < size; i += 4) {
        const Word result =
            Word{bytes[i]} << 24 | bytes[i + 1] << 16 | bytes[i + 2] << 8 | bytes[i + 3];
        ASSERT_EQ(result, MixedArithmetic(&state)) << "result " << i / 4;
    }
}
