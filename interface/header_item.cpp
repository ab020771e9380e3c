// Draws the parts of a header item from left to right: image, text, sorting mark, bitmap.
#include <algorithm>

#include "interface/flat_header_ctrl.h"
#include "interface/lines_and_frames.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/theme.h"

namespace {
constexpr int apart = 6, arrowSize = 8;

// The triangle points up for ascending and down for descending. Without scaling, the size is 8 and
// the tip begins 3 pixels from the left; in a rectangle 20 high, the arrow covers the rows 5 to
// 12.
void drawSortArrow(HDC dc, int x, const RECT& rect, bool ascending) {
    const int size = px(arrowSize), half = (size - 1) / 2;
    const int top = rect.top + (rect.height() - size - 1) / 2, bottom = top + size - 1;
    const COLORREF light = GetSysColor(COLOR_BTNHIGHLIGHT), dark = GetSysColor(COLOR_BTNSHADOW);
    if (ascending) {
        DrawSolidLine(dc, x + half + 1, top, x + size - 1, bottom, light);
        DrawSolidLine(dc, x + size - 1, bottom, x, bottom, light);
        DrawSolidLine(dc, x + half, top, x, bottom, dark);
    } else {
        DrawSolidLine(dc, x + half + 1, bottom, x + size - 1, top, light);
        DrawSolidLine(dc, x + half, bottom, x, top, dark);
        DrawSolidLine(dc, x, top, x + size, top, dark);
    }
}

void drawBitmap(HDC dc, HBITMAP bitmap, RECT& rect, bool atRight) {
    const auto info = GetBitmapInfo(bitmap);
    // A bitmap that doesn't fit is left out as a whole, and the rectangle stays as it is, so the
    // text gets the space.
    if (!info || info->bmWidth > rect.width() || info->bmHeight > rect.height()) return;
    const CMemoryDC source(dc);
    const Selected picture(source, bitmap);
    BitBlt(dc, atRight ? rect.right - info->bmWidth : rect.left, rect.top + (rect.height() - info->bmHeight) / 2,
           info->bmWidth, info->bmHeight, source, 0, 0, SRCCOPY);
    atRight ? rect.right -= info->bmWidth + px(apart) : rect.left += info->bmWidth + px(apart);
}

// False: the item has an image that can't be drawn.
bool drawImage(HDC dc, HIMAGELIST images, const HDITEM& item, RECT& rect) {
    int width = 0, height = 0;
    ImageList_GetIconSize(images, &width, &height);
    // Limits the clipping to this function, so that the text and the arrow drawn later aren't
    // affected.
    const SavedState saved(dc);
    IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
    if (!ImageList_Draw(images, item.iImage, dc, rect.left, rect.top + (rect.height() - height) / 2)) return false;
    rect.left += width + px(apart);
    return true;
}
} // namespace

// Each part that is drawn takes its width and a gap away from rect, so the order of the steps
// decides the layout and the text gets what remains. The caller must have selected the font
// already, because the text is measured with it.
void CFlatHeaderCtrl::DrawHeaderItem(HDC dc, RECT rect, const HDITEM& item, bool sorted, bool ascending) {
    const int side = item.fmt & HDF_JUSTIFYMASK;
    // The two bits for the alignment can also hold 3, which has no entry in the table of sides
    // below.
    if (side == HDF_JUSTIFYMASK) return;
    const bool hasBitmap = item.fmt & HDF_BITMAP && item.hbm;
    const bool bitmapAtRight = side != HDF_RIGHT || item.fmt & HDF_BITMAP_ON_RIGHT;
    if (hasBitmap && !bitmapAtRight) drawBitmap(dc, item.hbm, rect, false);
    if (item.fmt & HDF_IMAGE && !drawImage(dc, HIMAGELIST(SendMessage(*this, HDM_GETIMAGELIST)), item, rect)) return;
    if (hasBitmap && bitmapAtRight) drawBitmap(dc, item.hbm, rect, true);

    const int arrow = px(arrowSize);
    const bool hasArrow = sorted && rect.width() >= arrow;
    const std::string text = item.fmt & HDF_STRING ? item.pszText : std::string();
    SIZE size;
    GetTextExtentPoint(dc, text, &size);
    // The place at the right edge has to be computed before the rectangle is shortened for the
    // arrow.
    int arrowX = rect.right - arrow;
    if (hasArrow) rect.right -= arrow + px(apart);
    // The arrow follows a short text directly but never passes the right edge. Without scaling, in
    // a rectangle from 0 to 100, a text of 30 puts it at 36; a text of 90 leaves it at 92, and the
    // text is cut at 86.
    if (side == HDF_LEFT && !text.empty()) arrowX = std::min<int>(arrowX, rect.left + size.cx + px(apart));
    if (side == HDF_LEFT && text.empty()) arrowX = rect.left;
    if (hasArrow) drawSortArrow(dc, arrowX, rect, ascending);

    // Indexed by the alignment: HDF_LEFT is 0, HDF_RIGHT is 1 and HDF_CENTER is 2.
    constexpr UINT sides[] = {DT_LEFT, DT_RIGHT, DT_CENTER};
    if (!rect.empty())
        DrawText(dc, text, &rect, sides[side] | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}
