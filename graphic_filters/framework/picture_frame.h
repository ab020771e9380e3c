// The position and size of a recorded page. They are known only when the page is complete, so withFrame() writes them
// into the finished metafile.
#pragma once

#include "platform/base/types.h"

struct PictureFrame {
    POINT origin;    // the page's upper left corner, in window units
    SIZE hundredths; // of a millimetre
};

// Returns a new metafile and destroys the given one. If that doesn't set its window's origin, it is returned unchanged.
HENHMETAFILE withFrame(HENHMETAFILE metafile, const PictureFrame& frame);
