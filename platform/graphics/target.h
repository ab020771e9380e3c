// Contexts on pixel memory that belongs to somebody else: how windows are drawn.
#pragma once

#include <functional>
#include <memory>
#include <mutex>

#include "platform/base/types.h"
#include "platform/graphics/pixels.h"
#include "platform/graphics/region.h"

struct ContextOptions {
    POINT origin; // the pixel of the memory that is 0, 0 in the context
    // What may be drawn on, in pixels of the memory; none: all of it. Clip regions of the context narrow this down, and
    // GetClipRgn doesn't tell of it.
    std::shared_ptr<const Region> base;
    // Called after each drawing call with a box around what may have changed, in pixels of the memory, under the lock.
    std::function<void(const RECT&)> drawn;
    std::shared_ptr<std::recursive_mutex> lock; // held while pixels are read or written
};

// 32-bit memory stays opaque whatever is copied there.
HDC createContextOn(Pixels pixels, ContextOptions options);
// The same context goes on elsewhere, with all that is selected: for windows that move, and for contexts kept for
// reuse.
bool moveContext(HDC dc, Pixels pixels, ContextOptions options);

// What GetDeviceCaps tells of the screen; 1920 x 1080 until a desktop says otherwise.
void setScreenPixels(SIZE size);
