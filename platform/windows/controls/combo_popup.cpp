/*
 * Shows the open list of a combo box in a popup window of its own, which has a list box filling
 * its client area. registerComboPopup() must run before create(), and create() before the other
 * methods. The combo box gets a rectangle from placeFor() and hands it to open(). What the list
 * box sends to the popup goes on to the combo box, whose handle is kept in the popup's user data.
 */
#include "platform/windows/controls/combo_popup.h"

#include <algorithm>

#include "platform/graphics/scale.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/list_box.h"
#include "platform/windows/host.h"
#include "platform/windows/theme.h"

namespace {
constexpr char className[] = "ComboList";
constexpr int mostRows = 12;

// Passes messages of the list box on to the combo box.
LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_COMMAND:
    case WM_DRAWITEM:
    case WM_MEASUREITEM:
    case WM_DELETEITEM:
    case WM_COMPAREITEM:
    case WM_CTLCOLORLISTBOX: return SendMessage(HWND(GetWindowLong(window, GWL_USERDATA)), message, wParam, lParam);
    // A click in the list must not activate the popup, or the combo box would lose the focus.
    case WM_MOUSEACTIVATE: return MA_NOACTIVATE;
    }
    return DefWindowProc(window, message, wParam, lParam);
}
} // namespace

void registerComboPopup() {
    WNDCLASS windowClass;
    windowClass.lpfnWndProc = procedure;
    windowClass.hbrBackground = themeBrush(Color::Window);
    windowClass.hCursor = LoadCursor(StockCursor::Arrow);
    windowClass.lpszClassName = className;
    RegisterClass(windowClass);
}

HWND ComboPopup::create(HWND combo, DWORD listStyle) {
    frame = CreateWindowEx(WS_EX_NOACTIVATE | WS_EX_TOPMOST | WS_EX_TOOLWINDOW, className, "", WS_POPUP | WS_BORDER, 0,
                           0, 0, 0, combo, 0, nullptr);
    // Set before the list box exists, so that whatever it sends during its creation already finds
    // the combo box.
    SetWindowLong(frame, GWL_USERDATA, intptr_t(combo));
    list = CreateWindowEx(0, "ListBox", "", listStyle, 0, 0, 0, 0, frame, comboListId, nullptr);
    return list;
}

void ComboPopup::destroy() {
    // Releases the grab while the frame still exists.
    close();
    DestroyWindow(frame);
}

RECT ComboPopup::placeFor(const RECT& field, int leastWidth) const {
    // An empty list still gets the height of one row.
    int count = std::max(1, int(SendMessage(list, LB_GETCOUNT))), row = int(SendMessage(list, LB_GETITEMHEIGHT));
    // With 30 items, rows of 20 and a border of 2, the height is 12 * 20 + 2 = 242.
    int border = 2 * px(1), own = std::min(count, mostRows) * row + border;
    int width = std::max(int(field.width()), leastWidth);
    RECT screen = host().screen({field.left, field.top}).workArea;
    // The inner max keeps the upper limit from dropping below the lower one when the list is wider
    // than the work area, which std::clamp doesn't allow.
    int x = std::clamp<int>(field.left, screen.left, std::max<int>(screen.left, screen.right - width));
    // Goes above only if it doesn't fit below but does fit above. A field from 700 to 720 with a
    // list of 242 and a work area from 0 to 800 gives y = 458. If neither side has room, it stays
    // below.
    bool above = field.bottom + own > screen.bottom && field.top - own >= screen.top;
    int y = above ? field.top - own : field.bottom;
    return {x, y, x + width, y + own};
}

void ComboPopup::open(const RECT& place) {
    opened = true;
    SetWindowPos(frame, HWND_TOPMOST, place.left, place.top, place.width(), place.height(), SWP_NOACTIVATE);
    RECT inside;
    GetClientRect(frame, &inside);
    MoveWindow(list, 0, 0, inside.width(), inside.height(), true);
    int current = int(SendMessage(list, LB_GETCURSEL));
    if (current >= 0) SendMessage(list, LB_SETCARETINDEX, WPARAM(current));
    ShowWindow(frame, SW_SHOWNOACTIVATE);
    SendMessage(list, LB_SETHOTTRACK, true);
    host().grab(uint64_t(frame), true);
}

void ComboPopup::close() {
    // Makes repeated calls harmless, so the grab is released once for each open().
    if (!opened) return;
    opened = false;
    host().grab(uint64_t(frame), false);
    SendMessage(list, LB_SETHOTTRACK, false);
    ShowWindow(frame, SW_HIDE);
}
