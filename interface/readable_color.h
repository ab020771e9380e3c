// A readable text colour for any background.
#pragma once

#include "platform/base/types.h"

// Black, or the normal text colour if black would be hard to read.
COLORREF readableBlack(COLORREF ground);
