#include <cstdint>
#include <cstdio>

#include "runtime/machine/machine.h"
#include "runtime/machine/sh2.h"
#include "runtime/machine/sh2_memory.h"

namespace trevask::machine {
namespace {

constexpr uint32_t kT = 1, kS = 2, kQ = 0x100, kM = 0x200;  // In SR.
constexpr uint32_t kInterruptCycles = 9;

constexpr uint32_t SignedByte(uint32_t value) {
    return static_cast<uint32_t>(static_cast<int8_t>(value));
}
constexpr uint32_t SignedWord(uint32_t value) {
    return static_cast<uint32_t>(static_cast<int16_t>(value));
}
constexpr int32_t Signed(uint32_t value) { return static_cast<int32_t>(value); }

uint64_t Accumulator(const SH2& cpu) { return uint64_t{cpu.MACH} << 32 | cpu.MACL; }
void SetAccumulator(SH2& cpu, uint64_t value) {
    cpu.MACL = static_cast<uint32_t>(value);
    cpu.MACH = static_cast<uint32_t>(value >> 32);
}

void SetT(SH2& cpu, bool value) { cpu.SR = (cpu.SR & ~kT) | value; }

void SetStatus(SH2& cpu, uint32_t value) {
    cpu.SR = value & kStatusMask;
    cpu.irqPending = (cpu.SR >> 4 & 15) < cpu.pendingLevel;
}

void DivideStep(SH2& cpu, uint32_t& n, uint32_t m) {
    const uint32_t top = n >> 31;
    const uint32_t shifted = n << 1 | (cpu.SR & kT);
    const bool q = cpu.SR & kQ, sign = cpu.SR & kM;
    uint32_t carry;
    if (q == sign) {
        n = shifted - m;
        carry = shifted < m;
    } else {
        n = shifted + m;
        carry = n < m;
    }
    const bool newQ = sign ^ top ^ carry;
    cpu.SR = (cpu.SR & ~(kQ | kT)) | (newQ ? kQ : 0) | (newQ == sign);
}

void MultiplyAddWord(SH2& cpu, int32_t product) {
    if (!(cpu.SR & kS))
        return SetAccumulator(cpu, Accumulator(cpu) + static_cast<uint64_t>(int64_t{product}));
    const int64_t sum = int64_t{Signed(cpu.MACL)} + product;
    const int32_t kept = static_cast<int32_t>(sum < INT32_MIN   ? INT32_MIN
                                              : sum > INT32_MAX ? INT32_MAX
                                                                : sum);
    cpu.MACL = static_cast<uint32_t>(kept);
    cpu.MACH |= kept != sum;
}

void MultiplyAddLong(SH2& cpu, int64_t product) {
    const auto before = static_cast<int64_t>(Accumulator(cpu));
    if (!(cpu.SR & kS))
        return SetAccumulator(cpu, Accumulator(cpu) + static_cast<uint64_t>(product));
    constexpr int64_t kLimit = int64_t{1} << 47;
    int64_t sum;
    // A sum of two numbers that leaves 64 bits has both their signs.
    if (__builtin_add_overflow(before, product, &sum)) sum = product < 0 ? INT64_MIN : INT64_MAX;
    sum = sum < -kLimit ? -kLimit : sum >= kLimit ? kLimit - 1 : sum;
    SetAccumulator(cpu, static_cast<uint64_t>(sum));
}

bool AnyByteEqual(uint32_t a, uint32_t b) {
    const uint32_t x = a ^ b;
    return !(x & 0xFF) || !(x & 0xFF00) || !(x & 0xFF0000) || !(x & 0xFF000000);
}

[[gnu::cold, gnu::noinline]] void TakeIllegal(SH2& cpu, uint16_t opcode, bool inSlot) {
    static int messagesLeft = 8;
    if (messagesLeft > 0) {
        --messagesLeft;
        std::fprintf(stderr, "%s CPU: illegal instruction %04X at %08X\n",
                     cpu.master ? "master" : "slave", opcode, cpu.PC);
    }
    cpu.EnterException(inSlot ? 6 : 4, cpu.PC);
}

inline uint16_t Fetch(SH2& cpu) {
    const uint32_t pc = cpu.PC;
    if (cpu.fetchHost && pc - cpu.fetchBase < cpu.fetchSize)
        return Load16(cpu.fetchHost + (pc - cpu.fetchBase));
    if (InHighRam(pc)) return Load16(&cpu.machine.highRam[pc & 0xFFFFE]);
    return cpu.machine.BusRead16(pc & 0x07FFFFFE);
}

}  // namespace

void SH2::Execute(uint16_t opcode) {
    const uint32_t pc = PC;
    const bool inSlot = inDelaySlot;
    uint32_t next = inSlot ? delayTarget : pc + 2;
    inDelaySlot = 0;

    uint32_t& n = R[opcode >> 8 & 15];
    uint32_t& m = R[opcode >> 4 & 15];
    const uint32_t imm = opcode & 0xFF;
    const uint32_t disp = opcode & 15;
    const auto pcBase = [&] { return inSlot ? delayTarget + 2 : pc + 4; };
    const auto branch = [&](uint32_t target) {
        inDelaySlot = 1;
        delayTarget = target;
    };
    const auto call = [&](uint32_t target) {
        if (g_probeCalls) [[unlikely]]
            ProbeCall(*this, target);
        PR = pc + 4;
        branch(target);
    };
    const uint32_t near = pc + 4 + 2 * SignedByte(imm);
    const uint32_t far = pc + 4 + 2 * static_cast<uint32_t>(Signed(uint32_t{opcode} << 20) >> 20);
    const auto pop = [&] {
        const uint32_t value = Load<uint32_t>(*this, n);
        return value;
    };

    switch (static_cast<Op>(g_opKinds[opcode])) {
        case Op::Nop: break;
        case Op::Sleep:
            sleeping = inSlot ? 2 : 1;
            if (!inSlot) next = pc;
            break;

        case Op::Mov: n = m; break;
        case Op::MovBLoad: n = SignedByte(Load<uint8_t>(*this, m)); break;
        case Op::MovWLoad: n = SignedWord(Load<uint16_t>(*this, m)); break;
        case Op::MovLLoad: n = Load<uint32_t>(*this, m); break;
        case Op::MovBLoadR0: n = SignedByte(Load<uint8_t>(*this, m + R[0])); break;
        case Op::MovWLoadR0: n = SignedWord(Load<uint16_t>(*this, m + R[0])); break;
        case Op::MovLLoadR0: n = Load<uint32_t>(*this, m + R[0]); break;
        case Op::MovBLoadDisp: R[0] = SignedByte(Load<uint8_t>(*this, m + disp)); break;
        case Op::MovWLoadDisp: R[0] = SignedWord(Load<uint16_t>(*this, m + 2 * disp)); break;
        case Op::MovLLoadDisp: n = Load<uint32_t>(*this, m + 4 * disp); break;
        case Op::MovBLoadGbr: R[0] = SignedByte(Load<uint8_t>(*this, GBR + imm)); break;
        case Op::MovWLoadGbr: R[0] = SignedWord(Load<uint16_t>(*this, GBR + 2 * imm)); break;
        case Op::MovLLoadGbr: R[0] = Load<uint32_t>(*this, GBR + 4 * imm); break;

        case Op::MovBPush: {
            const uint32_t value = m;
            n -= 1;
            Store(*this, n, static_cast<uint8_t>(value));
            break;
        }
        case Op::MovWPush: {
            const uint32_t value = m;
            n -= 2;
            Store(*this, n, static_cast<uint16_t>(value));
            break;
        }
        case Op::MovLPush: {
            const uint32_t value = m;
            n -= 4;
            Store(*this, n, value);
            break;
        }
        case Op::MovBPop: {
            const uint32_t value = SignedByte(Load<uint8_t>(*this, m));
            m += 1;
            n = value;
            break;
        }
        case Op::MovWPop: {
            const uint32_t value = SignedWord(Load<uint16_t>(*this, m));
            m += 2;
            n = value;
            break;
        }
        case Op::MovLPop: {
            const uint32_t value = Load<uint32_t>(*this, m);
            m += 4;
            n = value;
            break;
        }
        case Op::MovBStore: Store(*this, n, static_cast<uint8_t>(m)); break;
        case Op::MovWStore: Store(*this, n, static_cast<uint16_t>(m)); break;
        case Op::MovLStore: Store(*this, n, m); break;
        case Op::MovBStoreR0: Store(*this, n + R[0], static_cast<uint8_t>(m)); break;
        case Op::MovWStoreR0: Store(*this, n + R[0], static_cast<uint16_t>(m)); break;
        case Op::MovLStoreR0: Store(*this, n + R[0], m); break;
        case Op::MovBStoreDisp: Store(*this, m + disp, static_cast<uint8_t>(R[0])); break;
        case Op::MovWStoreDisp: Store(*this, m + 2 * disp, static_cast<uint16_t>(R[0])); break;
        case Op::MovLStoreDisp: Store(*this, n + 4 * disp, m); break;
        case Op::MovBStoreGbr: Store(*this, GBR + imm, static_cast<uint8_t>(R[0])); break;
        case Op::MovWStoreGbr: Store(*this, GBR + 2 * imm, static_cast<uint16_t>(R[0])); break;
        case Op::MovLStoreGbr: Store(*this, GBR + 4 * imm, R[0]); break;

        case Op::MovImm: n = SignedByte(imm); break;
        case Op::MovWPc: n = SignedWord(Load<uint16_t>(*this, pcBase() + 2 * imm)); break;
        case Op::MovLPc: n = Load<uint32_t>(*this, (pcBase() & ~3u) + 4 * imm); break;
        case Op::Mova: R[0] = (pcBase() & ~3u) + 4 * imm; break;
        case Op::Movt: n = SR & kT; break;
        case Op::Clrt: SetT(*this, false); break;
        case Op::Sett: SetT(*this, true); break;

        case Op::ExtuB: n = m & 0xFF; break;
        case Op::ExtuW: n = m & 0xFFFF; break;
        case Op::ExtsB: n = SignedByte(m); break;
        case Op::ExtsW: n = SignedWord(m); break;
        case Op::SwapB: n = (m & 0xFFFF0000) | (m & 0xFF) << 8 | (m >> 8 & 0xFF); break;
        case Op::SwapW: n = m << 16 | m >> 16; break;
        case Op::Xtrct: n = m << 16 | n >> 16; break;

        case Op::LdcGbr:
            GBR = n;
            acceptIrq = 0;
            break;
        case Op::LdcSr:
            SetStatus(*this, n);
            acceptIrq = 0;
            break;
        case Op::LdcVbr:
            VBR = n;
            acceptIrq = 0;
            break;
        case Op::LdsMach:
            MACH = n;
            acceptIrq = 0;
            break;
        case Op::LdsMacl:
            MACL = n;
            acceptIrq = 0;
            break;
        case Op::LdsPr:
            PR = n;
            acceptIrq = 0;
            break;
        case Op::StcGbr:
            n = GBR;
            acceptIrq = 0;
            break;
        case Op::StcSr:
            n = SR;
            acceptIrq = 0;
            break;
        case Op::StcVbr:
            n = VBR;
            acceptIrq = 0;
            break;
        case Op::StsMach:
            n = MACH;
            acceptIrq = 0;
            break;
        case Op::StsMacl:
            n = MACL;
            acceptIrq = 0;
            break;
        case Op::StsPr:
            n = PR;
            acceptIrq = 0;
            break;
        case Op::LdcLGbr:
            GBR = pop();
            n += 4;
            acceptIrq = 0;
            break;
        case Op::LdcLSr:
            SetStatus(*this, pop());
            n += 4;
            acceptIrq = 0;
            break;
        case Op::LdcLVbr:
            VBR = pop();
            n += 4;
            acceptIrq = 0;
            break;
        case Op::LdsLMach:
            MACH = pop();
            n += 4;
            acceptIrq = 0;
            break;
        case Op::LdsLMacl:
            MACL = pop();
            n += 4;
            acceptIrq = 0;
            break;
        case Op::LdsLPr:
            PR = pop();
            n += 4;
            acceptIrq = 0;
            break;
        case Op::StcLGbr:
            n -= 4;
            Store(*this, n, GBR);
            acceptIrq = 0;
            break;
        case Op::StcLSr:
            n -= 4;
            Store(*this, n, SR);
            acceptIrq = 0;
            break;
        case Op::StcLVbr:
            n -= 4;
            Store(*this, n, VBR);
            acceptIrq = 0;
            break;
        case Op::StsLMach:
            n -= 4;
            Store(*this, n, MACH);
            acceptIrq = 0;
            break;
        case Op::StsLMacl:
            n -= 4;
            Store(*this, n, MACL);
            acceptIrq = 0;
            break;
        case Op::StsLPr:
            n -= 4;
            Store(*this, n, PR);
            acceptIrq = 0;
            break;

        case Op::Add: n += m; break;
        case Op::AddImm: n += SignedByte(imm); break;
        case Op::Addc: {
            const uint64_t sum = uint64_t{n} + m + (SR & kT);
            n = static_cast<uint32_t>(sum);
            SetT(*this, sum >> 32);
            break;
        }
        case Op::Addv: {
            const uint32_t sum = n + m;
            const bool over = ((n ^ sum) & (m ^ sum)) >> 31;
            n = sum;
            SetT(*this, over);
            break;
        }
        case Op::And: n &= m; break;
        case Op::AndImm: R[0] &= imm; break;
        case Op::AndB: {
            const uint32_t a = GBR + R[0];
            Store(*this, a, static_cast<uint8_t>(Load<uint8_t>(*this, a) & imm));
            break;
        }
        case Op::Neg: n = 0 - m; break;
        case Op::Negc: {
            const uint64_t d = 0 - uint64_t{m} - (SR & kT);
            n = static_cast<uint32_t>(d);
            SetT(*this, d >> 63);
            break;
        }
        case Op::Not: n = ~m; break;
        case Op::Or: n |= m; break;
        case Op::OrImm: R[0] |= imm; break;
        case Op::OrB: {
            const uint32_t a = GBR + R[0];
            Store(*this, a, static_cast<uint8_t>(Load<uint8_t>(*this, a) | imm));
            break;
        }
        case Op::Rotcl: {
            const uint32_t out = n >> 31;
            n = n << 1 | (SR & kT);
            SetT(*this, out);
            break;
        }
        case Op::Rotcr: {
            const uint32_t out = n & 1;
            n = n >> 1 | (SR & kT) << 31;
            SetT(*this, out);
            break;
        }
        case Op::Rotl:
            SetT(*this, n >> 31);
            n = n << 1 | n >> 31;
            break;
        case Op::Rotr:
            SetT(*this, n & 1);
            n = n >> 1 | n << 31;
            break;
        case Op::Shal:
        case Op::Shll:
            SetT(*this, n >> 31);
            n <<= 1;
            break;
        case Op::Shar:
            SetT(*this, n & 1);
            n = static_cast<uint32_t>(Signed(n) >> 1);
            break;
        case Op::Shll2: n <<= 2; break;
        case Op::Shll8: n <<= 8; break;
        case Op::Shll16: n <<= 16; break;
        case Op::Shlr:
            SetT(*this, n & 1);
            n >>= 1;
            break;
        case Op::Shlr2: n >>= 2; break;
        case Op::Shlr8: n >>= 8; break;
        case Op::Shlr16: n >>= 16; break;
        case Op::Sub: n -= m; break;
        case Op::Subc: {
            const uint64_t d = uint64_t{n} - m - (SR & kT);
            n = static_cast<uint32_t>(d);
            SetT(*this, d >> 63);
            break;
        }
        case Op::Subv: {
            const uint32_t d = n - m;
            const bool over = ((n ^ m) & (n ^ d)) >> 31;
            n = d;
            SetT(*this, over);
            break;
        }
        case Op::Xor: n ^= m; break;
        case Op::XorImm: R[0] ^= imm; break;
        case Op::XorB: {
            const uint32_t a = GBR + R[0];
            Store(*this, a, static_cast<uint8_t>(Load<uint8_t>(*this, a) ^ imm));
            break;
        }

        case Op::Dt:
            --n;
            SetT(*this, n == 0);
            break;
        case Op::Clrmac: MACL = MACH = 0; break;
        case Op::MacW: {
            const uint32_t a = SignedWord(Load<uint16_t>(*this, n));
            n += 2;
            const uint32_t b = SignedWord(Load<uint16_t>(*this, m));
            m += 2;
            MultiplyAddWord(*this, Signed(a) * Signed(b));
            break;
        }
        case Op::MacL: {
            const uint32_t a = Load<uint32_t>(*this, n);
            n += 4;
            const uint32_t b = Load<uint32_t>(*this, m);
            m += 4;
            MultiplyAddLong(*this, int64_t{Signed(a)} * Signed(b));
            break;
        }
        case Op::MulL: MACL = n * m; break;
        case Op::MulsW:
            MACL = static_cast<uint32_t>(Signed(SignedWord(n)) * Signed(SignedWord(m)));
            break;
        case Op::MuluW: MACL = (n & 0xFFFF) * (m & 0xFFFF); break;
        case Op::DmulsL:
            SetAccumulator(*this, static_cast<uint64_t>(int64_t{Signed(n)} * Signed(m)));
            break;
        case Op::DmuluL: SetAccumulator(*this, uint64_t{n} * m); break;
        case Op::Div0s:
            SR = (SR & ~(kM | kQ | kT)) | n >> 31 << 8 | m >> 31 << 9 | (n ^ m) >> 31;
            break;
        case Op::Div0u: SR &= ~(kM | kQ | kT); break;
        case Op::Div1: DivideStep(*this, n, m); break;

        case Op::CmpEqImm: SetT(*this, R[0] == SignedByte(imm)); break;
        case Op::CmpEq: SetT(*this, n == m); break;
        case Op::CmpGe: SetT(*this, Signed(n) >= Signed(m)); break;
        case Op::CmpGt: SetT(*this, Signed(n) > Signed(m)); break;
        case Op::CmpHi: SetT(*this, n > m); break;
        case Op::CmpHs: SetT(*this, n >= m); break;
        case Op::CmpPl: SetT(*this, Signed(n) > 0); break;
        case Op::CmpPz: SetT(*this, Signed(n) >= 0); break;
        case Op::CmpStr: SetT(*this, AnyByteEqual(n, m)); break;
        case Op::Tas: {
            const uint8_t byte = Load<uint8_t>(*this, n);
            SetT(*this, byte == 0);
            Store(*this, n, static_cast<uint8_t>(byte | 0x80));
            break;
        }
        case Op::Tst: SetT(*this, (n & m) == 0); break;
        case Op::TstImm: SetT(*this, (R[0] & imm) == 0); break;
        case Op::TstB: SetT(*this, (Load<uint8_t>(*this, GBR + R[0]) & imm) == 0); break;

        case Op::Bf:
            if (!(SR & kT)) next = near;
            break;
        case Op::BfS:
            if (!(SR & kT)) branch(near);
            break;
        case Op::Bt:
            if (SR & kT) next = near;
            break;
        case Op::BtS:
            if (SR & kT) branch(near);
            break;
        case Op::Bra: branch(far); break;
        case Op::Braf: branch(pc + 4 + n); break;
        case Op::Bsr: call(far); break;
        case Op::Bsrf: call(pc + 4 + n); break;
        case Op::Jmp: branch(n); break;
        case Op::Jsr: call(n); break;
        case Op::Trapa: return EnterException(static_cast<uint8_t>(imm), pc + 2);
        case Op::Rte: {
            const uint32_t target = Load<uint32_t>(*this, R[15]);
            const uint32_t status = Load<uint32_t>(*this, R[15] + 4);
            R[15] += 8;
            SetStatus(*this, status);
            branch(target);
            break;
        }
        case Op::Rts: branch(PR); break;
        case Op::Illegal: return TakeIllegal(*this, opcode, inSlot);
    }
    PC = next;
}

void SH2::EnterException(uint8_t vector, uint32_t pushedAddress) {
    R[15] -= 4;
    Write32(R[15], SR);
    R[15] -= 4;
    Write32(R[15], pushedAddress);
    PC = Read32(VBR + 4 * vector);
}

void SH2::TakeInterrupt() {
    const uint8_t level = pendingLevel, source = pendingSource;
    EnterException(pendingVector, PC);
    SR = (SR & ~0xF0u) | (level < 15 ? level : 15u) << 4;
    if (source == 2) machine.AcknowledgeExternalInterrupt(*this);
    if (source == 1) nmiPending = 0;
    RecalcInterrupts();
}

uint32_t SH2::OstrelInterpretNext() {
    if (irqPending && acceptIrq && !inDelaySlot) {
        TakeInterrupt();
        return kInterruptCycles;
    }
    const uint16_t opcode = Fetch(*this);
    acceptIrq = 1;
    Execute(opcode);
    return g_opCycles[opcode];
}

uint64_t SH2::Advance(uint64_t target, uint64_t start) {
    cycles = timerBase = start;
    while (cycles < target) {
        if (yieldRequest) {
            yieldRequest = 0;
            RecalcInterrupts();
            break;
        }
        if (sleeping) {
            if (!irqPending) {
                cycles = target;
                break;
            }
            if (sleeping == 1) PC += 2;
            sleeping = 0;
        }
        if (dispatch && !inDelaySlot && dispatch(*this, target, dispatchData)) {
            if (stopRequest) {
                stopRequest = 0;
                break;
            }
            continue;
        }
        const uint32_t spent = OstrelInterpretNext();
        cycles += spent;
    }
    SyncTimer();
    return cycles;
}

}  // namespace trevask::machine
