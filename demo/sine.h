#pragma once

// 1024 to the turn, 16384 to the one.
int Sine(int angle);
int Cosine(int angle);
