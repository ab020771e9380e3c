/*
 * Draws buttons when the parent reflects WM_DRAWITEM to them: FlatButton takes the message and
 * calls the DrawItem() of the derived class. Each DrawItem() builds a Face first, which paints
 * ground and edge and selects the font, and then adds its text and picture. Every message map
 * starts with the map of its base class, which is how CImageListButton still gets its drawing from
 * FlatButton. The check box at the end is not drawn here, it just supplies a background brush.
 */
#include "interface/text_buttons.h"

#include "interface/lines_and_frames.h"
#include "interface/readable_color.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

namespace {
constexpr int imageWidth = 16, imageHeight = 15, besideImage = 20;

// Measures with the font that is selected at the moment, so it has to be called after a Face was
// made for the same device context.
SIZE sizeOf(HDC dc, const std::string& text) {
    SIZE size;
    GetTextExtentPoint(dc, text, &size);
    return size;
}

struct Face : SavedState { // sets the font, the text colour and the background mode
    Face(const DRAWITEMSTRUCT& item, COLORREF text)
        : SavedState(item.hDC)
        , isPressed(item.itemState & ODS_SELECTED)
        , isDisabled(item.itemState & ODS_DISABLED) {
        // The fill covers the whole rectangle, so it must come before the edge.
        FillSolidRect(item.hDC, item.rcItem, GetSysColor(COLOR_BTNFACE));
        Style::edge(item.hDC, item.rcItem, !isPressed);
        SelectObject(item.hDC, GetInterfaceFont());
        SetBkMode(item.hDC, TRANSPARENT);
        SetTextColor(item.hDC, isDisabled ? themeColor(Color::TextDisabled) : text);
    }
    const bool isPressed, isDisabled;
};
} // namespace

const MessageMap& FlatButton::GetMessageMap() const {
    static const MessageMap map{
        CButton::GetMessageMap(),
        reflected<WM_DRAWITEM>(&FlatButton::OnDrawItem),
        on<WM_LBUTTONDBLCLK>(&FlatButton::OnLButtonDblClk),
    };
    return map;
}

// Windows sends the second of two quick presses as WM_LBUTTONDBLCLK in place of WM_LBUTTONDOWN.
// Passed on as a normal press, it pushes the button again.
void FlatButton::OnLButtonDblClk(UINT keys, POINT point) {
    SendMessage(*this, WM_LBUTTONDOWN, keys, MAKELPARAM(point.x, point.y));
}

void CTextButton::DrawItem(const DRAWITEMSTRUCT& item) {
    const Face face(item, GetSysColor(COLOR_BTNTEXT));
    const std::string text = GetWindowText(*this);
    const SIZE size = sizeOf(item.hDC, text);
    const int shift = face.isPressed ? px(1) : 0;
    // The + 1 rounds an odd remainder up: a text of 51 pixels in a width of 80 starts at (80 - 51
    // + 1) / 2 = 15. A pressed button moves its text right and down by the shift.
    TextOut(item.hDC, item.rcItem.left + (item.rcItem.width() - size.cx + 1) / 2 + shift,
            item.rcItem.top + (item.rcItem.height() - size.cy + 1) / 2 + shift, text);
}

void CLabelButton::DrawItem(const DRAWITEMSTRUCT& item) {
    const RECT& rect = item.rcItem;
    const COLORREF black = readableBlack(GetSysColor(COLOR_BTNFACE));
    const Face face(item, black);
    // One of the two is px(1) and the other 0. If px(1) is 1, pressing changes up from 1 to 0 and
    // down from 0 to 1, which moves triangle and text by one pixel to the right and down.
    const int up = face.isPressed ? 0 : px(1), down = px(1) - up, middle = rect.top + (rect.height() + 1) / 2;
    const int x = rect.right - up - px(8);
    const POINT triangle[] = {{x - px(3), middle - up}, {x + px(3), middle - up}, {x, middle + px(2) + down}};
    const COLORREF color = face.isDisabled ? themeColor(Color::IconDisabled) : black;
    DrawPolygon(item.hDC, triangle, PS_SOLID, 1, color, color);

    const std::string text = GetWindowText(*this);
    TextOut(item.hDC, rect.left + down + px(4), rect.top + down + (rect.height() - sizeOf(item.hDC, text).cy + 1) / 2,
            text);
}

const MessageMap& CImageListButton::GetMessageMap() const {
    static const MessageMap map{FlatButton::GetMessageMap(), on<WM_SYSCOLORCHANGE>(&CImageListButton::OnColorChange)};
    return map;
}

void CImageListButton::OnColorChange() {
    // SetImage() gets references to the members that it assigns, so ResourcePicture must bear
    // being assigned to itself.
    if (images) SetImage(picture, mask, image);
    InvalidateRect(*this, nullptr, false);
}

// Doesn't repaint the button; OnColorChange() does that itself after the call.
void CImageListButton::SetImage(const ResourcePicture& newPicture, COLORREF newMask, int index) {
    picture = newPicture;
    mask = newMask;
    const CBitmap bitmap = picture.Load();
    images = ImageList_Create(px(imageWidth), px(imageHeight), ILC_COLOR24 | ILC_MASK, 1, 1);
    // The list cuts the strip into pictures of its own width and copies them, so the bitmap may go
    // at the end of this method.
    ImageList_AddMasked(images, bitmap, mask);
    image = index;
}

void CImageListButton::DrawItem(const DRAWITEMSTRUCT& item) {
    const RECT& rect = item.rcItem;
    const Face face(item, GetSysColor(COLOR_BTNTEXT));
    const std::string text = GetWindowText(*this);
    const SIZE size = sizeOf(item.hDC, text);
    const int shift = face.isPressed ? px(1) : 0, room = images ? px(besideImage) : 0;
    if (images) {
        const int x = rect.left + px(5) + shift, y = rect.top + (rect.height() - px(imageHeight)) / 2 + shift;
        face.isDisabled ? ImageList_DrawDisabled(images, image, item.hDC, x, y)
                        : ImageList_Draw(images, image, item.hDC, x, y);
    }
    // The text is centred in what remains beside the picture: with a room of 20, a width of 100
    // and a text of 40, it starts at (100 - 40 - 20) / 2 + 20 = 40 and ends at 80.
    TextOut(item.hDC, rect.left + (rect.width() - size.cx - room) / 2 + room + shift,
            rect.top + (rect.height() - size.cy + 1) / 2 + shift, text);
    // DrawFocusRect() inverts pixels, and a second call would remove the frame again. This works
    // because Face has just painted the ground anew.
    if (item.itemState & ODS_FOCUS)
        DrawFocusRect(item.hDC, {rect.left + px(2), rect.top + px(2), rect.right - px(2), rect.bottom - px(2)});
}

const MessageMap& CBrushButton::GetMessageMap() const {
    static const MessageMap map{CButton::GetMessageMap(), reflected<WM_CTLCOLOR>(&CBrushButton::OnCtlColor)};
    return map;
}

HBRUSH CBrushButton::OnCtlColor(HDC dc) {
    SetBkMode(dc, TRANSPARENT);
    // The control paints with the brush after this method has returned, so a member must keep it
    // alive.
    ground = CreateSolidBrush(GetSysColor(COLOR_BTNFACE));
    return ground;
}
