// Reads colours from the screen, including those of other programs.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)

COLORREF GetScreenColor(POINT screen); // black outside of the screen

#pragma GCC visibility pop
