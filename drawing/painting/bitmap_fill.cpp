/*
 * Paints an image over a pixel area, stretched once or repeated as tiles, after putting its
 * colours through the device's transform in a copy. Without polygons, BmpFill first offers the
 * work to drawAtOnce, which makes one picture for printers and enhanced metafiles, and falls back
 * to drawTiles when that returns false. With polygons, drawTiles runs twice around a black fill,
 * so that raster operations do the masking. Both ways take their grid from Tiles, which limits it
 * to the clip box.
 */
#include "drawing/painting/bitmap_fill.h"

#include <algorithm>
#include <cmath>

#include "common/drawing/mapper.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/picture_output.h"
#include "drawing/painting/printed_picture.h"
#include "drawing/services/color_transform.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/effects/painting.h"
#include "imaging/effects/processing.h"
#include "platform/base/numbers.h"

namespace {
// Returns a copy with transformed colours, or nothing if the colours don't change.
OwnedImage transformed(HIMAGE image, IVnxColorTransform* colors) {
    // An empty result makes BmpFill go on with the original image, also when duplicating it fails.
    if (!colors || !colors->IsActive() || KBLbpp(image) != 24) return {};
    OwnedImage copy(KblImageDuplicate(image));
    if (copy) colors->TransformImage(image, copy.get());
    return copy;
}

// An untiled fill counts as one tile of the area's size. Mapped lengths can come out negative or
// as 0, but Tiles divides by them, so each side is made at least 1.
SIZE tileSize(const BitmapPaint& paint) {
    if (!paint.fill.tiled) return {paint.area.width(), paint.area.height()};
    const int32_t lengths[] = {paint.fill.tileWidth(), paint.fill.tileHeight()};
    int32_t pixels[] = {lengths[0], lengths[1]};
    if (paint.device.mapper) paint.device.mapper->ScaleCoordinates(lengths, pixels, 2, IVnxMapper::vectors);
    return {std::max(std::abs(pixels[0]), 1), std::max(std::abs(pixels[1]), 1)};
}

// The tiles that are at least partly visible.
struct Tiles {
    explicit Tiles(const BitmapPaint& paint)
        : size(tileSize(paint))
        , shown(paint.area) {
        // If the clip box fails or is empty, the whole area counts as shown.
        if (RECT clip; GetClipBox(paint.device.dc, &clip) != ERRORREGION && !clip.empty())
            shown = {std::max(shown.left, clip.left), std::max(shown.top, clip.top), std::min(shown.right, clip.right),
                     std::min(shown.bottom, clip.bottom)};
        if (shown.empty()) return;
        // Rounds down in whole tiles from the area's corner, not the clip's, so the pattern stays
        // in place whatever is clipped. With area.left 10, shown.left 75 and tiles 30 wide,
        // first.x is 10 + 65 / 30 * 30 = 70. If shown.right is 140, count.cx is 69 / 30 + 1 = 3,
        // for tiles at 70, 100 and 130.
        first = {paint.area.left + (shown.left - paint.area.left) / size.cx * size.cx,
                 paint.area.top + (shown.top - paint.area.top) / size.cy * size.cy};
        count = {(shown.right - first.x - 1) / size.cx + 1, (shown.bottom - first.y - 1) / size.cy + 1};
    }
    // Can reach past the shown part, as the outer tiles are counted whole.
    RECT area() const { return {first.x, first.y, first.x + count.cx * size.cx, first.y + count.cy * size.cy}; }
    const SIZE size;
    RECT shown;
    POINT first;
    SIZE count;
};

void drawTiles(const BitmapPaint& paint, HIMAGE image, DWORD rop) {
    const Tiles tiles(paint);
    const RECT all = tiles.area();
    for (int y = all.top; y < all.bottom; y += tiles.size.cy)
        for (int x = all.left; x < all.right; x += tiles.size.cx)
            paintImage(paint.device.dc, image, {x, y, x + tiles.size.cx, y + tiles.size.cy}, tiles.shown, rop);
}

// Returns all tiles as one picture, no finer than the device needs it. Empty if it would be too large.
OwnedImage joined(const Tiles& tiles, HIMAGE tile, const PaintDevice& device) {
    constexpr double mostPixels = 1 << 25;
    const RECT all = tiles.area();
    // The root scales both sides so that their product meets the limit: 16384 x 8192 is four times
    // 1 << 25, which gives 0.5.
    const double finest =
        std::min({printedScale(device), 1.0, std::sqrt(mostPixels / (double(all.width()) * double(all.height())))});
    // A tile never gets more pixels than it has: at 0.5, a length of 30 needs 15, but a tile of 8
    // keeps its 8.
    const auto pixels = [finest](int length, int own) { return std::clamp(cut(std::ceil(length * finest)), 1, own); };
    const int width = pixels(tiles.size.cx, KBLWidth(tile)), height = pixels(tiles.size.cy, KBLHeight(tile));
    // Each tile is rounded up to whole pixels, so many tiny ones can still exceed the limit. Tiles
    // of one pixel stay that size even at 0.5. The product is taken in double because it could
    // overflow an int.
    if (double(width) * tiles.count.cx * height * tiles.count.cy > 2 * mostPixels) return {};
    OwnedImage reduced;
    // Shrinking the tile once, before it is repeated, saves resizing the large picture. The
    // reduced image must live until the rows are copied, as tile then points to it.
    if (width < KBLWidth(tile) || height < KBLHeight(tile)) {
        reduced.reset(KBLCreateImage(width, height, 24));
        if (!reduced || !IPLResize(tile, reduced.get(), width, height, device.state.resampling)) return {};
        tile = reduced.get();
    }
    OwnedImage image(KBLCreateImage(width * tiles.count.cx, height * tiles.count.cy, 24));
    if (!image) return {};
    // Three bytes per pixel holds because drawAtOnce lets only 24-bit images through. Row padding
    // is left out, so that copies in a row join without gaps.
    const size_t rowBytes = 3 * size_t(width);
    for (int y = 0; y < height * tiles.count.cy; ++y) {
        const uint8_t* from = KBLGetBits(tile) + ptrdiff_t(y % height) * KBLGetScanBytes(tile);
        uint8_t* to = KBLGetBits(image.get()) + ptrdiff_t(y) * KBLGetScanBytes(image.get());
        for (int column = 0; column < tiles.count.cx; ++column)
            std::copy_n(from, rowBytes, to + rowBytes * size_t(column));
    }
    return image;
}

// Draws a single picture on paper and into metafiles, where tiles would have seams.
bool drawAtOnce(const BitmapPaint& paint, HIMAGE image) {
    const int output = paint.device.state.outputKind();
    if ((output != DrawDevice::onPrinter && output != DrawDevice::inEnhMetafile) || KBLbpp(image) != 24) return false;
    const bool isTiled = paint.fill.tiled;
    const Tiles tiles(paint);
    // With nothing to show the work counts as done, and BmpFill doesn't go on to drawTiles.
    if (tiles.shown.empty()) return true;
    const OwnedImage all = isTiled ? joined(tiles, image, paint.device) : OwnedImage();
    if (isTiled && !all) return false;
    const Pixels pixels = pixelsOfBitmap(KBLGetBitmap(isTiled ? all.get() : image));
    if (!pixels || pixels->bitsPerPixel != 24) return false;
    LaidPicture picture;
    picture.colors = pixels.get();
    picture.part = {0, 0, float(pixels->width), float(pixels->height)};
    // The joined picture holds whole tiles, so it is laid over the whole grid. Fitting it to
    // paint.area would change the tile size.
    const RECT area = isTiled ? tiles.area() : paint.area;
    const float left = float(area.left), top = float(area.top);
    const float right = float(area.right), bottom = float(area.bottom);
    const tagFPOINT corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    // Patterns may be coarse, and their pixels have sharp edges.
    if (output == DrawDevice::onPrinter)
        return PrintPixels(paint.device, picture, corners, tiles.shown,
                           isTiled ? Enlarged::sharply : Enlarged::smoothly);
    // BmpFill has already transformed the colours, so none are passed on here.
    const PaintDevice inOwnColors{paint.device.dc, paint.device.mapper, nullptr, paint.device.state};
    PaintPicture(inOwnColors, picture, corners, area);
    return true;
}
} // namespace

void BmpFill(const BitmapPaint& paint) {
    if (!paint.image || paint.area.empty()) return;
    const OwnedImage copy = transformed(paint.image, paint.device.colors);
    const HIMAGE image = copy ? copy.get() : paint.image;
    if (!paint.polygons) {
        if (!drawAtOnce(paint, image)) drawTiles(paint, image, SRCCOPY);
        return;
    }
    // The picture is inverted twice, so only the black polygons that are drawn in between show it.
    drawTiles(paint, image, SRCINVERT);
    {
        const SelectedTools tools(paint.device.dc, nullptr, CreateSolidBrush(0));
        fillPolygons(paint.device.dc, *paint.polygons);
    }
    // Has to cover the same pixels with the same image as the first pass. A background of 0xF0
    // under a picture value of 0x3C becomes 0xCC and now 0xF0 again, while black inside the
    // polygons becomes 0x3C.
    drawTiles(paint, image, SRCINVERT);
}
