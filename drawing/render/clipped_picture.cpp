#include "drawing/render/clipped_picture.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "drawing/painting/canvas.h"
#include "platform/base/numbers.h"

namespace {
// Converts coordinates of the page into pixels of the picture.
class IntoPicture {
public:
    IntoPicture(const DrawnPicture& picture, SIZE pixels)
        : pixels(pixels) {
        const RealPoint start = picture.upperLeft, right = picture.upperRight - start, down = picture.lowerLeft - start;
        const Matrix place{right.x, right.y, down.x, down.y, start.x, start.y};
        isFlat = !(std::abs(place.area()) > 1e-9);
        if (!isFlat) toPart = place.inverse();
    }
    POINT operator()(const RealPoint& page) const {
        const RealPoint part = toPart(page);
        constexpr double farthest = 1e6;
        const auto pixel = [&](double part, int length) {
            return cutHalf(std::clamp(part * length, -farthest, farthest));
        };
        return {pixel(part.x, pixels.cx), pixel(part.y, pixels.cy)};
    }
    bool isFlat;

private:
    Matrix toPart;
    const SIZE pixels;
};

void selectClip(HDC dc, const DrawnClip& clip, const IntoPicture& into) {
    BeginPath(dc);
    for (const Outline::Contour& contour : clip.outline.contours()) {
        const POINT start = into(contour.start());
        MoveToEx(dc, start.x, start.y);
        contour.trace(
            [&](const RealPoint& to) {
                const POINT end = into(to);
                LineTo(dc, end.x, end.y);
            },
            [&](const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
                PolyBezierTo(dc, {{into(control1), into(control2), into(end)}});
            });
        CloseFigure(dc);
    }
    EndPath(dc);
    SetPolyFillMode(dc, clip.winding ? WINDING : ALTERNATE);
    SelectClipPath(dc, RGN_AND);
}

// Keeps only this part of the picture, and adjusts its position.
void crop(DrawnPicture& picture, const RECT& part) {
    const Pixels whole = picture.pixels, cropped = createPixels({part.width(), part.height(), 32, true});
    if (!cropped) return;
    for (int y = 0; y < cropped->height; ++y)
        std::copy_n(whole->row(part.top + y) + size_t(part.left) * 4, size_t(cropped->width) * 4, cropped->row(y));
    const RealPoint start = picture.upperLeft, right = picture.upperRight - start, down = picture.lowerLeft - start;
    const auto at = [&](int x, int y) {
        const double across = double(x) / whole->width, along = double(y) / whole->height;
        return RealPoint{start.x + right.x * across + down.x * along, start.y + right.y * across + down.y * along};
    };
    picture.upperLeft = at(part.left, part.top);
    picture.upperRight = at(part.right, part.top);
    picture.lowerLeft = at(part.left, part.bottom);
    picture.pixels = cropped;
}
} // namespace

void cutByClips(DrawnPicture& picture) {
    constexpr int enough = 1024; // minimum resolution in each direction
    const PixelMemory& from = *picture.pixels;
    const SIZE size = {std::max(from.width, enough), std::max(from.height, enough)};
    const IntoPicture into(picture, size);
    const Canvas seen(size.cx, size.cy);
    const Pixels fine = into.isFlat || !seen ? nullptr : createPixels({size.cx, size.cy, 32, true});
    if (!fine) return picture.pixels.reset();
    for (const auto& clip : picture.clips)
        selectClip(seen.dc(), *clip, into);
    FillSolidRect(seen.dc(), {0, 0, size.cx, size.cy}, 0xFFFFFF);
    RECT part{size.cx, size.cy, 0, 0}; // the visible part
    int64_t count = 0;
    for (int y = 0; y < size.cy; ++y) {
        const auto* row = reinterpret_cast<const uint32_t*>(from.row(int(int64_t(y) * from.height / size.cy)));
        auto* out = reinterpret_cast<uint32_t*>(fine->row(y));
        for (int x = 0; x < size.cx; ++x) {
            if (!(seen.row(y)[x] & 0xFF)) continue; // remains transparent
            out[x] = row[int64_t(x) * from.width / size.cx] | (picture.hasAlpha ? 0 : 0xFF000000);
            ++count;
            part = {std::min(part.left, x), std::min(part.top, y), std::max(part.right, x + 1),
                    std::max(part.bottom, y + 1)};
        }
    }
    picture.pixels = part.empty() ? nullptr : fine;
    if (!picture.pixels) return;
    picture.hasAlpha |= count < int64_t(part.width()) * part.height();
    crop(picture, part);
}
