// What the screen shows, whoever has drawn it.
#pragma once

#include "platform/base/types.h"

#pragma GCC visibility push(default)

COLORREF GetScreenColor(POINT screen); // black outside

#pragma GCC visibility pop
