/*
 * Makes, keeps and paints the visible part of a zoomed picture. PaintZoomedBitmap() makes a stale
 * part again and draws it. A reduced part is stored in screen size, while an enlarged one keeps
 * the picture's own pixels and is stretched by DrawZoomedPart(). ScrollZoomedPart() and
 * RenewZoomedPart() patch the caller's ZoomedPart where new pixels fit the old ones, and otherwise
 * just mark it stale for the next painting.
 */
#include "interface/zoomed_bitmap.h"

#include <algorithm>
#include <cstring>

#include "imaging/core/image_sources.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/painting.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/processing.h"
#include "interface/transparent_pictures.h"
#include "platform/classes/device_contexts.h"
#include "platform/geometry/plane.h"

namespace {
// Limit in bytes for converting palette images to 24 bits, since more takes too long.
constexpr int64_t mostConverted = 8 << 20;

struct Span {
    int from, to; // `to` is excluded
};

// One axis of a picture: converts between ranges of its pixels and of the screen.
struct Side {
    int64_t pixels, shown; // size of the whole picture, in its own pixels and on the screen
    int start;             // position on the screen

    // Rounds the start down and the end up, so pixels that are partly seen are included. With 200
    // pixels shown as 800 from -10, the range 0 to 20 gives 10 * 200 / 800 = 2 and (30 * 200 +
    // 799) / 800 = 8. The clamps keep at least one pixel, inside the picture. The products are 64
    // bits wide because large pictures at high zoom exceed an int.
    Span under(int from, int to) const {
        const int first = int((from - start) * pixels / shown);
        const int last = int(((to - start) * pixels + shown - 1) / shown);
        return {std::clamp(first, 0, int(pixels) - 1), std::clamp(last, first + 1, int(pixels))};
    }
    int onScreen(int pixel) const { return start + int(pixel * shown / pixels); }
};

// These methods blur the part as a whole, so two parts don't fit together exactly.
bool isSoft(int mode) { return mode >= 4 && mode <= 6; }

// A range of the picture's pixels, including the neighbours that influence the result.
struct Cut {
    OwnedImage image;
    int left, top;
};
// KBLCropImage() takes the last column and row inclusively, hence the - 1. The clamped left and
// top are returned too, since the caller needs them to convert positions into the cut.
Cut cutOut(HIMAGE image, Span x, Span y, int neighbours) {
    const int left = std::max(x.from - neighbours, 0), top = std::max(y.from - neighbours, 0);
    return {OwnedImage(KBLCropImage(image, left, top, x.to + neighbours - 1, y.to + neighbours - 1)), left, top};
}

// Gives exactly the pixels that the whole picture would have if it were reduced, so that parts fit together without a
// seam.
OwnedImage reducedPart(HIMAGE image, const RECT& display, const RECT& seen, Span x, Span y, int mode) {
    OwnedImage target(KBLCreateImageFast(seen.width(), seen.height(), 24, 0));
    if (!target) return target;
    const bool hasFewColors = KBLbpp(image) <= 8;
    // A section of 4000 x 1000 pixels would take 12,000,000 bytes, more than the limit of
    // 8,388,608, and is therefore painted straight from the palette image.
    if (hasFewColors && int64_t(x.to - x.from) * (y.to - y.from) * 3 > mostConverted) {
        const CMemoryDC dc(nullptr);
        SelectObject(dc, KBLGetBitmap(target.get()));
        // Everything is shifted by the corner of the seen part, because the target begins at 0, 0.
        paintImage(
            dc, image,
            {display.left - seen.left, display.top - seen.top, display.right - seen.left, display.bottom - seen.top},
            {0, 0, seen.width(), seen.height()});
        return target;
    }
    const double across = double(KBLWidth(image)) / display.width(), down = double(KBLHeight(image)) / display.height();
    Cut cut{OwnedImage(KBLCreateImageFrom(image, true)), 0, 0};
    // The margin grows with the reduction: at 4 picture pixels per screen pixel it is 2 * 4 + 2 =
    // 10. The soft methods get none, as they squeeze the entire cut into the target, and a margin
    // would show up in it.
    if (KBLbpp(image) < 24 || isSoft(mode))
        cut = cutOut(image, x, y, isSoft(mode) ? 0 : int(2 * std::max(across, down)) + 2);
    // Converting after cutting spares the pixels that aren't needed.
    if (KBLbpp(image) < 24) cut.image = convertColors(cut.image.get(), 24);
    if (isSoft(mode)) {
        IPLDecimateBlur(cut.image.get(), target.get(), seen.width(), seen.height(), mode - 4);
        return target;
    }
    // The position keeps its fraction. Rounded to whole pixels, a strip made later would be
    // sampled on another grid than the part it is joined to. The minimum below stops at the edge
    // of the cut.
    const double left = (seen.left - display.left) * across - cut.left, top = (seen.top - display.top) * down - cut.top;
    IPLResizePart(cut.image.get(), target.get(), left, top,
                  std::min<double>(left + seen.width() * across, KBLWidth(cut.image.get())),
                  std::min<double>(top + seen.height() * down, KBLHeight(cut.image.get())),
                  mode >= 1 && mode <= 3 ? mode : 0);
    return target;
}

// One shrinking axis is enough. A picture in its own size counts as not reduced and is treated
// like an enlarged one.
bool isReduced(HIMAGE image, const RECT& display) {
    return display.width() < KBLWidth(image) || display.height() < KBLHeight(image);
}

// Both images must have 24 bits, or be the same image, whose pixels are then moved. Pixels outside of the target are
// dropped.
void copyPixels(const OwnedImage& from, const RECT& fromPlace, const OwnedImage& to, const RECT& toPlace) {
    const RECT common = intersection(fromPlace, toPlace);
    if (!from || !to || common.empty()) return;
    // Rows are counted from the bottom of the place, so each image must be exactly as high as its
    // place.
    const auto row = [&](HIMAGE image, const RECT& place, int y) {
        return KBLGetBits(image) + size_t(place.bottom - 1 - y) * size_t(KBLGetScanBytes(image)) +
               size_t(common.left - place.left) * 3;
    };
    const bool movesDown = fromPlace.top > toPlace.top; // then rows must be copied from bottom to top
    for (int i = 0; i < common.height(); ++i) {
        const int y = movesDown ? common.bottom - 1 - i : common.top + i;
        // In a sideways move source and target overlap within the row, which memcpy() doesn't
        // allow.
        std::memmove(row(to.get(), toPlace, y), row(from.get(), fromPlace, y), size_t(common.width()) * 3);
    }
}
} // namespace

ZoomedPart MakeZoomedPart(HIMAGE image, const ZoomedView& view) {
    // What OverWhite() returns is opaque, so this calls itself just once.
    if (const OwnedImage opaque = OverWhite(image)) return MakeZoomedPart(opaque.get(), view);
    ZoomedPart made{.stale = false};
    const RECT& display = view.display;
    const RECT seen = intersection(display, view.area);
    const int width = KBLWidth(image), height = KBLHeight(image);
    // The result has no image but isn't stale, so it counts as finished: nothing is visible.
    if (seen.empty() || !width || !height) return made;

    const Side across{width, display.width(), display.left}, down{height, display.height(), display.top};
    const Span x = across.under(seen.left, seen.right), y = down.under(seen.top, seen.bottom);
    if (isReduced(image, display)) {
        made.place = seen;
        made.scale = float(display.width()) / float(width);
        made.image = reducedPart(image, display, seen, x, y, view.mode);
        return made;
    }
    const bool isWhole = x.to - x.from == width && y.to - y.from == height;
    made.image.reset(isWhole ? KBLCreateImageFrom(image, true)
                             : KBLCropImage(image, x.from, y.from, x.to - 1, y.to - 1));
    // Pixels 2 to 8 of the example in Side::under() take -10 + 8 = -2 to -10 + 32 = 22, a little
    // more than the range of 0 to 20 that was asked for.
    made.place = {across.onScreen(x.from), down.onScreen(y.from), across.onScreen(x.to), down.onScreen(y.to)};
    return made;
}

void ScrollZoomedPart(HIMAGE image, const ZoomedView& before, const ZoomedView& view, ZoomedPart& kept) {
    const RECT &from = before.display, &to = view.display;
    // old is where the kept pixels belong after the move, and common is what can still be used of
    // them.
    const RECT old = moved(kept.place, to.left - from.left, to.top - from.top), seen = intersection(to, view.area);
    const RECT common = intersection(old, seen);
    if (kept.stale || from.width() != to.width() || from.height() != to.height() || common.empty() ||
        !isReduced(image, to) || isSoft(view.mode)) {
        kept.stale = true;
        return;
    }
    // If the place stays the same, so does the size, and the pixels are moved within the image
    // without a new one.
    if (kept.place == seen) {
        copyPixels(kept.image, old, kept.image, seen);
    } else {
        OwnedImage next(KBLCreateImageFast(seen.width(), seen.height(), 24, 0));
        copyPixels(kept.image, old, next, seen);
        kept.image = std::move(next);
        kept.place = seen;
    }
    // The strips above and below take the full width, those at the sides just the height between
    // them, so none overlap. If the place stays 0, 0, 60, 50 and the picture moves by -7, 3,
    // common is 0, 3, 53, 50, and the top and right strips are made. Empty ones return at once.
    for (const RECT& bared :
         {RECT{seen.left, seen.top, seen.right, common.top}, RECT{seen.left, common.bottom, seen.right, seen.bottom},
          RECT{seen.left, common.top, common.left, common.bottom},
          RECT{common.right, common.top, seen.right, common.bottom}})
        RenewZoomedPart(image, view, kept, bared);
}

void RenewZoomedPart(HIMAGE image, const ZoomedView& view, ZoomedPart& kept, const RECT& changed) {
    if (kept.stale || changed.empty()) return;
    if (!isReduced(image, view.display) || isSoft(view.mode)) {
        kept.stale = true;
        return;
    }
    ZoomedView part = view;
    // Making a part for the smaller area yields pixels on the same grid as the kept ones, which
    // they then replace.
    part.area = intersection(view.area, changed);
    const ZoomedPart made = MakeZoomedPart(image, part);
    copyPixels(made.image, made.place, kept.image, kept.place);
}

void DrawZoomedPart(HDC dc, const ZoomedPart& part, const ZoomedView& view) {
    const SavedState saved(dc);
    const RECT &area = view.area, &place = part.place;
    // An enlarged part can reach beyond the area by a fraction of a pixel block. The clip region
    // cuts that off, and then loses the picture's place so that the fill spares it.
    IntersectClipRect(dc, area.left, area.top, area.right, area.bottom);
    if (part.image) {
        paintImage(dc, part.image.get(), place, area);
        ExcludeClipRect(dc, place.left, place.top, place.right, place.bottom);
    }
    FillSolidRect(dc, area, view.ground);
}

void PaintZoomedBitmap(HDC dc, HIMAGE image, const ZoomedView& view, ZoomedPart& kept) {
    if (kept.stale && !isReduced(image, view.display)) { // drawing the whole picture is as fast as cutting out a part
        // The place is the whole display, so later paintings of other areas can use the same
        // image.
        kept = {.image = OverWhite(image), .place = view.display, .stale = false};
        if (!kept.image) kept.image.reset(KBLCreateImageFrom(image, true));
    }
    if (kept.stale) kept = MakeZoomedPart(image, view);
    DrawZoomedPart(dc, kept, view);
}
