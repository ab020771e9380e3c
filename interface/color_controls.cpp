/*
 * Contains three independent controls. CImageStatic loads a bitmap into an image list and paints
 * the first image, CGradientBar paints a blend of two colours column by column, and CHexColorEdit
 * converts between a colour and its hexadecimal text. The first two keep what they need for
 * repainting, while the edit field stores the colour just as its text.
 */
#include "interface/color_controls.h"

#include <algorithm>
#include <charconv>

#include "interface/lines_and_frames.h"
#include "platform/classes/device_contexts.h"
#include "platform/windows/format_text.h"
#include "platform/windows/theme.h"

// ---- a picture ------------------------------------------------------------------------------------------------------

const MessageMap& CImageStatic::GetMessageMap() const {
    static const MessageMap map{CStatic::GetMessageMap(), on<WM_PAINT>(&CImageStatic::OnPaint),
                                on<WM_SYSCOLORCHANGE>(&CImageStatic::OnColorChange)};
    return map;
}

void CImageStatic::OnColorChange() {
    // LoadImages() has kept its arguments for this call. Without an earlier successful load there
    // is nothing to renew.
    if (images) LoadImages(picture, width, mask);
    InvalidateRect(*this);
}

void CImageStatic::LoadImages(const ResourcePicture& newPicture, int imageWidth, COLORREF newMask) {
    picture = newPicture;
    width = imageWidth;
    mask = newMask;
    const CBitmap bitmap = picture.Load();
    const auto info = GetBitmapInfo(bitmap);
    // If the bitmap can't be loaded, the previous images remain, though the new arguments are
    // stored already.
    if (!info) return;
    // The height comes from the bitmap, the width from the caller: a bitmap of 64 x 16 pixels with
    // a width of 16 gives four images.
    images = ImageList_Create(imageWidth, info->bmHeight, ILC_COLOR24 | ILC_MASK, 1, 0);
    ImageList_AddMasked(images, bitmap, mask);
}

void CImageStatic::OnPaint() {
    const CPaintDC dc(*this);
    // The ground must be painted first, because it shows through where the mask makes the image
    // transparent.
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_3DFACE));
    ImageList_Draw(images, 0, dc, 0, 0);
}

// ---- a gradient -----------------------------------------------------------------------------------------------------

const MessageMap& CGradientBar::GetMessageMap() const {
    static const MessageMap map{CButton::GetMessageMap(), reflected<WM_DRAWITEM>(&CGradientBar::OnDrawItem)};
    return map;
}

void CGradientBar::SetColors(COLORREF first, COLORREF last) {
    start = first;
    end = last;
}

void CGradientBar::OnDrawItem(const DRAWITEMSTRUCT& item) const {
    const RECT& rect = item.rcItem;
    const int width = rect.width();
    for (int i = 0; i < width; ++i) {
        // With a width of 4, a channel from 0 to 200 takes the values 0, 50, 100 and 150; the last
        // colour itself isn't quite reached. The loop doesn't run for width 0, so there is no
        // division by 0.
        const auto channel = [&](int from, int to) { return from + i * (to - from) / width; };
        const COLORREF color = RGB(channel(GetRValue(start), GetRValue(end)), channel(GetGValue(start), GetGValue(end)),
                                   channel(GetBValue(start), GetBValue(end)));
        FillSolidRect(item.hDC, {rect.left + i, rect.top, rect.left + i + 1, rect.bottom}, color);
    }
}

// ---- a colour as text -----------------------------------------------------------------------------------------------

void CHexColorEdit::SetColor(COLORREF color) {
    SetWindowText(*this, formatText("#%02X%02X%02X", {GetRValue(color), GetGValue(color), GetBValue(color)}));
}

COLORREF CHexColorEdit::GetColor() const {
    std::string text = GetWindowText(*this);
    // These characters are dropped wherever they stand, so "# FF 80 00" is read like "#FF8000".
    std::erase_if(text, [](char c) { return c == '#' || c == ' '; });
    int channels[3] = {};
    const char *next = text.data(), *last = next + text.size();
    for (int& channel : channels) {
        // Takes at most two digits per channel. "FF8" gives red 255 and green 8; then no digits
        // are left, which is an error, and blue stays 0.
        const auto [stop, error] = std::from_chars(next, std::min(next + 2, last), channel, 16);
        // from_chars() accepts a minus sign, so "-1" would be read as a negative channel.
        if (error != std::errc() || channel < 0) {
            channel = 0;
            break;
        }
        next = stop;
    }
    return RGB(channels[0], channels[1], channels[2]);
}
