// Hatches and patterns are made for screens. Where pixels are finer, each of a pattern's takes several.
#pragma once

#include "platform/graphics/gdi.h"

#pragma GCC visibility push(default)
bool SetPatternScale(HDC dc, int scale); // recorders don't hear of it
#pragma GCC visibility pop
