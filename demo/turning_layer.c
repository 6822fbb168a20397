#include "turning_layer.h"

typedef u16 __attribute__((may_alias)) Word;

void SetView(const struct View* view) {
    const Word* from = (const Word*)view;
    volatile u16* to = LayerRam(VIEW);
    for (u32 left = sizeof *view / sizeof *from; left != 0; --left) *to++ = *from++;
    VDP2(RPTAU) = VIEW >> 17;
    VDP2(RPTAL) = (VIEW & 0x1FFFF) / 2;
}
