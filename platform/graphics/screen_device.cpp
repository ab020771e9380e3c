/*
 * Describes the screen. Width and height share one atomic number, so that a reader never gets the
 * width of one size with the height of another.
 */
#include <atomic>

#include "platform/graphics/raster_sink.h"
#include "platform/graphics/scale.h"

namespace {
std::atomic<uint64_t> screenPixels{uint64_t(1920) << 32 | 1080};
}

void setScreenPixels(SIZE size) { screenPixels = uint64_t(size.cx) << 32 | uint32_t(size.cy); }

DeviceInfo screenDevice() {
    DeviceInfo info;
    uint64_t size = screenPixels;
    info.pixels = {int(size >> 32), int(uint32_t(size))};
    int dots = px(96);
    info.dotsPerInch = {dots, dots};
    return info;
}
