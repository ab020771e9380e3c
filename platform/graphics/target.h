// Creates contexts that draw into existing pixel memory, as windows do.
#pragma once

#include <functional>
#include <memory>
#include <mutex>

#include "platform/base/types.h"
#include "platform/graphics/pixels.h"
#include "platform/graphics/region.h"

struct ContextOptions {
    POINT origin; // the pixel that is (0, 0) in the context
    // The area that may be drawn on, in pixels of the memory; null: all of it. Clip regions of the context reduce it
    // further; GetClipRgn() doesn't report it.
    std::shared_ptr<const Region> base;
    // Called after each drawing call with the bounds of the possible change, in pixels of the memory. The lock is held.
    std::function<void(const RECT&)> drawn;
    std::shared_ptr<std::recursive_mutex> lock; // locked while pixels are read or written
};

// In 32-bit memory, alpha always stays 255.
HDC createContextOn(Pixels pixels, ContextOptions options);
// Moves a context to other memory and keeps all that is selected, for windows that move and for contexts that are
// reused.
bool moveContext(HDC dc, Pixels pixels, ContextOptions options);

// The size of the screen that GetDeviceCaps() reports; 1920 x 1080 until the desktop sets it.
void setScreenPixels(SIZE size);
