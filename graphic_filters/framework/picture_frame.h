// Where a recorded page begins and ends. That is known only when it is complete, so it is written into the finished
// metafile; it may be told again.
#pragma once

#include "platform/base/types.h"

struct PictureFrame {
    POINT origin;    // the page's upper left corner, in the units of its window
    SIZE hundredths; // of a millimetre
};

// Gives a new metafile for the old one, which must set its window's origin before it draws.
HENHMETAFILE withFrame(HENHMETAFILE metafile, const PictureFrame& frame);
