#include "drawing/render/clipped_picture.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "drawing/painting/canvas.h"
#include "platform/base/numbers.h"

namespace {
// From the page into the picture's own pixels.
class IntoPicture {
public:
    IntoPicture(const DrawnPicture& picture, SIZE pixels)
        : start(picture.upperLeft)
        , rightX(picture.upperRight.x - start.x)
        , rightY(picture.upperRight.y - start.y)
        , downX(picture.lowerLeft.x - start.x)
        , downY(picture.lowerLeft.y - start.y)
        , area(rightX * downY - rightY * downX)
        , pixels(pixels) {}
    bool isFlat() const { return !(std::abs(area) > 1e-9); }
    POINT operator()(DrawnPoint page) const {
        const double x = page.x - start.x, y = page.y - start.y;
        const double along = (x * downY - y * downX) / area, down = (y * rightX - x * rightY) / area;
        constexpr double farthest = 1e6;
        const auto pixel = [&](double part, int length) {
            return cutHalf(std::clamp(part * length, -farthest, farthest));
        };
        return {pixel(along, pixels.cx), pixel(down, pixels.cy)};
    }

private:
    const DrawnPoint start;
    const double rightX, rightY, downX, downY, area;
    const SIZE pixels;
};

void selectClip(HDC dc, const DrawnClip& clip, const IntoPicture& into) {
    BeginPath(dc);
    for (const DrawnContour& contour : clip.outline) {
        const POINT start = into(contour.start);
        MoveToEx(dc, start.x, start.y);
        for (const DrawnContour::Piece& piece : contour.pieces) {
            const POINT curve[] = {into(piece.first), into(piece.second), into(piece.end)};
            if (piece.curved)
                PolyBezierTo(dc, curve);
            else
                LineTo(dc, curve[2].x, curve[2].y);
        }
        CloseFigure(dc);
    }
    EndPath(dc);
    SetPolyFillMode(dc, clip.winding ? WINDING : ALTERNATE);
    SelectClipPath(dc, RGN_AND);
}
} // namespace

void cutByClips(DrawnPicture& picture) {
    constexpr int enough = 1024; // pixels in each direction
    const PixelMemory& from = *picture.pixels;
    const SIZE size = {std::max(from.width, enough), std::max(from.height, enough)};
    const IntoPicture into(picture, size);
    const Canvas seen(size.cx, size.cy);
    const Pixels fine = into.isFlat() || !seen ? nullptr : createPixels({size.cx, size.cy, 32, true});
    if (!fine) return picture.pixels.reset();
    for (const auto& clip : picture.clips)
        selectClip(seen.dc(), *clip, into);
    FillSolidRect(seen.dc(), {0, 0, size.cx, size.cy}, 0xFFFFFF);
    bool isEmpty = true;
    for (int y = 0; y < size.cy; ++y) {
        const auto* row = reinterpret_cast<const uint32_t*>(from.row(int(int64_t(y) * from.height / size.cy)));
        auto* out = reinterpret_cast<uint32_t*>(fine->row(y));
        for (int x = 0; x < size.cx; ++x) {
            if (!(seen.row(y)[x] & 0xFF)) continue; // stays clear
            out[x] = row[int64_t(x) * from.width / size.cx] | (picture.hasAlpha ? 0 : 0xFF000000);
            isEmpty = false;
        }
    }
    picture.pixels = isEmpty ? nullptr : fine;
    picture.hasAlpha = true;
}
