/*
 * Places, frames and resizes pictures for painting, and draws centred messages.
 */
#include "photo_browser/viewer/picture_painting.h"

#include <algorithm>

#include "imaging/core/images.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/processing.h"
#include "interface/geometry.h"
#include "interface/lines_and_frames.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/text.h"

RECT FitPicture(const RECT& area, int width, int height) {
    RECT fitted = area;
    FitSizeInRect(fitted, width, height);
    return fitted;
}

// The upper and lower strips span the whole width, the side strips only the picture's height, so
// the picture itself isn't painted over.
void FillAround(HDC dc, const RECT& area, const RECT& picture, COLORREF ground) {
    FillSolidRect(dc, RECT{area.left, area.top, area.right, picture.top}, ground);
    FillSolidRect(dc, RECT{area.left, picture.bottom, area.right, area.bottom}, ground);
    FillSolidRect(dc, RECT{area.left, picture.top, picture.left, picture.bottom}, ground);
    FillSolidRect(dc, RECT{picture.right, picture.top, area.right, picture.bottom}, ground);
}

void DrawMessage(HDC dc, const RECT& area, const std::string& text, COLORREF color) {
    const SavedState saved(dc);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, color);
    constexpr UINT lines = DT_CENTER | DT_WORDBREAK | DT_NOPREFIX;
    RECT needed = {0, 0, area.width(), 0};
    // DT_CALCRECT draws nothing; it only sets the height that the wrapped text needs at this
    // width.
    DrawText(dc, text, &needed, lines | DT_CALCRECT);
    RECT place = area;
    // In an area 100 high, text of 40 starts 30 lower; text of 140 starts at the top.
    place.top += std::max((area.height() - needed.height()) / 2, 0);
    DrawText(dc, text, &place, lines);
}

HIMAGE ResizedPicture(HIMAGE image, SIZE size, int interpolation) {
    const HIMAGE colored = KBLbpp(image) == 24 ? image : convertColors(image, 24).release();
    // A very narrow picture can be reduced to a side of 0, which becomes 1 here.
    const HIMAGE resized = colored ? KBLCreateImageFast(std::max(size.cx, 1), std::max(size.cy, 1), 24, 0) : HIMAGE(0);
    if (resized) IPLResize(colored, resized, KBLWidth(resized), KBLHeight(resized), interpolation);
    // Deletes only the temporary conversion, not the caller's image.
    if (colored && colored != image) KBLDeleteImage(colored);
    return resized;
}
