#include "runtime/machine/sh2_opcodes.h"

#include <algorithm>
#include <cctype>
#include <gtest/gtest.h>
#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "common/files.h"
#include "tests/support/guest_program.h"

namespace trevask::machine {
namespace {

// What all opcodes of one kind have in common: "mov.l @(4,r3),r0" becomes "mov.l @(N,R),R".
std::string Shape(const std::string& instruction) {
    const std::string text = instruction.substr(0, instruction.find('!'));
    const auto digitAt = [&text](size_t i) { return i < text.size() && std::isdigit(text[i]); };
    std::string shape;
    for (size_t i = 0; i < text.size();) {
        const size_t end = std::min(text.find_first_of(" \t,@()#+-", i), text.size());
        if (end == i) {
            const bool ofNumber =
                (text[i] == '-' || text[i] == '#') && (digitAt(i + 1) || text[i + 1] == '-');
            if (!ofNumber && text[i] != ' ') shape += text[i];
            ++i;
            continue;
        }
        shape += digitAt(i)                         ? "N"
                 : text[i] == 'r' && digitAt(i + 1) ? "R"
                                                    : text.substr(i, end - i);
        i = end;
    }
    return shape;
}

// The disassembly of every word in turn; empty where there is no disassembler.
std::vector<std::string> Disassemble() {
    std::vector<uint8_t> words;
    for (uint32_t word = 0; word < 0x10000; ++word) {
        words.push_back(static_cast<uint8_t>(word >> 8));
        words.push_back(static_cast<uint8_t>(word));
    }
    const ostrel::TemporaryFile file("opcodes");
    if (!ostrel::ReplaceFile(file.Path(), words)) return {};
    const auto listing = support::OutputOf("sh-elf-objdump -b binary -m sh2 -EB -z -D '" +
                                           file.Path().string() + "' 2>/dev/null");
    std::vector<std::string> instructions;
    if (!listing) return instructions;
    std::istringstream lines(*listing);
    for (std::string line; std::getline(lines, line);) {
        // "   4c:\t00 26       \tmov.l ..."
        const size_t text = line.find('\t', line.find('\t') + 1);
        if (text != std::string::npos) instructions.push_back(line.substr(text + 1));
    }
    return instructions;
}

TEST(Sh2Opcodes, AgreeWithTheDisassembler) {
    const std::vector<std::string> instructions = Disassemble();
    if (instructions.empty()) GTEST_SKIP() << "sh-elf-objdump is missing";
    ASSERT_EQ(instructions.size(), 0x10000u);

    std::map<std::string, int> kinds;
    std::map<int, std::string> shapes;
    int undefined = 0;
    for (uint32_t word = 0; word < 0x10000; ++word) {
        const std::string& instruction = instructions[word];
        const bool illegal = g_opKinds[word] == static_cast<int>(Op::Illegal);
        ASSERT_EQ(illegal, instruction.rfind(".word", 0) == 0) << std::hex << word;
        undefined += illegal;
        if (illegal) continue;
        const std::string shape = Shape(instruction);
        const int kind = g_opKinds[word];
        ASSERT_EQ(kinds.try_emplace(shape, kind).first->second, kind) << shape;
        ASSERT_EQ(shapes.try_emplace(kind, shape).first->second, shape) << std::hex << word;
    }
    EXPECT_EQ(undefined, 11784);
    EXPECT_EQ(kinds.size(), static_cast<size_t>(Op::Illegal));
}

}  // namespace
}  // namespace trevask::machine
