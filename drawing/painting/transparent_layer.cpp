/*
 * Blends drawing into a device with a transparency for each pixel. begin() copies the device's
 * pixels into `before` and `drawn` and derives `clearness` from the fill; the caller then draws on
 * dc(), and blendInto() mixes the three and copies the result to the target. Each successful
 * begin() needs one blendInto(), which restores the state that begin() saved.
 */
#include "drawing/painting/transparent_layer.h"

#include <algorithm>
#include <cstring>

#include "drawing/geometry/conversions.h"
#include "drawing/painting/pen_stroke.h"
#include "drawing/services/color_transform.h"
#include "platform/geometry/plane.h"

namespace {
// An empty intersection gives one pixel, so that the canvases have a size.
RECT common(const RECT& a, const RECT& b) {
    const RECT part = intersection(a, b);
    return part.empty() ? RECT{0, 0, 1, 1} : part;
}

// Canvases only grow, so their size can exceed the wanted one: 100 x 50 held and 60 x 80 wanted
// gives 100 x 80. The old canvas is released before the new one is allocated, and its pixels are
// lost.
bool makeRoom(std::unique_ptr<Canvas>& canvas, int width, int height) {
    if (canvas && canvas->width >= width && canvas->height >= height) return true;
    if (canvas) {
        width = std::max(width, canvas->width);
        height = std::max(height, canvas->height);
        canvas.reset();
    }
    canvas = std::make_unique<Canvas>(width, height);
    if (!*canvas) canvas.reset();
    return canvas != nullptr;
}

// Returns the brightness in all three colours. The fourth byte is 0, so that of the drawn pixel is kept.
uint32_t clearnessOf(uint32_t pixel) {
    return ((pixel & 0xFF) + (pixel >> 8 & 0xFF) + (pixel >> 16 & 0xFF)) / 3 * 0x010101;
}

// Blends two pixels at once; each byte has its own transparency.
using Pair [[gnu::vector_size(8)]] = uint8_t;
Pair mix(Pair under, Pair over, Pair clear) {
    using Sums [[gnu::vector_size(16)]] = uint16_t;
    const auto wide = [](Pair bytes) { return __builtin_convertvector(bytes, Sums); };
    // The weights add up to 255, so the sum is at most 255 * 255 + 127 = 65152 and fits into 16
    // bits. The 127 rounds to the nearest value.
    const Sums sum = wide(over) * (255 - wide(clear)) + wide(under) * wide(clear) + 127;
    return __builtin_convertvector((sum + 1 + (sum >> 8)) >> 8, Pair); // equals sum / 255
}
void mixRow(const uint32_t* under, uint32_t* over, const uint32_t* clear, int width) {
    Pair a = {}, b = {}, c = {};
    const auto mixAt = [&](int x, size_t size) {
        std::memcpy(&a, under + x, size);
        std::memcpy(&b, over + x, size);
        std::memcpy(&c, clear + x, size);
        const Pair mixed = mix(a, b, c);
        std::memcpy(over + x, &mixed, size);
    };
    for (int x = 0; x + 1 < width; x += 2)
        mixAt(x, sizeof(Pair));
    // An odd last pixel is copied alone; the other half of each vector holds leftovers that are
    // not written back.
    if (width % 2) mixAt(width - 1, sizeof *over);
}
} // namespace

bool TransparentLayer::begin(const PaintDevice& device, const RECT& area, const RECT& visible,
                             const tagFillStylePack& fill) {
    part = common(area, visible);
    if (!makeRoom(before, part.width(), part.height()) || !makeRoom(drawn, part.width(), part.height()) ||
        !paintClearness(device, area, fill))
        return false;
    for (const Canvas* canvas : {before.get(), drawn.get()})
        BitBlt(canvas->dc(), 0, 0, part.width(), part.height(), device.dc, part.left, part.top, SRCCOPY);
    SaveDC(dc());
    SetViewportOrgEx(dc(), -part.left, -part.top);
    // A reused canvas may be larger than the part, so drawing is limited to it.
    IntersectClipRect(dc(), part.left, part.top, part.right, part.bottom);
    return true;
}

bool TransparentLayer::paintClearness(const PaintDevice& device, const RECT& area, const tagFillStylePack& fill) {
    isEven = fill.fill->kind == tagVNXFILLSTYLEDATA::solid;
    if (!makeRoom(clearness, part.width(), isEven ? 1 : part.height())) return false;
    if (isEven) {
        std::fill_n(clearness->row(0), part.width(), clearnessOf(shownColor(fill.fill->color(), nullptr)));
        return true;
    }
    Holder<IVnxColorTransform> plain;
    if (FAILED(colCreateColorTransform(plain.out()))) return false;
    const HDC dc = clearness->dc();
    // Clears what an earlier use left behind; black means opaque.
    FillSolidRect(dc, {0, 0, part.width(), part.height()}, 0);
    SetViewportOrgEx(dc, -part.left, -part.top);
    const POINT corners[] = {{area.left, area.top},
                             {area.right, area.top},
                             {area.right, area.bottom},
                             {area.left, area.bottom},
                             {area.left, area.top}};
    const FOutlineHolder box(CreateFMegaPPLineFromPoints(corners, int(std::size(corners))));
    tagVNXFILLSTYLEDATA picture;
    tagFillStylePack pack = fill;
    if (fill.fill->kind == tagVNXFILLSTYLEDATA::bitmap) { // a single picture for the whole area
        picture.kind = tagVNXFILLSTYLEDATA::bitmap;
        pack.fill = &picture;
    }
    // The null area makes gradients extend over the box, which is the full area and not just its
    // visible part.
    StyledFMegaPPLineToHDC({dc, device.mapper, plain.get(), {.finer = device.state.finer}}, box.get(), &pack, nullptr,
                           nullptr);
    // The canvas is reused, and its next use starts by filling from 0, 0.
    SetViewportOrgEx(dc, 0, 0);
    for (int y = 0; y < part.height(); ++y)
        std::transform(clearness->row(y), clearness->row(y) + part.width(), clearness->row(y), clearnessOf);
    return true;
}

void TransparentLayer::blendInto(HDC target) {
    for (int y = 0; y < part.height(); ++y)
        mixRow(before->row(y), drawn->row(y), clearness->row(isEven ? 0 : y), part.width());
    // Must precede RestoreDC(), because the source position is in the shifted coordinates set by
    // begin().
    BitBlt(target, part.left, part.top, part.width(), part.height(), dc(), part.left, part.top, SRCCOPY);
    RestoreDC(dc(), -1);
}
