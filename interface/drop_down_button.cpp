#include "interface/drop_down_button.h"

#include "Platform_pictures_ids.h"
#include "interface/disabled_look.h"
#include "interface/own_messages.h"
#include "platform/graphics/scale.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

namespace {
constexpr int pictureWidth = 23, arrowWidth = 12, imageInset = 3, arrowTop = 9;
}

const MessageMap& CDropDownButton::GetMessageMap() const {
    static const MessageMap map{
        CButton::GetMessageMap(),
        reflected<WM_DRAWITEM>(&CDropDownButton::OnDrawItem),
        on<WM_LBUTTONDOWN>(&CDropDownButton::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&CDropDownButton::OnLButtonDblClk),
        on<WM_CONTEXTMENU>(&CDropDownButton::OnContextMenu),
        on<MSG_SKIN_CHANGED>(&CDropDownButton::OnSkinChanged),
    };
    return map;
}

CDropDownButton::CDropDownButton(const ResourcePicture& picture, COLORREF mask)
    : picture(picture)
    , mask(mask) {
    LoadImages();
}

int CDropDownButton::GetWidth() { return px(pictureWidth) + px(arrowWidth); }

bool CDropDownButton::Create(HWND toolbar, UINT command, const RECT& place) {
    return CWnd::Create(toolbar, int(command), place, WS_CHILD | BS_OWNERDRAW);
}

void CDropDownButton::LoadImages() {
    const CBitmap bitmap = picture.Load();
    const auto info = GetBitmapInfo(bitmap);
    if (!info) return;
    images = ImageList_Create(info->bmWidth, info->bmHeight, ILC_COLOR24 | ILC_MASK, 1, 1);
    ImageList_AddMasked(images, bitmap, mask);
    ImageListIconToBitmap(images);
}

void CDropDownButton::OnDrawItem(const DRAWITEMSTRUCT& item) const {
    const bool isPressed = item.itemState & ODS_SELECTED, isDisabled = item.itemState & ODS_DISABLED;
    const bool arrowDown = isPressed || isOpen;
    RECT picture = item.rcItem, arrow = item.rcItem;
    picture.right = arrow.left = item.rcItem.left + px(pictureWidth);

    FillSolidRect(item.hDC, item.rcItem, GetSysColor(COLOR_BTNFACE));
    const int shift = px(imageInset) + (isPressed ? px(1) : 0), arrowShift = arrowDown ? px(1) : 0;
    ImageList_Draw(images, isDisabled, item.hDC, picture.left + shift, picture.top + shift);
    Style::icon(item.hDC, arrow.left + px(imageInset) + arrowShift, arrow.top + px(arrowTop) + arrowShift,
                Platform_ids::DropDownSign, themeColor(isDisabled ? Color::IconDisabled : Color::IconQuiet));
    if (isDisabled || !(arrowDown || item.itemState & ODS_HOTLIGHT)) return;
    Style::edge(item.hDC, picture, !isPressed);
    Style::edge(item.hDC, arrow, !arrowDown);
}

// Clicks on the arrow aren't passed to the button. Otherwise its command would follow the command from the menu.
void CDropDownButton::OnLButtonDown(UINT, POINT point) {
    if (point.x < px(pictureWidth)) {
        Default();
        return;
    }
    isOpen = true;
    InvalidateRect(*this, nullptr, false);
    PostMessage(*this, WM_CONTEXTMENU, WPARAM(HWND(*this)));
}

void CDropDownButton::OnLButtonDblClk(UINT keys, POINT point) {
    SendMessage(*this, WM_LBUTTONDOWN, keys, MAKELPARAM(point.x, point.y));
}

void CDropDownButton::OnContextMenu() {
    isOpen = true;
    RedrawWindow(*this, nullptr, false, true);
    const int chosen = handler ? handler(*this) : 1;
    // Removes the click that has closed the menu, since it would open the menu again.
    MSG click;
    for (const UINT message : {WM_LBUTTONDOWN, WM_RBUTTONDOWN, WM_MBUTTONDOWN})
        if (chosen == 0 && PeekMessage(&click, nullptr, message, message, PM_REMOVE)) break;
    isOpen = false;
    if (*this) InvalidateRect(*this);
}

void CDropDownButton::OnSkinChanged() {
    LoadImages();
    InvalidateRect(*this, nullptr, false);
}
