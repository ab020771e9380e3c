#include "drawing/painting/transparent_layer.h"

#include <algorithm>

#include "drawing/geometry/conversions.h"
#include "drawing/services/color_transform.h"
#include "platform/base/plane.h"

namespace {
RECT common(const RECT& a, const RECT& b) {
    const RECT part = intersection(a, b);
    return part.empty() ? RECT{0, 0, 1, 1} : part;
}

uint32_t mix(uint32_t under, uint32_t over, int clear) {
    uint32_t result = over & 0xFF000000;
    for (int shift = 0; shift < 24; shift += 8) {
        const int a = int(over >> shift & 0xFF), b = int(under >> shift & 0xFF);
        result |= uint32_t((a * (255 - clear) + b * clear + 127) / 255) << shift;
    }
    return result;
}
} // namespace

TransparentLayer::TransparentLayer(const PaintDevice& device, const RECT& area, const RECT& visible,
                                   const tagVNXFILLSTYLEDATA& fill)
    : part(common(area, visible))
    , before(part.width(), part.height())
    , drawn(part.width(), part.height())
    , clearness(part.width(), part.height()) {
    Holder<IVnxColorTransform> plain;
    if (!before || !drawn || !clearness || FAILED(colCreateColorTransform(plain.out()))) return;
    isMade = true;
    for (const Canvas* canvas : {&before, &drawn})
        BitBlt(canvas->dc(), 0, 0, part.width(), part.height(), device.dc, part.left, part.top, SRCCOPY);
    for (const Canvas* canvas : {&drawn, &clearness})
        SetViewportOrgEx(canvas->dc(), -part.left, -part.top);
    const POINT corners[] = {{area.left, area.top},
                             {area.right, area.top},
                             {area.right, area.bottom},
                             {area.left, area.bottom},
                             {area.left, area.top}};
    const FOutlineHolder box(CreateFMegaPPLineFromPoints(corners, int(std::size(corners))));
    const tagFillStylePack pack = {&fill};
    StyledFMegaPPLineToHDC({clearness.dc(), device.mapper, plain.get(), DrawDevice()}, box.get(), &pack, nullptr,
                           nullptr);
}

void TransparentLayer::blendInto(HDC dc) const {
    for (int y = 0; y < drawn.height; ++y) {
        uint32_t* over = drawn.row(y);
        const uint32_t *under = before.row(y), *clear = clearness.row(y);
        for (int x = 0; x < drawn.width; ++x)
            if (over[x] != under[x]) over[x] = mix(under[x], over[x], int(clear[x] & 0xFF));
    }
    BitBlt(dc, part.left, part.top, part.width(), part.height(), drawn.dc(), part.left, part.top, SRCCOPY);
}
