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

void drawTiles(const BitmapPaint& paint, HIMAGE image, DWORD rop) {
    const SIZE tile = tileSize(paint);
    RECT shown = paint.area;
    if (RECT clip; GetClipBox(paint.device.dc, &clip) != ERRORREGION && !clip.empty()) {
        shown = {std::max(shown.left, clip.left), std::max(shown.top, clip.top), std::min(shown.right, clip.right),
                 std::min(shown.bottom, clip.bottom)};
        if (shown.empty()) return;
    }
    const int firstX = paint.area.left + (shown.left - paint.area.left) / tile.cx * tile.cx;
    const int firstY = paint.area.top + (shown.top - paint.area.top) / tile.cy * tile.cy;
    for (int y = firstY; y < shown.bottom; y += tile.cy)
        for (int x = firstX; x < shown.right; x += tile.cx)
            paintImage(paint.device.dc, image, {x, y, x + tile.cx, y + tile.cy}, shown, rop);
}

// On paper a picture that isn't tiled keeps its full resolution.
bool print(const BitmapPaint& paint, HIMAGE image) {
    if (paint.device.state.outputKind() != DrawDevice::onPrinter || paint.fill.tiled || KBLbpp(image) != 24)
        return false;
    const Pixels pixels = pixelsOfBitmap(KBLGetBitmap(image));
    if (!pixels || pixels->bitsPerPixel != 24) return false;
    LaidPicture picture;
    picture.colors = pixels.get();
    picture.part = {0, 0, float(pixels->width), float(pixels->height)};
    const float left = float(paint.area.left), top = float(paint.area.top);
    const float right = float(paint.area.right), bottom = float(paint.area.bottom);
    return PrintPixels(paint.device, picture, {{left, top}, {right, top}, {right, bottom}, {left, bottom}});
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
