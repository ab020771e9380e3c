// Loads pictures: the version with the best resolution for the screen, in the colours of the theme.
#include <algorithm>
#include <map>

#include "platform/base/locale.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/icon.h"
#include "platform/windows/resource_file.h"
#include "platform/windows/resource_picture.h"
#include "platform/windows/resources.h"
#include "platform/windows/style_pictures.h"
#include "platform/windows/theme.h"
#include "platform/windows/window.h"

namespace {
// The picture refers to bytes inside the file. That is why the callers hold their own pointer to
// the file until the pixels are made.
std::optional<ResourcePicture> find(const std::shared_ptr<const ResourceFile>& file, UINT id) {
    if (!file) return std::nullopt;
    auto bytes = file->find(ResourceFile::Picture, id);
    return bytes.empty() ? std::nullopt : readResourcePicture(bytes, px(96));
}

COLORREF colorOf(const ResourcePicture& picture) {
    // A name that the theme doesn't know gives the usual icon colour.
    return themeColor(colorByName(picture.color).value_or(Color::Icon));
}

// Callers remove the background by its mask colour, so half-transparent pixels are blended with the colour of the bar.
Pixels onFace(const ResourcePicture& picture) {
    Pixels pixels = colorCoverage(picture, colorOf(picture));
    if (!pixels) return nullptr;
    const COLORREF face = themeColor(Color::Face);
    // In the order of the bytes in a pixel, blue first, so that one index serves both.
    const int ground[] = {GetBValue(face), GetGValue(face), GetRValue(face)};
    constexpr uint8_t mask = 192;
    for (int y = 0; y < pixels->height; ++y)
        for (int x = 0; x < pixels->width; ++x) {
            uint8_t* pixel = pixels->row(y) + 4 * x;
            // The pixels are premultiplied already, so only the share of the background is added.
            // With 100 in the pixel, alpha 128 and a background of 240, that is 100 + 120 = 220.
            // Pixels without any coverage get the mask colour instead.
            for (int i = 0; i < 3; ++i)
                pixel[i] = pixel[3] ? uint8_t(pixel[i] + (ground[i] * (255 - pixel[3]) + 127) / 255) : mask;
            // Cleared only now, because the loop above still needs the alpha.
            pixel[3] = 0;
        }
    return pixels;
}
} // namespace

HBITMAP LoadBitmap(HMODULE module, UINT id) {
    auto file = resourceFile(module);
    auto picture = find(file, id);
    if (!picture) return nullptr;
    // For this kind the field holds the name of the drawing, not of a colour.
    if (picture->kind == ResourcePicture::Drawn) return drawnPicture(picture->color);
    Pixels pixels =
        picture->kind == ResourcePicture::Toolbar ? onFace(*picture) : colorCoverage(*picture, colorOf(*picture));
    return pixels ? bitmapFromPixels(std::move(pixels)) : nullptr;
}

HBITMAP LoadBitmapInColor(HMODULE module, UINT id, COLORREF color) {
    auto file = resourceFile(module);
    auto picture = find(file, id);
    // A drawn picture has no coverage that could be coloured.
    if (!picture || picture->kind == ResourcePicture::Drawn) return nullptr;
    Pixels pixels = colorCoverage(*picture, color);
    return pixels ? bitmapFromPixels(std::move(pixels)) : nullptr;
}

HICON LoadIcon(HMODULE module, UINT id) {
    auto file = resourceFile(module);
    auto picture = find(file, id);
    if (!picture || picture->kind == ResourcePicture::Drawn) return nullptr;
    return CreateIcon(colorCoverage(*picture, colorOf(*picture)));
}

namespace {
// White with a thin black outline, so that it is visible on every background.
Pixels cursorPixels(const ResourcePicture& picture) {
    constexpr int edge = 1;
    // One pixel larger on each side, so that the outline fits around shapes that touch the border.
    Pixels pixels = createPixels({picture.width + 2 * edge, picture.height + 2 * edge, 32, true});
    auto coverage = [&](int x, int y) -> int {
        // The outline also asks for neighbours beyond the border, which count as empty.
        if (x < 0 || y < 0 || x >= picture.width || y >= picture.height) return 0;
        return picture.coverage[size_t(y) * size_t(picture.width) + size_t(x)];
    };
    for (int y = 0; pixels && y < pixels->height; ++y)
        for (int x = 0; x < pixels->width; ++x) {
            // Position x in the result is x - 1 in the picture, so offsets from -2 to 0 cover the
            // pixel and its eight neighbours. The strongest of them becomes the alpha, and the
            // pixel's own coverage the white in it. Own 0 beside a neighbour of 255 gives opaque
            // black, the outline. Since the pixel itself is among the nine, its white never
            // exceeds the alpha, as premultiplied pixels require.
            int near = 0, own = coverage(x - edge, y - edge);
            for (int dy = -2 * edge; dy <= 0; ++dy)
                for (int dx = -2 * edge; dx <= 0; ++dx)
                    near = std::max(near, coverage(x + dx, y + dy));
            uint8_t* pixel = pixels->row(y) + 4 * x;
            pixel[0] = pixel[1] = pixel[2] = uint8_t(own);
            pixel[3] = uint8_t(near);
        }
    return pixels;
}
} // namespace

HCURSOR LoadCursor(HMODULE module, UINT id) {
    static std::map<std::pair<HMODULE, UINT>, HCURSOR> kept;
    // The new entry starts as null, so a cursor that can't be loaded isn't looked for again. No
    // colour is in the key, since cursors don't follow the theme.
    auto [place, missing] = kept.try_emplace({module, id});
    if (!missing) return place->second;
    auto file = resourceFile(module);
    auto picture = find(file, id);
    if (!picture || picture->kind != ResourcePicture::Cursor) return nullptr;
    HBITMAP bitmap = bitmapFromPixels(cursorPixels(*picture));
    size_t comma = picture->color.find(',');
    // The hot spot is stored unscaled and moves by 1 for the outline. If px() doubles, "3,5"
    // becomes 7 and 11. Without a comma, npos + 1 is 0, so the same text is read for both.
    POINT hot{px(parseInteger(picture->color)) + 1, px(parseInteger(picture->color.substr(comma + 1))) + 1};
    place->second = CreateCursor(bitmap, hot);
    DeleteObject(bitmap);
    return place->second;
}
