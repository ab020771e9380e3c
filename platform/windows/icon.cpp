/*
 * Keeps icons in a handle table, each with its pixel memory and a bitmap made from it, which is
 * what drawing blends onto the target. Both ways of creating an icon end in the same function,
 * which accepts only 32-bit pixels.
 */
#include "platform/windows/icon.h"

#include "platform/base/handle_table.h"
#include "platform/graphics/gdi.h"

namespace {
// Owns the bitmap, which is deleted together with the record.
struct Icon {
    Pixels pixels;
    HBITMAP bitmap;
    ~Icon() { DeleteObject(bitmap); }
};

HandleTable<HICON, Icon>& icons() {
    static HandleTable<HICON, Icon> table;
    return table;
}
} // namespace

HICON CreateIcon(Pixels pixels) {
    if (!pixels || pixels->bitsPerPixel != 32) return nullptr;
    // Must come before the next line, which moves the pixels away.
    HBITMAP bitmap = bitmapFromPixels(pixels);
    return icons().add(std::shared_ptr<Icon>(new Icon{std::move(pixels), bitmap}));
}

HICON CreateIcon(HBITMAP picture, COLORREF mask) {
    auto info = GetBitmapInfo(picture);
    if (!info) return nullptr;
    Pixels pixels = createPixels({info->bmWidth, info->bmHeight, 32, true});
    if (!pixels) return nullptr;
    HDC dc = CreateCompatibleDC(nullptr);
    HBITMAP old = SelectObject(dc, picture);
    for (int y = 0; y < pixels->height; ++y)
        for (int x = 0; x < pixels->width; ++x) {
            COLORREF color = GetPixel(dc, x, y);
            // Skipped pixels keep what createPixels() put there. The others become opaque, so
            // their colours need no premultiplying.
            if (color == mask) continue;
            uint8_t* pixel = pixels->row(y) + 4 * x;
            pixel[0] = GetBValue(color);
            pixel[1] = GetGValue(color);
            pixel[2] = GetRValue(color);
            pixel[3] = 255;
        }
    SelectObject(dc, old);
    DeleteDC(dc);
    return CreateIcon(std::move(pixels));
}

HICON CopyIcon(HICON icon) {
    // Copies the pixels, so that the new icon does not depend on the old one.
    auto found = icons().find(icon);
    return found ? CreateIcon(copyPixels(*found->pixels)) : nullptr;
}

bool DestroyIcon(HICON icon) { return icons().remove(icon) != nullptr; }

Pixels GetIconPixels(HICON icon) {
    auto found = icons().find(icon);
    // This is the icon's own memory, not a copy.
    return found ? found->pixels : nullptr;
}

SIZE GetIconSize(HICON icon) {
    auto found = icons().find(icon);
    return found ? SIZE{found->pixels->width, found->pixels->height} : SIZE{};
}

bool DrawIconEx(HDC dc, int x, int y, HICON icon, int width, int height) {
    auto found = icons().find(icon);
    if (!found) return false;
    const PixelMemory& pixels = *found->pixels;
    HDC memory = CreateCompatibleDC(dc);
    HBITMAP old = SelectObject(memory, found->bitmap);
    // Each zero is replaced separately: a 16 x 16 icon with width 32 and height 0 is drawn as 32 x
    // 16.
    bool drawn = AlphaBlend(dc, x, y, width ? width : pixels.width, height ? height : pixels.height, memory, 0, 0,
                            pixels.width, pixels.height, 255);
    SelectObject(memory, old);
    DeleteDC(memory);
    return drawn;
}
