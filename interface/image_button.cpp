/*
 * Paints an owner-drawn button as a centred picture and can hand the focus back after a click.
 * SetImages stores the picture and its mask colour, and loadImages turns them into an image list,
 * which is built anew after ChangeImage or a change of the system colours. The tooltip is created
 * by the first OnDrawItem, so SetTipText has no effect before that.
 */
#include "interface/image_button.h"

#include "interface/disabled_look.h"
#include "interface/lines_and_frames.h"
#include "platform/graphics/scale.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

const MessageMap& CImageButton::GetMessageMap() const {
    static const MessageMap map{
        CButton::GetMessageMap(),
        reflected<WM_DRAWITEM>(&CImageButton::OnDrawItem),
        on<WM_SETFOCUS>(&CImageButton::OnSetFocus),
        on<WM_LBUTTONUP>(&CImageButton::OnButtonUp),
        on<WM_RBUTTONUP>(&CImageButton::OnButtonUp),
        on<WM_LBUTTONDBLCLK>(&CImageButton::OnLButtonDblClk),
        on<WM_SYSCOLORCHANGE>(&CImageButton::OnColorChange),
    };
    return map;
}

void CImageButton::loadImages() {
    const CBitmap bitmap = picture.Load();
    const auto info = GetBitmapInfo(bitmap);
    // If the picture has no bitmap information, the previous list and size stay in use.
    if (!info) return;
    imageSize = {info->bmWidth, info->bmHeight};
    images = ImageList_Create(imageSize.cx, imageSize.cy, ILC_COLOR24 | ILC_MASK, 1, 1);
    ImageList_AddMasked(images, bitmap, mask);
    ImageListIconToBitmap(images);
}

void CImageButton::SetImages(const ResourcePicture& newPicture, COLORREF newMask, bool returnFocusNow, bool flatNow) {
    returnFocus = returnFocusNow;
    flat = flatNow;
    picture = newPicture;
    mask = newMask;
    loadImages();
}

void CImageButton::ChangeImage(const ResourcePicture& newPicture, COLORREF newMask) {
    if (!*this) return;
    picture = newPicture;
    mask = newMask;
    OnColorChange();
}

// Loads the pictures again, since they contain the colours of the previous theme.
void CImageButton::OnColorChange() {
    loadImages();
    InvalidateRect(*this, nullptr, false);
}

void CImageButton::SetTipText(const std::string& text) {
    if (toolTip) toolTip.AddTool(*this, text);
}

void CImageButton::OnDrawItem(const DRAWITEMSTRUCT& item) {
    if (!toolTip) {
        toolTip.Create(*this, TTS_ALWAYSTIP);
        toolTip.AddTool(*this, GetWindowText(*this));
    }
    const RECT& rect = item.rcItem;
    LookState look = lookOf(item);
    look.pressed &= !flat;
    FillSolidRect(item.hDC, rect, GetSysColor(COLOR_BTNFACE));
    if (!flat) Style::button(item.hDC, rect, look);
    const int shift = look.pressed ? px(1) : 0;
    // look.disabled serves as the index: 0 is the normal picture, 1 the disabled one. A picture 16
    // wide in a button 24 wide starts 4 from its left edge, plus the shift while it is pressed.
    ImageList_Draw(images, look.disabled, item.hDC, rect.left + shift + (rect.width() - imageSize.cx) / 2,
                   rect.top + shift + (rect.height() - imageSize.cy) / 2);
}

void CImageButton::OnSetFocus(HWND before) {
    Default();
    previousFocus = before;
}

void CImageButton::OnButtonUp() {
    Default();
    // Default reports the click, and its handler may destroy this button or the earlier control,
    // so both are checked first.
    if (*this && returnFocus && IsWindow(previousFocus)) SetFocus(previousFocus);
}

void CImageButton::OnLButtonDblClk(UINT keys, POINT point) {
    // Handles the second press of a double click as an ordinary press, so that fast clicking
    // counts every click.
    SendMessage(*this, WM_LBUTTONDOWN, keys, MAKELPARAM(point.x, point.y));
}
