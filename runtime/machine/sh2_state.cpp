#include "runtime/archive.h"
#include "runtime/machine/sh2.h"

namespace trevask::machine {
namespace {

constexpr uint32_t kTag = 0x53483220;  // "SH2 "

template <typename... Fields>
void Values(Archive& archive, Fields&... fields) {
    (archive.Value(fields), ...);
}

void Padding(Archive& archive) {
    uint8_t bytes[3] = {};
    archive.Bytes(bytes, sizeof bytes);
}

}  // namespace

void SH2::Serialize(Archive& archive) {
    archive.Tag(kTag);
    archive.Bytes(R, sizeof R);
    Values(archive, PC, PR, GBR, VBR, MACL, MACH, SR);
    SR &= kStatusMask;

    Values(archive, irqPending, acceptIrq, inDelaySlot, delayTarget, lastLoadedReg, resumeEntry,
           stopRequest, spinning, sleeping, yieldRequest);

    Values(archive, pendingLevel, pendingVector, pendingSource, externalLevel, externalVector,
           nmiPending, ICR, IPRA, IPRB, VCRA, VCRB, VCRC, VCRD, VCRWDT, VCRDIV, VCRDMA0, VCRDMA1);

    Values(archive, TIER, FTCSR, TCR, TOCR, FRC, OCRA, OCRB, FICR, frtTemp);
    Padding(archive);
    Values(archive, frtRemainder);

    Values(archive, DVSR, DVDNT, DVCR, DVDNTH, DVDNTL, DVDNTUH, DVDNTUL);

    for (DmaChannel& channel : dma) {
        Values(archive, channel.SAR, channel.DAR, channel.TCR, channel.CHCR, channel.DRCR);
        Padding(archive);
        channel.TCR &= 0xFFFFFF;
    }
    Values(archive, DMAOR, CCR);
    archive.Bytes(cacheRam, sizeof cacheRam);
}

}  // namespace trevask::machine
