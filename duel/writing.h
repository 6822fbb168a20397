// A layer of its own for everything that is written, of 704 by 448 dots.
#pragma once

#include "duel.h"

enum { PAGE_WIDTH = 704, PAGE_HEIGHT = 448, LETTER_WIDTH = 14 };

// The layer's colours. Letters have a dark edge.
enum Ink {
    NO_INK,
    EDGE,
    WHITE_INK,
    YELLOW_INK,
    RED_INK,
    BLUE_INK,
    GREY_INK,
    GREEN_INK,
    PANEL_INK,
    DARK_RED_INK,
    ORANGE_INK
};

void StartWriting(void);
// Rows of cells of 8 dots.
void ClearRows(int first, int end);
void ClearPage(void);
// Letters are 16 dots high, or twice that; x and y are counted in cells of 8 dots.
void Write(int x, int y, const char* text, int ink);
void WriteLarge(int x, int y, const char* text, int ink);
void WriteCentered(int y, const char* text, int ink);
void WriteLargeCentered(int y, const char* text, int ink);
int LengthOf(const char* text);
// A number without leading zeros, in a place of 12 letters.
const char* Decimal(char* place, u32 number);
void FillCells(int x, int y, int width, int height, int ink);
// Eight dots of a line, which is counted in dots.
void PutCellLine(int x, int line, u32 dots);
