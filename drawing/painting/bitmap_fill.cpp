#include "drawing/painting/bitmap_fill.h"

#include <algorithm>

#include "common/drawing/mapper.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/printed_picture.h"
#include "drawing/services/color_transform.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/effects/painting.h"

namespace {
// Returns a copy with transformed colours, or nothing if the colours don't change.
OwnedImage transformed(HIMAGE image, IVnxColorTransform* colors) {
    if (!colors || !colors->IsActive() || KBLbpp(image) != 24) return {};
    OwnedImage copy(KblImageDuplicate(image));
    if (copy) colors->TransformImage(image, copy.get());
    return copy;
}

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
        if (RECT clip; GetClipBox(paint.device.dc, &clip) != ERRORREGION && !clip.empty())
            shown = {std::max(shown.left, clip.left), std::max(shown.top, clip.top), std::min(shown.right, clip.right),
                     std::min(shown.bottom, clip.bottom)};
        if (shown.empty()) return;
        first = {paint.area.left + (shown.left - paint.area.left) / size.cx * size.cx,
                 paint.area.top + (shown.top - paint.area.top) / size.cy * size.cy};
        count = {(shown.right - first.x - 1) / size.cx + 1, (shown.bottom - first.y - 1) / size.cy + 1};
    }
    RECT tile(int column, int row) const {
        const POINT at = {first.x + column * size.cx, first.y + row * size.cy};
        return {at.x, at.y, at.x + size.cx, at.y + size.cy};
    }
    const SIZE size;
    RECT shown;
    POINT first;
    SIZE count;
};

void drawTiles(const BitmapPaint& paint, HIMAGE image, DWORD rop) {
    const Tiles tiles(paint);
    for (int row = 0; row < tiles.count.cy; ++row)
        for (int column = 0; column < tiles.count.cx; ++column)
            paintImage(paint.device.dc, image, tiles.tile(column, row), tiles.shown, rop);
}

// On paper pictures keep their full resolution.
bool print(const BitmapPaint& paint, HIMAGE image) {
    if (paint.device.state.outputKind() != DrawDevice::onPrinter || KBLbpp(image) != 24) return false;
    const Pixels pixels = pixelsOfBitmap(KBLGetBitmap(image));
    if (!pixels || pixels->bitsPerPixel != 24) return false;
    LaidPicture picture;
    picture.colors = pixels.get();
    picture.part = {0, 0, float(pixels->width), float(pixels->height)};
    const Tiles tiles(paint);
    const RECT area = paint.fill.tiled ? tiles.tile(0, 0) : paint.area;
    const float left = float(area.left), top = float(area.top);
    const float right = float(area.right), bottom = float(area.bottom);
    const tagFPOINT corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    if (!paint.fill.tiled) return PrintPixels(paint.device, picture, corners);
    return tiles.shown.empty() || PrintTiles(paint.device, picture, corners, tiles.count);
}
} // namespace

void BmpFill(const BitmapPaint& paint) {
    if (!paint.image || paint.area.empty()) return;
    const OwnedImage copy = transformed(paint.image, paint.device.colors);
    const HIMAGE image = copy ? copy.get() : paint.image;
    if (!paint.polygons) {
        if (!print(paint, image)) drawTiles(paint, image, SRCCOPY);
        return;
    }
    // The picture is inverted twice, so only the black polygons that are drawn in between show it.
    drawTiles(paint, image, SRCINVERT);
    {
        const SelectedTools tools(paint.device.dc, nullptr, CreateSolidBrush(0));
        fillPolygons(paint.device.dc, *paint.polygons);
    }
    drawTiles(paint, image, SRCINVERT);
}
