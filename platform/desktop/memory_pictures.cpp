// Pictures of the desktop in memory.
#include <cstring>

#include "platform/base/file.h"
#include "platform/desktop/memory_host.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/bitmap.h"
#include "platform/objects/png.h"

namespace {

// Copies the part of rect that lies inside the source and drops the rest: {-10, -10, 50, 50} gives
// 50 by 50 pixels that start at the source's corner. If nothing overlaps, the result still
// measures 1 by 1, so callers needn't check for null.
Pixels part(const PixelMemory& source, const RECT& rect) {
    RECT inside = intersection(rect, {0, 0, source.width, source.height});
    Pixels copy = createPixels({std::max<int>(inside.width(), 1), std::max<int>(inside.height(), 1), 32, true});
    for (int y = 0; y < inside.height(); ++y)
        std::memcpy(copy->row(y), source.row(inside.top + y) + ptrdiff_t(inside.left) * 4, size_t(inside.width()) * 4);
    return copy;
}

// Closing is part of the condition, so an error that shows up only then also counts as a failure.
bool savePng(const PixelMemory& pixels, const std::string& path) {
    const std::vector<uint8_t> bytes = writePng(pixels);
    auto file = File::open(path, FileMode::create);
    return file && file->write(bytes.data(), bytes.size()) && file->close();
}

} // namespace

// Cuts a window, which may be a child, out of the picture of its top-level window. It returns null
// if there is no surface or nothing has been shown yet.
Pixels MemoryHost::picture(HWND window) {
    settle();
    const Surface* found = surface(window);
    if (!found || !found->shown) return nullptr;
    // Both rectangles are in screen coordinates. With the top-level window at (100, 80), a child
    // at (130, 120) starts at (30, 40) in the picture.
    RECT top, place;
    GetWindowRect(GetTopLevel(window), &top);
    GetWindowRect(window, &place);
    return part(*found->shown,
                {place.left - top.left, place.top - top.top, place.right - top.left, place.bottom - top.top});
}

COLORREF MemoryHost::pixel(HWND window, POINT point) {
    settle();
    const Surface* found = surface(window);
    if (!found || !found->shown) return CLR_INVALID;
    MapWindowPoints(window, nullptr, &point, 1);
    POINT at{point.x - found->place.left, point.y - found->place.top};
    if (!RECT{0, 0, found->shown->width, found->shown->height}.contains(at)) return CLR_INVALID;
    // The bytes of a pixel are in the order blue, green, red, while RGB() takes red first.
    const uint8_t* p = found->shown->row(at.y) + ptrdiff_t(at.x) * 4;
    return RGB(p[2], p[1], p[0]);
}

Pixels MemoryHost::screenPicture() {
    settle();
    Pixels all = createPixels({int(screens.screen.width()), int(screens.screen.height()), 32, true});
    // Later surfaces are copied over earlier ones, so the order has to run from the bottom to the
    // top.
    for (uint64_t each : order) {
        const Surface& surface = surfaces.at(each);
        if (!surface.visible || !surface.shown || surface.state == SurfaceState::Minimized) continue;
        std::vector<RECT> shape = surface.shape;
        // A surface without a shape counts as a full rectangle.
        if (shape.empty()) shape = {{0, 0, surface.shown->width, surface.shown->height}};
        for (const RECT& box : shape) {
            RECT inside = intersection(box, {0, 0, surface.shown->width, surface.shown->height});
            int dx = surface.place.left, dy = surface.place.top;
            // Clipped in screen coordinates, then converted back for reading: for a surface at x =
            // -20, screen column 0 comes from its column 20.
            RECT to = intersection(moved(inside, dx, dy), {0, 0, all->width, all->height});
            for (int y = to.top; y < to.bottom; ++y)
                std::memcpy(all->row(y) + ptrdiff_t(to.left) * 4,
                            surface.shown->row(y - dy) + ptrdiff_t(to.left - dx) * 4, size_t(to.width()) * 4);
        }
    }
    return all;
}

std::vector<uint8_t> MemoryHost::screenPixels(const RECT& place) {
    Pixels cut = part(*screenPicture(), place);
    return {cut->bits, cut->bits + cut->byteCount()};
}

bool MemoryHost::savePicture(HWND window, const std::string& path) {
    Pixels pixels = picture(window);
    return pixels && savePng(*pixels, path);
}

bool MemoryHost::saveScreen(const std::string& path) { return savePng(*screenPicture(), path); }
