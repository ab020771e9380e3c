#include "interface/disabled_look.h"

#include <algorithm>

#include "platform/classes/gdi_objects.h"
#include "platform/graphics/pixels.h"
#include "platform/windows/theme.h"

namespace {
int grey(COLORREF color) { return (GetRValue(color) * 77 + GetGValue(color) * 150 + GetBValue(color) * 29) / 256; }

// The opacity of faint pictures, of 255. Chosen so that the colour of icons becomes that of disabled icons.
int strength() {
    const int face = grey(themeColor(Color::Face)), icon = grey(themeColor(Color::Icon));
    return face == icon ? 0 : std::clamp(255 * (grey(themeColor(Color::IconDisabled)) - face) / (icon - face), 0, 255);
}
} // namespace

HICON BitmapOnBackground(HICON picture) {
    const Pixels source = GetIconPixels(picture);
    if (!source) return nullptr;
    const Pixels faint = copyPixels(*source);
    const COLORREF face = themeColor(Color::Face);
    const int ground[] = {GetBValue(face), GetGValue(face), GetRValue(face)}, part = strength();
    for (int y = 0; faint && y < faint->height; ++y) {
        uint8_t* pixel = faint->row(y);
        for (int x = 0; x < faint->width; ++x, pixel += 4) {
            const int light = grey(RGB(pixel[2], pixel[1], pixel[0]));
            for (int i = 0; i < 3; ++i)
                pixel[i] = uint8_t((light * part + ground[i] * pixel[3] / 255 * (255 - part) + 127) / 255);
        }
    }
    return CreateIcon(faint);
}

void ImageListIconToBitmap(HIMAGELIST list) {
    const Owned<HICON> first = ImageList_GetIcon(list, 0);
    const Owned<HICON> faint = BitmapOnBackground(first);
    ImageList_AddIcon(list, faint);
}
