/*
 * Shows one menu as a pop-up window: places its items in rows, scrolls, finds and highlights rows,
 * and draws them. The constructor computes the rows and the extent; show must follow to create the
 * window, whose procedure finds this object through GWL_USERDATA and passes painting on to it.
 * Rows have the same indices as the items and are kept in coordinates of the unscrolled menu, so
 * drawing and hit tests subtract the offset. The window is created so that it doesn't take the
 * activation.
 */
#include "platform/windows/menu_popup.h"

#include <algorithm>
#include <utility>

#include "Platform_pictures_ids.h"
#include "look_tokens.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/style.h"

namespace {

// The width of the border including its padding, then horizontal positions within a row, from the edges of the menu.
constexpr int edge = 4, iconLeft = 11, bulletLeft = 16, bulletSize = 6, lineLeft = 34, lineRight = 8, keysRight = 14,
              arrowRight = 11, arrowRoom = 13, keysGap = 24, leastWidth = 230, scrollEdge = 12;

constexpr const char* className = "PopupMenu";

HFONT fontOf(const MenuItem& item) { return item.flags & MF_DEFAULT ? GetStrongInterfaceFont() : GetInterfaceFont(); }

// Removes the marks that aren't displayed, so that they don't count in the width: "&Save" becomes
// "Save", "A && B" becomes "A & B", and a single & at the very end is dropped.
std::string withoutMarks(std::string_view label) {
    std::string text;
    for (size_t i = 0; i < label.size(); ++i) {
        if (label[i] == '&' && ++i == label.size()) break;
        text += label[i];
    }
    return text;
}

} // namespace

MenuPopup::MenuPopup(HMENU menu, HWND owner)
    : handle(menu)
    , owner(owner)
    , content(findMenu(menu)) {
    static bool registered = RegisterClass({0, procedure, LoadCursor(StockCursor::Arrow), nullptr, className});
    if (!registered || !content) return;
    layOut();
}

MenuPopup::~MenuPopup() {
    if (popup) DestroyWindow(popup);
}

// Returns the width without the shortcut. The room for shortcuts is collected in keysWidth, which
// grows to the widest one so far, since they form a column of their own.
SIZE MenuPopup::measure(HDC dc, const MenuItem& item, int& keysWidth) const {
    if (item.flags & MF_OWNERDRAW) {
        // The usual row size is filled in beforehand and remains if the owner doesn't answer.
        MEASUREITEMSTRUCT size{ODT_MENU, 0, item.id, px(look::menuIconColumn), px(look::menuRow), item.data};
        SendMessage(owner, WM_MEASUREITEM, 0, LPARAM(&size));
        return {size.itemWidth, size.itemHeight};
    }
    if (item.flags & MF_SEPARATOR) return {0, px(look::menuSeparator)};
    SelectObject(dc, fontOf(item));
    SIZE text, keys;
    GetTextExtentPoint(dc, withoutMarks(labelOf(item)), &text);
    SelectObject(dc, GetInterfaceFont());
    if (std::string_view shown = keysOf(item); !shown.empty()) {
        GetTextExtentPoint(dc, shown, &keys);
        keysWidth = std::max<int>(keysWidth, keys.cx + px(keysGap));
    }
    return {px(look::menuIconColumn) + text.cx + (item.subMenu ? px(arrowRoom) : 0), px(look::menuRow)};
}

void MenuPopup::layOut() {
    HDC dc = GetDC(nullptr);
    rows.clear();
    int left = px(edge), top = px(edge), width = 0, keysWidth = 0, column = 0;
    size_t first = 0;
    extent = {0, 0};
    // The width of a column is known only after its last row, so the right edges are set here. If
    // px left sizes unchanged, labels 100 wide and shortcuts 60 wide would need 4 - 4 + 100 + 60 +
    // 14 = 174. A first column with shortcuts gets at least 230, so its rows end at 226 and the
    // next column begins at 234.
    auto endColumn = [&] {
        int least = column == 0 && keysWidth > 0 ? px(leastWidth) : 0;
        int right = std::max(least, left - px(edge) + width + keysWidth + px(keysRight));
        for (size_t i = first; i < rows.size(); ++i)
            rows[i].place.right = right - px(edge);
        extent = {right, std::max<LONG>(extent.cy, top + px(edge))};
    };
    for (const MenuItem& item : content->items) {
        // A break on the first item is ignored, as it would leave an empty column.
        if (item.flags & (MF_MENUBREAK | MF_MENUBARBREAK) && !rows.empty()) {
            endColumn();
            first = rows.size();
            left = extent.cx + px(edge);
            top = px(edge);
            width = keysWidth = 0;
            ++column;
        }
        SIZE size = measure(dc, item, keysWidth);
        width = std::max<int>(width, size.cx);
        rows.push_back({{left, top, left, top + size.cy}, column});
        top += size.cy;
    }
    endColumn();
    ReleaseDC(nullptr, dc);
}

void MenuPopup::show(const RECT& place) {
    popup = CreateWindowEx(WS_EX_NOACTIVATE | WS_EX_TOPMOST | WS_EX_TOOLWINDOW, className, "", WS_POPUP, place.left,
                           place.top, place.width(), place.height(), owner, 0, nullptr);
    // Messages sent while the window is being created come before this, so the procedure must cope
    // with a null pointer.
    SetWindowLong(popup, GWL_USERDATA, intptr_t(this));
    ShowWindow(popup, SW_SHOWNOACTIVATE);
}

const MenuItem* MenuPopup::item(int index) const {
    return index >= 0 && size_t(index) < content->items.size() ? &content->items[size_t(index)] : nullptr;
}

// A negative index removes the selection; others must be valid, because the row is read without a
// check. Both rows are invalidated at the old offset, and a scroll afterwards repaints everything.
void MenuPopup::select(int index) {
    if (index == chosen) return;
    for (int each : {chosen, index})
        if (each >= 0 && size_t(each) < rows.size()) {
            const RECT& row = rows[size_t(each)].place;
            RECT shown{row.left, row.top - offset, row.right, row.bottom - offset};
            InvalidateRect(popup, &shown);
        }
    chosen = index;
    if (index < 0 || !popup) return;
    RECT view, row = rows[size_t(index)].place;
    GetClientRect(popup, &view);
    // Scrolls just far enough to show the row inside the border. With an edge of 4, a row at 100
    // and an offset of 150, the step is 100 - 4 - 150 = -54; the offset becomes 96 and the row
    // appears at 4.
    if (row.top - offset < px(edge)) scroll(row.top - px(edge) - offset);
    if (row.bottom - offset > view.bottom - px(edge)) scroll(row.bottom + px(edge) - view.bottom - offset);
}

bool MenuPopup::scroll(int by) {
    RECT view;
    GetClientRect(popup, &view);
    int before = offset;
    // The inner max is needed when the menu fits in the window, as clamp requires that the upper
    // limit isn't below the lower. With an extent of 800 and a view of 500, the offset stays
    // within 0 to 300.
    offset = std::clamp<int>(offset + by, 0, std::max<int>(0, extent.cy - view.bottom));
    if (offset != before) InvalidateRect(popup);
    return offset != before;
}

// Scrolls by one row if the point is in the strip at the top or bottom edge. The result is also
// false once the end is reached, so a caller can tell that nothing moved.
bool MenuPopup::scrollAt(POINT screen) {
    RECT view;
    GetClientRect(popup, &view);
    if (extent.cy <= view.bottom || !contains(screen)) return false;
    ScreenToClient(popup, &screen);
    if (screen.y < px(scrollEdge)) return scroll(-px(look::menuRow));
    if (screen.y >= view.bottom - px(scrollEdge)) return scroll(px(look::menuRow));
    return false;
}

RECT MenuPopup::rowOnScreen(int index) const {
    RECT row = rows[size_t(index)].place;
    POINT corner;
    ClientToScreen(popup, &corner);
    return {row.left + corner.x, row.top + corner.y - offset, row.right + corner.x, row.bottom + corner.y - offset};
}

bool MenuPopup::contains(POINT screen) const {
    RECT place;
    return GetWindowRect(popup, &place) && place.contains(screen);
}

int MenuPopup::rowAt(POINT screen) const {
    // Rows scrolled out of view still have places above or below the window, so the window itself
    // is tested first.
    if (!contains(screen)) return -1;
    for (size_t i = 0; i < rows.size(); ++i)
        if (content->isChoice(i) && rowOnScreen(int(i)).contains(screen)) return int(i);
    return -1;
}

int MenuPopup::next(int from, int step) const {
    // Coming from no row, a step back starts behind the end: with 5 rows, (5 - 1 + 5) % 5 = 4, the
    // last. Adding count keeps the remainder from getting negative. Disabled rows count as
    // choices, and a sole choice leads back to itself.
    int count = int(rows.size()), at = from < 0 && step < 0 ? count : from;
    for (int i = 0; i < count; ++i) {
        at = (at + step + count) % count;
        if (content->isChoice(size_t(at))) return at;
    }
    return -1;
}

void MenuPopup::showMnemonics(bool show) {
    if (std::exchange(mnemonics, show) != show) InvalidateRect(popup);
}

// ---- drawing ------------------------------------------------------------------------------------------------------

void MenuPopup::paint(HDC dc, const RECT& dirty) {
    RECT view;
    GetClientRect(popup, &view);
    FillSolidRect(dc, view, themeColor(Color::Menu));
    // The items are shared with the menu functions and can have changed since the layout, so both
    // counts limit the loop.
    for (size_t i = 0; i < rows.size() && i < content->items.size(); ++i) {
        RECT row = rows[i].place;
        row = {row.left, row.top - offset, row.right, row.bottom - offset};
        if (row.bottom <= dirty.top || row.top >= dirty.bottom) continue;
        const MenuItem& item = content->items[i];
        bool hot = int(i) == chosen;
        if (item.flags & MF_OWNERDRAW)
            drawOwn(dc, item, row, hot);
        else if (item.flags & MF_SEPARATOR) {
            int middle = (row.top + row.bottom) / 2;
            FillSolidRect(dc,
                          {row.left + px(lineLeft - edge), middle, row.right - px(lineRight - edge), middle + px(1)},
                          themeColor(Color::MenuLine));
        } else
            drawRow(dc, item, row, hot);
    }
    // Drawn last, so that the border covers rows scrolled beneath it. Each round draws a thin
    // frame one pixel further inwards.
    HBRUSH line = CreateSolidBrush(themeColor(Color::WindowBorder));
    for (int i = 0; i < px(1); ++i)
        FrameRect(dc, grown(view, -i), line);
    DeleteObject(line);
}

void MenuPopup::drawOwn(HDC dc, const MenuItem& item, const RECT& row, bool hot) {
    DRAWITEMSTRUCT drawing;
    drawing.itemID = item.id;
    drawing.itemData = item.data;
    drawing.itemState = (hot ? ODS_SELECTED : 0u) | (canChoose(item) ? 0u : ODS_GRAYED | ODS_DISABLED) |
                        (item.flags & MF_CHECKED ? ODS_CHECKED : 0u) | (item.flags & MF_DEFAULT ? ODS_DEFAULT : 0u);
    drawing.menu = handle;
    drawing.hDC = dc;
    drawing.rcItem = row;
    // The owner may select its own fonts and colours; restoring the state keeps them out of the
    // rows that follow.
    int state = SaveDC(dc);
    SendMessage(owner, WM_DRAWITEM, 0, LPARAM(&drawing));
    RestoreDC(dc, state);
}

void MenuPopup::drawRow(HDC dc, const MenuItem& item, const RECT& row, bool hot) {
    bool enabled = canChoose(item);
    if (hot && enabled) Style::fillRounded(dc, row, px(look::lineRadius), themeColor(Color::Highlight));
    COLORREF color = !enabled ? themeColor(Color::TextDisabled)
                     : hot    ? themeColor(Color::HighlightText)
                              : themeColor(Color::MenuText);
    drawSign(dc, item, row, hot && enabled);

    HFONT font = SelectObject(dc, fontOf(item));
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, color);
    // The constants count from the edge of the menu, but a row begins further in by edge, so this
    // is subtracted.
    RECT text{row.left + px(look::menuIconColumn - edge), row.top, row.right, row.bottom};
    DrawText(dc, labelOf(item), &text, DT_SINGLELINE | DT_VCENTER | (mnemonics ? 0u : UINT(DT_HIDEPREFIX)));
    if (std::string_view keys = keysOf(item); !keys.empty()) {
        SelectObject(dc, GetInterfaceFont());
        if (enabled && !hot) SetTextColor(dc, themeColor(Color::TextQuiet));
        text.right -= px(keysRight - edge);
        DrawText(dc, keys, &text, DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_NOPREFIX);
    }
    SelectObject(dc, font);
    if (item.subMenu)
        Style::arrow(dc,
                     {row.right - px(arrowRight - edge + 8), row.top, row.right - px(arrowRight - edge), row.bottom},
                     Arrow::Right, color);
}

// Grey icons are drawn in the text colour of their row; coloured ones stay unchanged.
void MenuPopup::drawSign(HDC dc, const MenuItem& item, const RECT& row, bool hot) {
    COLORREF color = !canChoose(item) ? themeColor(Color::IconDisabled)
                     : hot            ? themeColor(Color::HighlightText)
                                      : themeColor(Color::MenuText);
    int left = row.left - px(edge), middle = (row.top + row.bottom) / 2;
    if (item.flags & MF_CHECKED) {
        if (item.flags & MF_RADIOCHECK) {
            int top = middle - px(bulletSize) / 2;
            Style::fillCircle(
                dc, {left + px(bulletLeft), top, left + px(bulletLeft) + px(bulletSize), top + px(bulletSize)}, color);
        } else {
            SIZE size = Style::iconSize(Platform_ids::CheckSign);
            Style::icon(dc, left + px(iconLeft) + (px(16) - size.cx) / 2, middle - size.cy / 2, Platform_ids::CheckSign,
                        color);
        }
        return;
    }
    Pixels icon = pixelsOfBitmap(item.icon);
    if (!icon || icon->bitsPerPixel != 32) return;
    // Works on a copy, since the bitmap belongs to the caller and must keep its own colours.
    Pixels tinted = copyPixels(*icon);
    COLORREF wanted = hot || !canChoose(item) ? color : themeColor(Color::IconQuiet);
    bool grey = true;
    // One pixel whose channels differ by more than 2 makes the whole icon count as coloured.
    for (const uint8_t *p = tinted->bits, *end = p + tinted->byteCount(); p != end; p += 4)
        grey &= std::abs(p[0] - p[1]) <= 2 && std::abs(p[1] - p[2]) <= 2;
    for (uint8_t *p = tinted->bits, *end = p + tinted->byteCount(); grey && p != end; p += 4) {
        // The pixels are premultiplied, so the new colour is scaled by alpha, with 127 added for
        // rounding: 200 at alpha 128 gives (25600 + 127) / 255 = 100. The former brightness is
        // lost; the shape comes from alpha alone.
        p[0] = uint8_t((GetBValue(wanted) * p[3] + 127) / 255);
        p[1] = uint8_t((GetGValue(wanted) * p[3] + 127) / 255);
        p[2] = uint8_t((GetRValue(wanted) * p[3] + 127) / 255);
    }
    HBITMAP bitmap = bitmapFromPixels(tinted);
    HDC memory = CreateCompatibleDC(dc);
    HBITMAP old = SelectObject(memory, bitmap);
    AlphaBlend(dc, left + px(iconLeft), middle - tinted->height / 2, tinted->width, tinted->height, memory, 0, 0,
               tinted->width, tinted->height, 255);
    SelectObject(memory, old);
    DeleteDC(memory);
    DeleteObject(bitmap);
}

LRESULT MenuPopup::procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* self = reinterpret_cast<MenuPopup*>(GetWindowLong(window, GWL_USERDATA));
    switch (message) {
    case WM_PAINT: {
        PAINTSTRUCT paint;
        HDC dc = BeginPaint(window, &paint);
        if (self) self->paint(dc, paint.rcPaint);
        EndPaint(window, paint);
        return 0;
    }
    case WM_MOUSEACTIVATE: return MA_NOACTIVATE;
    }
    return DefWindowProc(window, message, wParam, lParam);
}
