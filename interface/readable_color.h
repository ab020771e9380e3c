// Text on any ground.
#pragma once

#include "platform/base/types.h"

// Black, or the colour of normal text where black could hardly be read.
COLORREF readableBlack(COLORREF ground);
