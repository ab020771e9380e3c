// Converts the parameters of messages to the arguments of handlers. Messages that aren't listed here pass (WPARAM,
// LPARAM).
#pragma once

#include <tuple>

#include "platform/windows/menu.h"
#include "platform/windows/window.h"

// Stands for all WM_CTLCOLOR... messages, which can also be handled separately.
constexpr UINT WM_CTLCOLOR = 0x0019;

template <UINT message, UINT... candidates>
constexpr bool isOneOf = ((message == candidates) || ...);

template <typename Record>
std::tuple<Record&> recordOf(const MSG& all) {
    return {*reinterpret_cast<Record*>(all.lParam)};
}

template <UINT message>
auto messageArguments(const MSG& all) {
    [[maybe_unused]] WPARAM wParam = all.wParam;
    [[maybe_unused]] LPARAM lParam = all.lParam;
    [[maybe_unused]] POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};

    // ---- life and place ----
    if constexpr (isOneOf<message, WM_CREATE, WM_NCCREATE>)
        return recordOf<const CREATESTRUCT>(all); // return -1 to cancel the creation
    else if constexpr (message == WM_SIZE)
        return std::tuple(int(wParam), SIZE{point.x, point.y}); // SIZE_RESTORED..., size of the client area
    else if constexpr (message == WM_MOVE)
        return std::tuple(point);
    else if constexpr (message == WM_GETMINMAXINFO)
        return recordOf<MINMAXINFO>(all);
    else if constexpr (message == WM_NCCALCSIZE)
        return recordOf<NCCALCSIZE_PARAMS>(all);
    else if constexpr (isOneOf<message, WM_WINDOWPOSCHANGING, WM_WINDOWPOSCHANGED>)
        return recordOf<WINDOWPOS>(all);
    else if constexpr (message == WM_SHOWWINDOW)
        return std::tuple(wParam != 0);
    else if constexpr (isOneOf<message, WM_ENABLE, WM_ACTIVATEAPP, WM_NCACTIVATE>)
        return std::tuple(wParam != 0);
    else if constexpr (message == WM_ACTIVATE)
        return std::tuple(int(LOWORD(wParam)), HWND(lParam)); // WA_ACTIVE..., the other window

    // ---- painting ----
    else if constexpr (message == WM_ERASEBKGND)
        return std::tuple(HDC(wParam));
    else if constexpr (message >= WM_CTLCOLOREDIT && message <= WM_CTLCOLORSTATIC)
        return std::tuple(HDC(wParam), HWND(lParam)); // returns an HBRUSH
    else if constexpr (message == WM_CTLCOLOR)
        return std::tuple(HDC(wParam), HWND(lParam), all.message); // the same, with the number of the message
    else if constexpr (message == WM_DRAWITEM)
        return recordOf<const DRAWITEMSTRUCT>(all);
    else if constexpr (message == WM_MEASUREITEM)
        return recordOf<MEASUREITEMSTRUCT>(all);
    else if constexpr (message == WM_DELETEITEM)
        return recordOf<const DELETEITEMSTRUCT>(all);
    else if constexpr (message == WM_COMPAREITEM)
        return recordOf<const COMPAREITEMSTRUCT>(all);

    // ---- input ----
    else if constexpr (message == WM_MOUSEWHEEL)
        // MK_... flags, 120 per notch, point on the screen.
        return std::tuple(UINT(LOWORD(wParam)), int(int16_t(HIWORD(wParam))), point);
    else if constexpr (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST)
        return std::tuple(UINT(wParam), point); // MK_... flags, point in the client area
    else if constexpr (message >= WM_NCMOUSEMOVE && message <= WM_NCMBUTTONDBLCLK)
        return std::tuple(int(wParam), point); // HT..., point on the screen
    else if constexpr (message == WM_NCHITTEST)
        return std::tuple(point); // point on the screen; returns HT...
    else if constexpr (message == WM_SETCURSOR)
        return std::tuple(HWND(wParam), int(int16_t(LOWORD(lParam))), UINT(HIWORD(lParam))); // HT..., mouse message
    else if constexpr (isOneOf<message, WM_SETFOCUS, WM_KILLFOCUS>)
        return std::tuple(HWND(wParam)); // the window that had the focus, or gets it
    else if constexpr (message == WM_CAPTURECHANGED)
        return std::tuple(HWND(lParam));
    else if constexpr (isOneOf<message, WM_KEYDOWN, WM_KEYUP, WM_SYSKEYDOWN, WM_SYSKEYUP>)
        return std::tuple(int(wParam), lParam); // VK_...
    else if constexpr (isOneOf<message, WM_CHAR, WM_SYSCHAR, WM_DEADCHAR, WM_SYSDEADCHAR>)
        return std::tuple(char32_t(wParam));
    else if constexpr (message == WM_CONTEXTMENU)
        return std::tuple(HWND(wParam), point); // point on the screen; (-1, -1): opened by the keyboard
    else if constexpr (message == WM_HELP)
        return recordOf<const HELPINFO>(all);

    // ---- the rest ----
    else if constexpr (message == WM_TIMER)
        return std::tuple(uintptr_t(wParam));
    else if constexpr (isOneOf<message, WM_HSCROLL, WM_VSCROLL>)
        // SB_..., position, control.
        return std::tuple(int(LOWORD(wParam)), int(int16_t(HIWORD(wParam))), HWND(lParam));
    else if constexpr (message == WM_INITMENUPOPUP)
        return std::tuple(HMENU(wParam), int(LOWORD(lParam)));
    else if constexpr (message == WM_ENTERIDLE)
        return std::tuple(int(wParam), HWND(lParam)); // MSGF_..., the dialog or menu
    else if constexpr (message == WM_SYSCOMMAND)
        return std::tuple(UINT(wParam & 0xFFF0)); // SC_...
    else
        return std::tuple(wParam, lParam);
}
