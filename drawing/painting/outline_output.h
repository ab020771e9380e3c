// Outlines on device contexts, with whatever pen and brush these hold.
#pragma once

#include "drawing/geometry/outline.h"

#pragma GCC visibility push(default)

// Closed polylines are filled, open ones drawn as lines. They are put in that order: all closed ones come first.
void MegaPPLineToHDC(HDC dc, tagMEGAPPLINE* outline);
void FMegaPPLineToHDC(HDC dc, tagFMEGAPPLINE* outline);

enum class Lines { together, oneByOne }; // how straight pieces are told to the device
// A finished path, in which curves stay curves. There may be no quadratic ones.
void MegaPPLineToPath(HDC dc, const tagMEGAPPLINE* outline, Lines lines = Lines::together);
void FMegaPPLineToPath(HDC dc, const tagFMEGAPPLINE* outline, Lines lines = Lines::together);

// Puts the closed polylines in front and looks at the two parts.
template <typename Set>
struct ClosedAndOpen {
    Set closed, open;
    explicit ClosedAndOpen(Set* outline);
};

#pragma GCC visibility pop
