#include "tools/translator/function_writer.h"

#include <cstdarg>
#include <cstdio>
#include <optional>
#include <utility>
#include <vector>

#include "common/text.h"
#include "tools/translator/instruction_text.h"

namespace translator {
namespace {

using ostrel::Format;

constexpr uint32_t kVariables = kPr;  // The registers from here on stay in the record.

// What is known at a place on the way through a block.
struct Way {
    uint32_t spent = 0;            // Cycles since the last Spend.
    int loaded = -1;               // By the instruction before.
    bool holdsInterrupts = false;  // So did that instruction.
    bool unlooked = false;         // It may have raised one, and nobody has looked yet.
};

std::string FieldOf(uint32_t reg) {
    static constexpr const char* kFields[] = {"cpu.SR & 1", "cpu.SR >> 8 & 1", "cpu.SR >> 9 & 1",
                                              "cpu.MACL", "cpu.MACH"};
    return reg < kT ? Format("cpu.R[%u]", reg) : kFields[reg - kT];
}

// Puts the flags that a function has changed back beside the others.
std::string SaveFlags(const RegisterSet& written) {
    static constexpr struct {
        uint32_t reg, bit;
        const char* value;
    } kFlags[] = {{kT, 1, " | t"}, {kQ, 0x100, " | q << 8"}, {kM, 0x200, " | sign << 9"}};
    uint32_t mask = 0;
    std::string values;
    for (const auto& flag : kFlags) {
        if (!written[flag.reg]) continue;
        mask |= flag.bit;
        values += flag.value;
    }
    return mask == 0 ? "" : Format(" cpu.SR = (cpu.SR & ~0x%Xu)%s;", mask, values.c_str());
}

class Writer {
  public:
    explicit Writer(const FunctionText& written)
        : function(written), entries(written.entries), jumpedTo(entries.size()) {}

    std::string Write() {
        std::vector<std::string> bodies;
        for (uint32_t i = 0; i < entries.size(); ++i) {
            WriteEntry(i);
            bodies.push_back(std::exchange(text, ""));
        }
        WriteStart();
        for (uint32_t i = 0; i < entries.size(); ++i) {
            if (i > 0 || jumpedTo[i]) text += Format("at_%08X:\n", entries[i]->address);
            text += bodies[i];
        }
        if (leaves) text += "leave:\n    save();\n    return true;\n";
        return text + "}\n";
    }

  private:
    [[gnu::format(printf, 2, 3)]] void Line(const char* format, ...);
    void Statements(const std::string& statements) {
        if (!statements.empty()) Line("%s", statements.c_str());
    }
    void Close() {
        --depth;
        Line("}");
    }

    std::optional<uint32_t> EntryAt(uint32_t address) const {
        for (uint32_t i = 0; i < entries.size(); ++i) {
            if (entries[i]->address == address) return i;
        }
        return std::nullopt;
    }
    Statement Translate(Instruction instruction, const Site& site) {
        const Statement statement = TextOf(instruction, site);
        used |= statement.read | statement.written;
        written |= statement.written;
        usesSum |= statement.text.find("sum = ") != std::string::npos;
        return statement;
    }
    const char* Read(uint32_t reg) {
        used.set(reg);
        name = NameOf(reg);
        return name.c_str();
    }
    void Change(uint32_t reg) {
        used.set(reg);
        written.set(reg);
    }

    void WriteStart();
    void WriteEntry(uint32_t entry);
    void WriteInstruction(const Block& block, uint32_t i, Way& way);
    void WriteSlot(const Block& block, uint32_t branch, std::optional<uint32_t> pc, Way& way);
    void WriteConditional(const Block& block, uint32_t i, const Way& way);
    void WriteBranch(const Block& block, uint32_t i, Way way);
    void WriteJump(const Block& block, uint32_t i, Way way);
    void WriteCall(const Block& block, uint32_t i, Way way);

    bool CountsDown(const Block& block) const;
    void WriteCountDown(uint32_t entry);
    bool Waits(const Block& block, uint32_t branch) const;

    void WriteEnd(const char* pc, const Way& way);
    void Leave(const char* pc, const Way& way);
    void LeaveTo(uint32_t address, const Way& way);
    void Pause(uint32_t entry, const Way& way);
    void GoOn(uint32_t address, const Way& way);
    void BranchTo(const Block& block, uint32_t branch, uint32_t target, const Way& way);
    void JumpTo(uint32_t entry);

    const FunctionText& function;
    const std::span<const Block* const> entries;
    std::vector<bool> jumpedTo;
    std::string text, name;
    size_t depth = 1;
    RegisterSet used, written;
    bool usesSum = false, leaves = false, comesBack = false;
};

// A line that opens a brace indents those after it.
void Writer::Line(const char* format, ...) {
    char line[400];
    va_list values;
    va_start(values, format);
    std::vsnprintf(line, sizeof line, format, values);
    va_end(values);
    text += std::string(4 * depth, ' ') + line;
    if (text.back() == '{') ++depth;
    text += '\n';
}

void Writer::WriteStart() {
    const bool hasEntries = entries.size() > 1;
    text = Format("bool %s(SH2& cpu, uint64_t deadline, uint32_t%s) {\n", function.name.c_str(),
                  hasEntries ? " entry" : "");
    Line("TranslatedRun run(cpu, deadline, 0x%08X);", entries[0]->address);

    std::string saves, loads;
    for (uint32_t reg = 0; reg < kVariables; ++reg) {
        if (!used[reg]) continue;
        const std::string variable = NameOf(reg), field = FieldOf(reg);
        Line("uint32_t %s = %s;", variable.c_str(), field.c_str());
        loads += " " + variable + " = " + field + ";";
        const bool flag = reg >= kT && reg <= kM;
        if (written[reg] && !flag) saves += " " + field + " = " + variable + ";";
    }
    saves += SaveFlags(written);
    if (usesSum) Line("uint64_t sum;");
    text += "    const auto save = [&]() __attribute__((always_inline)) {" + saves + " };\n";
    if (comesBack) {
        text += "    const auto load = [&]() __attribute__((always_inline)) {" + loads + " };\n";
    }
    if (!hasEntries) return;
    Line("switch (entry) {");
    for (uint32_t i = 1; i < entries.size(); ++i) {
        Line("case %u: goto at_%08X;", i, entries[i]->address);
    }
    Close();
}

void Writer::WriteEntry(uint32_t entry) {
    const Block& block = *entries[entry];
    Way way;
    uint32_t i = 0;
    if (CountsDown(block)) {
        WriteCountDown(entry);
        i = 2;
    }
    for (uint32_t branch = i; branch < block.Length(); ++branch) {
        if (Waits(block, branch)) Line("run.StartWaiting();");
    }
    for (; i < block.Length(); ++i) {
        // Where another entry has the same code from here on, it does the rest.
        const auto rest = EntryAt(block.AddressOf(i));
        if (i > 0 && rest && entries[*rest]->End() == block.End()) break;
        const Op op = block.At(i).Kind();
        if (EndsBlock(op)) return WriteBranch(block, i, way);
        if (IsConditional(op)) {
            WriteConditional(block, i, way);
            way = {way.spent + block.At(i).Cycles()};
        } else {
            WriteInstruction(block, i, way);
        }
    }
    GoOn(block.AddressOf(i), way);
}

void Writer::WriteInstruction(const Block& block, uint32_t i, Way& way) {
    const uint32_t address = block.AddressOf(i);
    const Statement statement = Translate(block.At(i), {block.address, address + 4, way.spent});
    way = {way.spent + block.At(i).Cycles(), statement.loaded, statement.holdsInterrupts};
    Statements(statement.text);
    if (!statement.TouchesMemory()) return;
    Line("if (%s) {", statement.mayInterrupt ? "cpu.irqPending" : statement.access.c_str());
    LeaveTo(address + 2, way);
    Close();
}

void Writer::WriteSlot(const Block& block, uint32_t branch, std::optional<uint32_t> pc, Way& way) {
    way.spent += block.At(branch).Cycles();
    const Instruction slot = block.At(branch + 1);
    const Statement statement = Translate(slot, {block.address, pc, way.spent});
    Statements(statement.text);
    if (!statement.access.empty()) Line("%s;", statement.access.c_str());
    way = {way.spent + slot.Cycles(), statement.loaded, statement.holdsInterrupts,
           statement.TouchesMemory()};
}

void Writer::WriteConditional(const Block& block, uint32_t i, const Way& way) {
    const Op op = block.At(i).Kind();
    const uint32_t target = BranchTarget(block, i);
    Line("if (%s %s 0) {", Read(kT), op == Op::Bt || op == Op::BtS ? "!=" : "==");
    Way taken = {way.spent};
    if (IsDelayedBranch(op)) {
        Line("cpu.delayTarget = run.At(0x%08X);", target);
        WriteSlot(block, i, target + 2, taken);
    } else {
        taken.spent += block.At(i).Cycles();
    }
    BranchTo(block, i, target, taken);
    Close();
}

void Writer::WriteBranch(const Block& block, uint32_t i, Way way) {
    const Op op = block.At(i).Kind();
    if (IsCall(op)) return WriteCall(block, i, way);
    if (op != Op::Bra) return WriteJump(block, i, way);
    const uint32_t target = BranchTarget(block, i);
    Line("cpu.delayTarget = run.At(0x%08X);", target);
    WriteSlot(block, i, target + 2, way);
    BranchTo(block, i, target, way);
}

// Targets that only the running program knows.
void Writer::WriteJump(const Block& block, uint32_t i, Way way) {
    const Instruction branch = block.At(i);
    Line("{");
    if (branch.Kind() == Op::Braf) {
        const uint32_t base = block.AddressOf(i) + 4;
        Line("const uint32_t target = run.At(0x%08X) + %s;", base, Read(branch.N()));
    } else if (branch.Kind() == Op::Jmp) {
        Line("const uint32_t target = %s;", Read(branch.N()));
    } else if (branch.Kind() == Op::Rte) {
        for (const uint32_t reg : {15u, 0u + kT, 0u + kQ, 0u + kM}) Change(reg);
        Line("const uint32_t target = run.Read<uint32_t>(r15, %u);", way.spent);
        Line("run.SetStatus(run.Read<uint32_t>(r15 + 4, %u));", way.spent);
        Line("r15 = r15 + 8; t = cpu.SR & 1; q = cpu.SR >> 8 & 1; sign = cpu.SR >> 9;");
    } else {
        Line("const uint32_t target = cpu.PR;");
    }
    Line("cpu.delayTarget = target;");
    WriteSlot(block, i, std::nullopt, way);
    Leave("target", way);
    Close();
}

void Writer::WriteCall(const Block& block, uint32_t i, Way way) {
    const Instruction branch = block.At(i);
    const uint32_t back = block.AddressOf(i) + 4;
    std::optional<uint32_t> pc;
    Line("{");
    if (branch.Kind() == Op::Bsr) {
        const uint32_t target = BranchTarget(block, i);
        Line("const uint32_t target = run.At(0x%08X);", target);
        pc = target + 2;
    } else if (branch.Kind() == Op::Bsrf) {
        Line("const uint32_t target = run.At(0x%08X) + %s;", back, Read(branch.N()));
    } else {
        Line("const uint32_t target = %s;", Read(branch.N()));
    }
    Line("cpu.PR = run.At(0x%08X);", back);
    Line("cpu.delayTarget = target;");
    WriteSlot(block, i, pc, way);
    WriteEnd("target", way);
    Line("save();");
    if (const auto next = EntryAt(back)) {
        comesBack = true;
        Line("if (!run.Call(%u, 0x%08X)) return false;", *next, back);
        Line("load();");
        JumpTo(*next);
    } else {
        Line("return Call(cpu, deadline, -1, run.At(0x%08X));", back);
    }
    Close();
}

// DT and a BF back to it take their time at once.
bool Writer::CountsDown(const Block& block) const {
    return function.loops && block.Length() >= 2 && block.At(0).Kind() == Op::Dt &&
           block.At(1).Kind() == Op::Bf && BranchTarget(block, 1) == block.address;
}

void Writer::WriteCountDown(uint32_t entry) {
    const uint32_t n = entries[entry]->At(0).N();
    Change(n);
    Change(kT);
    Line("run.CountDown(r%u);", n);
    Line("t = r%u == 0;", n);
    Line("if (t == 0) {");
    Pause(entry, {});
    Close();
}

// Whether the branch closes a loop that goes round without change: one that stores nothing, and
// reads nothing that it changes later.
bool Writer::Waits(const Block& block, uint32_t branch) const {
    const Op op = block.At(branch).Kind();
    if (!function.loops || !(IsConditional(op) || op == Op::Bra)) return false;
    if (BranchTarget(block, branch) != block.address) return false;
    RegisterSet read, changed;
    const auto repeats = [&](uint32_t i) {
        const Instruction instruction = block.At(i);
        if (trevask::machine::IllegalInSlot(instruction.Kind())) return false;
        const Statement statement = TextOf(instruction, {block.address, block.address, 0});
        read |= statement.read & ~changed;
        changed |= statement.written;
        return !statement.mayInterrupt && !statement.access.starts_with("run.Store");
    };
    for (uint32_t i = 0; i < branch; ++i) {
        if (!repeats(i)) return false;
    }
    if (IsConditional(op) && !changed[kT]) read.set(kT);
    if (IsDelayedBranch(op) && !repeats(branch + 1)) return false;
    return (read & changed).none();
}

void Writer::WriteEnd(const char* pc, const Way& way) {
    const std::string loaded = way.loaded < 0 ? "" : Format(", %d", way.loaded);
    Line("run.Leave(%s, %u%s);", pc, way.spent, loaded.c_str());
    if (way.holdsInterrupts) Line("cpu.acceptIrq = 0;");
}

void Writer::Leave(const char* pc, const Way& way) {
    WriteEnd(pc, way);
    Line("goto leave;");
    leaves = true;
}

void Writer::LeaveTo(uint32_t address, const Way& way) {
    Leave(Format("run.At(0x%08X)", address).c_str(), way);
}

// Stops where the function can be taken up again.
void Writer::Pause(uint32_t entry, const Way& way) {
    Line("cpu.resumeEntry = %u;", entry + 1);
    LeaveTo(entries[entry]->address, way);
}

// In a straight line.
void Writer::GoOn(uint32_t address, const Way& way) {
    const auto entry = EntryAt(address);
    if (!entry) return LeaveTo(address, way);
    Line("run.Spend(%u);", way.spent);
    JumpTo(*entry);
}

void Writer::BranchTo(const Block& block, uint32_t branch, uint32_t target, const Way& way) {
    const auto entry = EntryAt(target);
    if (!entry || !function.loops) return LeaveTo(target, way);
    Line("run.Spend(%u);", way.spent);
    if (Waits(block, branch)) Line("run.GoOnWaiting(%u);", way.spent);
    const bool backward = target <= block.AddressOf(branch);
    if (backward || way.unlooked) {
        Line("if (%s%s%s) {", backward ? "run.Late()" : "", backward && way.unlooked ? " || " : "",
             way.unlooked ? "cpu.irqPending" : "");
        Pause(*entry, {0, way.loaded, way.holdsInterrupts});
        Close();
    }
    JumpTo(*entry);
}

void Writer::JumpTo(uint32_t entry) {
    jumpedTo[entry] = true;
    Line("goto at_%08X;", entries[entry]->address);
}

}  // namespace

std::string WriteFunction(const FunctionText& function) { return Writer(function).Write(); }

}  // namespace translator
