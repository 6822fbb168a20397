// The letters that the scenes write and show.
#pragma once

// Whether a dot of the letter's 8 by 8 is set. Letters go from the space to the underline.
int LetterHas(char letter, int x, int y);
// The same four times as large, in the middle of a picture of 32 by 32 dots.
int LargeLetterHas(char letter, int x, int y);
