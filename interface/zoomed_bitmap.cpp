#include "interface/zoomed_bitmap.h"

#include <algorithm>

#include "imaging/core/image_sources.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/painting.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/processing.h"
#include "platform/classes/device_contexts.h"

namespace {
constexpr int64_t mostConverted = 8 << 20; // bytes of 24-bit pixels; more of a palette image take too long

RECT intersection(const RECT& a, const RECT& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}

struct Span {
    int from, to; // behind the last one
};

// Along one side of a picture: its pixels under a stretch of the screen, and back.
struct Side {
    int64_t pixels, shown; // lengths of the whole side
    int start;             // on the screen

    Span under(int from, int to) const {
        const int first = int((from - start) * pixels / shown);
        const int last = int(((to - start) * pixels + shown - 1) / shown);
        return {std::clamp(first, 0, int(pixels) - 1), std::clamp(last, first + 1, int(pixels))};
    }
    int onScreen(int pixel) const { return start + int(pixel * shown / pixels); }
};

void reduce(HIMAGE source, HIMAGE target, int mode) {
    const int width = KBLWidth(target), height = KBLHeight(target);
    if (mode >= 4 && mode <= 6)
        IPLDecimateBlur(source, target, width, height, mode - 4);
    else
        IPLResize(source, target, width, height, mode >= 1 && mode <= 3 ? mode : 0);
}

OwnedImage reducedPart(HIMAGE part, SIZE size, int mode) {
    OwnedImage target(KBLCreateImageFast(size.cx, size.cy, 24, 0));
    if (!target) return target;
    if (KBLbpp(part) <= 8 && int64_t(KBLWidth(part)) * KBLHeight(part) * 3 > mostConverted) {
        const CMemoryDC dc(nullptr);
        SelectObject(dc, KBLGetBitmap(target.get()));
        KBLStretchBlt(dc, 0, 0, size.cx, size.cy, part, 0, 0, size.cx, size.cy, 2, SRCCOPY, 1);
        return target;
    }
    const OwnedImage colored(KBLbpp(part) == 24 ? KBLCreateImageFrom(part, true)
                                                : KBLColorConvert(part, 24, 0, 1, 0, 0, nullptr));
    reduce(colored.get(), target.get(), mode);
    return target;
}
} // namespace

ZoomedPart MakeZoomedPart(HIMAGE image, const ZoomedView& view) {
    ZoomedPart made{.stale = false};
    const RECT& display = view.display;
    const RECT seen = intersection(display, view.area);
    const int width = KBLWidth(image), height = KBLHeight(image);
    if (seen.empty() || !width || !height) return made;

    const Side across{width, display.width(), display.left}, down{height, display.height(), display.top};
    const Span x = across.under(seen.left, seen.right), y = down.under(seen.top, seen.bottom);
    const bool isWhole = x.to - x.from == width && y.to - y.from == height;
    made.image.reset(isWhole ? KBLCreateImageFrom(image, true)
                             : KBLCropImage(image, x.from, y.from, x.to - 1, y.to - 1));
    if (display.width() < width || display.height() < height) {
        made.place = seen;
        made.scale = float(display.width()) / float(width);
        made.image = reducedPart(made.image.get(), {seen.width(), seen.height()}, view.mode);
    } else {
        made.place = {across.onScreen(x.from), down.onScreen(y.from), across.onScreen(x.to), down.onScreen(y.to)};
    }
    return made;
}

void DrawZoomedPart(HDC dc, const ZoomedPart& part, const ZoomedView& view) {
    const SavedState saved(dc);
    const RECT &area = view.area, &place = part.place;
    IntersectClipRect(dc, area.left, area.top, area.right, area.bottom);
    if (part.image) {
        KBLStretchBlt(dc, place.left, place.top, place.right, place.bottom, part.image.get(), area.left, area.top,
                      area.right, area.bottom, 2, SRCCOPY, 0);
        ExcludeClipRect(dc, place.left, place.top, place.right, place.bottom);
    }
    FillSolidRect(dc, area, view.ground);
}

void PaintZoomedBitmap(HDC dc, HIMAGE image, const ZoomedView& view, ZoomedPart& kept) {
    if (kept.stale) kept = MakeZoomedPart(image, view);
    DrawZoomedPart(dc, kept, view);
}
