#include "sprites.h"

enum { COMMAND_SIZE = 32, LIST_SIZE = 0x8000, JUMP = 0x5000, END = 0x8000 };

static volatile u16* const firstCommand = VDP1_RAM;
static u32 list = COMMAND_SIZE;
static u32 next;

void StartSprites(void) {
    VDP1(TVMR) = VDP1(FBCR) = 0;
    VDP1(EWDR) = VDP1(EWLR) = 0;
    VDP1(EWRR) = (WIDTH / 8) << 9 | (HEIGHT - 1);
    firstCommand[0] = END;
    VDP1(PTMR) = 2;  // Draws whenever the frame buffers change.
}

void BeginList(void) {
    list = list == COMMAND_SIZE ? LIST_SIZE : COMMAND_SIZE;
    next = list;
    Command* clip = AddCommand(SYSTEM_CLIP, 0, 0);
    clip->xc = WIDTH - 1;
    clip->yc = HEIGHT - 1;
    AddCommand(LOCAL_ORIGIN, 0, 0);
}

void ShowList(void) {
    VDP1_RAM[next / 2] = END;
    firstCommand[1] = (u16)(list / 8);
    firstCommand[0] = JUMP;
}

Command* AddCommand(u32 control, u32 mode, u32 color) {
    Command* command = (Command*)&VDP1_RAM[next / 2];
    next += COMMAND_SIZE;
    command->control = (u16)control;
    command->mode = (u16)mode;
    command->color = (u16)color;
    command->xa = command->ya = 0;
    return command;
}

void SetTexture(Command* command, const Texture* texture) {
    command->texture = (u16)(texture->address / 8);
    command->size = (u16)(texture->width / 8 << 8 | texture->height);
}

Command* AddSprite(u32 mode, u32 color, const Texture* texture, s32 x, s32 y) {
    Command* command = AddCommand(NORMAL_SPRITE, mode, color);
    SetTexture(command, texture);
    command->xa = (s16)x;
    command->ya = (s16)y;
    return command;
}

Command* AddShape(u32 control, u32 mode, u32 color, const Point* corners) {
    Command* command = AddCommand(control, mode, color);
    volatile s16* out = &command->xa;
    for (u32 i = 0; i < 4; ++i) {
        *out++ = (s16)corners[i].x;
        *out++ = (s16)corners[i].y;
    }
    return command;
}
