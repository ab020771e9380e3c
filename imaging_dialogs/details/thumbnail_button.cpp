/*
 * The picture is painted only on request: WM_DRAWITEM is reflected to OnDrawItem(), and SetImage()
 * merely takes the new picture and invalidates the button.
 */
#include "imaging_dialogs/details/thumbnail_button.h"

#include "interface/geometry.h"
#include "interface/lines_and_frames.h"
#include "platform/windows/theme.h"

const MessageMap& CThumbnailButton::GetMessageMap() const {
    static const MessageMap map{CButton::GetMessageMap(), reflected<WM_DRAWITEM>(&CThumbnailButton::OnDrawItem)};
    return map;
}

void CThumbnailButton::SetImage(OwnedImage picture) {
    image = std::move(picture);
    // What was drawn belongs to the previous picture, so the next painting mustn't reuse it.
    drawn.stale = true;
    // Before the window exists there is nothing to repaint, and InvalidateRect() with a null
    // handle would redraw all windows.
    if (*this) InvalidateRect(*this);
}

void CThumbnailButton::OnDrawItem(const DRAWITEMSTRUCT& item) {
    const COLORREF ground = GetSysColor(COLOR_BTNFACE);
    FillSolidRect(item.hDC, item.rcItem.left, item.rcItem.top, item.rcItem.right, item.rcItem.bottom, ground);
    if (!image) return;
    RECT place = item.rcItem;
    FitSizeInRect(place, KBLWidth(image.get()), KBLHeight(image.get()));
    PaintZoomedBitmap(item.hDC, image.get(), {.display = place, .area = item.rcItem, .ground = ground}, drawn);
    DrawRectOutline(item.hDC, place.left, place.top, place.right, place.bottom, PS_SOLID, 1,
                    GetSysColor(COLOR_BTNHILIGHT));
}
