// Hatches and patterns are designed for screens. On devices with finer pixels, each pattern pixel covers several of
// them.
#pragma once

#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)
bool SetPatternScale(HDC dc, int scale); // not passed on to recorders
#pragma GCC visibility pop
