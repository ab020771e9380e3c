// The default handling of window messages.
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/focus.h"
#include "platform/windows/frame.h"
#include "platform/windows/frame_drag.h"
#include "platform/windows/host.h"
#include "platform/windows/icon.h"
#include "platform/windows/painting.h"
#include "platform/windows/surface.h"
#include "platform/windows/theme.h"
#include "platform/windows/window_place.h"
#include "platform/windows/window_tree.h"

namespace {

LRESULT erase(Window& window, HDC dc) {
    // 0 tells the caller that the background wasn't erased.
    if (!window.windowClass->hbrBackground) return 0;
    RECT area;
    GetClipBox(dc, &area);
    return FillRect(dc, area, window.windowClass->hbrBackground);
}

// The parent may set the cursor first. Otherwise the client area shows the cursor of the window class, and the frame an
// arrow.
LRESULT setCursor(Window& window, WPARAM wParam, LPARAM lParam) {
    // Hit codes may be negative, as HTERROR is, so the word has to be read as signed.
    int hit = int16_t(LOWORD(uintptr_t(lParam)));
    if (hit == HTERROR) {
        UINT message = HIWORD(uintptr_t(lParam));
        if (message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN) {
            // The click went to a disabled window, usually because a dialog is open above it; that
            // dialog is brought to the front.
            if (HWND popup = Focus::lastEnabledPopup(WindowTree::topLevel(window).handle))
                Focus::instance().activate(popup);
            MessageBeep();
        }
        return true;
    }
    // The parent's default handling asks its own parent in turn, so the outermost window decides
    // first. wParam still names the window under the pointer, which is why an ancestor that gets
    // here returns false below and leaves the choice to the inner window.
    if (window.parent && SendMessage(window.parent->handle, WM_SETCURSOR, wParam, lParam)) return true;
    if (HWND(wParam) != window.handle) return false;
    if (hit == HTCLIENT) {
        if (!window.windowClass->hCursor) return false;
        SetCursor(window.windowClass->hCursor);
        return true;
    }
    static constexpr struct {
        int hit;
        StockCursor cursor;
    } arrows[] = {{HTLEFT, StockCursor::SizeWE},       {HTRIGHT, StockCursor::SizeWE},
                  {HTTOP, StockCursor::SizeNS},        {HTBOTTOM, StockCursor::SizeNS},
                  {HTTOPLEFT, StockCursor::SizeNWSE},  {HTBOTTOMRIGHT, StockCursor::SizeNWSE},
                  {HTTOPRIGHT, StockCursor::SizeNESW}, {HTBOTTOMLEFT, StockCursor::SizeNESW}};
    StockCursor cursor = StockCursor::Arrow;
    for (auto each : arrows)
        if (each.hit == hit) cursor = each.cursor;
    SetCursor(LoadCursor(cursor));
    return true;
}

void positionChanged(Window& window, const WINDOWPOS& change) {
    if (!(change.flags & SWP_NOMOVE)) {
        // WM_MOVE reports the corner of the client area, not of the window: with the window at 100
        // and a frame of 4, it is 104.
        POINT client{window.place.left + window.client.left, window.place.top + window.client.top};
        SendMessage(window.handle, WM_MOVE, 0, MAKELPARAM(client.x, client.y));
    }
    // A changed frame can resize the client area even if the window keeps its size.
    if (!(change.flags & SWP_NOSIZE) || change.flags & SWP_FRAMECHANGED) sendSize(window);
}

// Keeps a resizable window within the limits that it gives in WM_GETMINMAXINFO.
void keepLimits(Window& window, WINDOWPOS& change) {
    if (!(window.style & WS_THICKFRAME) || change.flags & SWP_NOSIZE) return;
    MINMAXINFO limits = sizeLimits(window);
    // std::clamp needs a lower limit that isn't above the upper one. If a window asks for a
    // minimum of 300 and a maximum of 200, the minimum wins.
    change.cx =
        std::clamp<int>(change.cx, limits.ptMinTrackSize.x, std::max(limits.ptMinTrackSize.x, limits.ptMaxTrackSize.x));
    change.cy =
        std::clamp<int>(change.cy, limits.ptMinTrackSize.y, std::max(limits.ptMinTrackSize.y, limits.ptMaxTrackSize.y));
}

// Alt or F10 opens the menu only if no other key was pressed before the release.
bool menuKeyAlone = false;

// With Alt+F4, Alt sets `menuKeyAlone` and F4 clears it, so releasing Alt afterwards doesn't open
// the menu.
LRESULT systemKey(Window& window, UINT message, int key) {
    if (message == WM_SYSKEYDOWN) {
        menuKeyAlone = key == VK_MENU || key == VK_F10;
        if (key == VK_F4 && GetKeyState(VK_MENU) < 0) {
            HWND top = WindowTree::topLevel(window).handle;
            // A disabled window, such as one behind a modal dialog, can't be closed by the
            // keyboard. The command is posted, so it runs after this key has been handled.
            if (IsWindowEnabled(top)) PostMessage(top, WM_SYSCOMMAND, SC_CLOSE, 0);
        }
        return 0;
    }
    if (menuKeyAlone && (key == VK_MENU || key == VK_F10)) {
        menuKeyAlone = false;
        PostMessage(WindowTree::topLevel(window).handle, WM_SYSCOMMAND, SC_KEYMENU, 0);
    }
    return 0;
}

LRESULT systemCommand(Window& window, UINT command) {
    HWND handle = window.handle;
    // The low four bits aren't part of the command: 0xF002 is SC_SIZE (0xF000) with the detail 2.
    switch (command & 0xFFF0) {
    case SC_CLOSE: SendMessage(handle, WM_CLOSE); break;
    case SC_MINIMIZE: ShowWindow(handle, SW_MINIMIZE); break;
    case SC_MAXIMIZE: ShowWindow(handle, SW_SHOWMAXIMIZED); break;
    case SC_RESTORE: ShowWindow(handle, SW_RESTORE); break;
    case SC_MOVE: StartWindowMove(handle); break;
    case SC_SIZE: StartWindowSize(handle, int(command & 15)); break;
    }
    return 0;
}

// Scroll bars belong to the window that was hit, while caption, close button and borders act on
// its top-level window.
LRESULT framePressed(Window& window, int hit, POINT screen, bool twice) {
    if (hit == HTVSCROLL || hit == HTHSCROLL) {
        trackScrollBar(window, hit == HTVSCROLL ? SB_VERT : SB_HORZ, screen);
        return 0;
    }
    HWND top = WindowTree::topLevel(window).handle;
    if (hit == HTCAPTION && twice) {
        if (GetWindowLong(top, GWL_STYLE) & WS_MAXIMIZEBOX)
            ShowWindow(top, IsZoomed(top) ? SW_RESTORE : SW_SHOWMAXIMIZED);
    } else if (hit == HTCLOSE)
        PostMessage(top, WM_SYSCOMMAND, SC_CLOSE, 0);
    else if (hit == HTCAPTION || (hit >= HTLEFT && hit <= HTBOTTOMRIGHT)) {
        // Moving or sizing starts only when the pointer is really dragged. A plain click ends
        // here, which leaves the second click free to count as a double click.
        if (!DragDetect(window.handle, screen)) return 0;
        hit == HTCAPTION ? StartWindowMove(top) : StartWindowSize(top, hit);
    }
    return 0;
}

// If the window doesn't handle WM_HELP itself, the default handling passes it on from parent to
// parent, with the original window still in `info`.
void askForHelp(const Window& window) {
    HELPINFO info;
    info.iCtrlId = int(window.id);
    info.hItemHandle = window.handle;
    GetCursorPos(&info.MousePos);
    SendMessage(window.handle, WM_HELP, 0, LPARAM(&info));
}

// `size` includes the final zero: with a size of 5, "Window" becomes "Wind" and the result is 4.
LRESULT copyText(const Window& window, WPARAM size, char* out) {
    if (!out || size == 0) return 0;
    size_t count = std::min(window.text.size(), size_t(size) - 1);
    window.text.copy(out, count);
    out[count] = 0;
    return LRESULT(count);
}

void setText(Window& window, std::string_view text) {
    // An unchanged text doesn't reach the host again.
    if (window.text == text) return;
    window.text = text;
    if (!window.parent) showTitle(window);
}

// Returns the previous icon to the caller. The new one is remembered even if there is no host
// surface yet to show it.
LRESULT setIcon(Window& window, HICON icon) {
    HICON before = std::exchange(window.icon, icon);
    Pixels pixels = GetIconPixels(icon);
    if (pixels && window.surface && window.surface->hasHostSurface())
        host().setIcon(uint64_t(window.handle), {pixels->row(0), pixels->rowBytes, pixels->width, pixels->height});
    return LRESULT(before);
}

} // namespace

LRESULT DefWindowProc(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    WindowPointer pointer = findWindow(handle);
    if (!pointer) return 0;
    Window& window = *pointer;
    // Only meaningful for messages with a point in lParam. Those of the frame give it in screen
    // coordinates, WM_RBUTTONUP in client coordinates.
    POINT screen{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    // False would cancel the creation of the window.
    case WM_NCCREATE: return true;
    case WM_NCCALCSIZE:
        if (lParam) calculateClient(window, reinterpret_cast<NCCALCSIZE_PARAMS*>(lParam)->rgrc[0]);
        return 0;
    case WM_NCHITTEST: return hitFrame(window, screen);
    case WM_NCPAINT: drawFrame(window); return 0;
    case WM_NCACTIVATE: return true;
    case WM_ERASEBKGND: return erase(window, HDC(wParam));
    case WM_PAINT: {
        PAINTSTRUCT paint;
        // Even with nothing to draw, the area has to be marked as painted, or WM_PAINT would come
        // again and again.
        BeginPaint(handle, &paint);
        EndPaint(handle, paint);
        return 0;
    }
    case WM_SETREDRAW: window.redrawOff = !wParam; return 0;
    case WM_CANCELMODE:
        if (GetCapture() == handle) ReleaseCapture();
        return 0;
    case WM_CLOSE: DestroyWindow(handle); return 0;
    case WM_QUERYENDSESSION: return true;
    // lParam points to a std::string_view here, not to a zero-terminated text; WM_GETTEXT however
    // fills a plain buffer.
    case WM_SETTEXT: setText(window, *reinterpret_cast<const std::string_view*>(lParam)); return true;
    case WM_GETTEXT: return copyText(window, wParam, reinterpret_cast<char*>(lParam));
    case WM_GETTEXTLENGTH: return LRESULT(window.text.size());
    case WM_SETFONT:
        window.font = HFONT(wParam);
        if (lParam) InvalidateRect(handle);
        return 0;
    case WM_SETICON: return setIcon(window, HICON(lParam));
    case WM_GETFONT: return LRESULT(window.font);
    // Changes the caller's WINDOWPOS in place, before the new size is applied.
    case WM_WINDOWPOSCHANGING: keepLimits(window, *reinterpret_cast<WINDOWPOS*>(lParam)); return 0;
    case WM_WINDOWPOSCHANGED: positionChanged(window, *reinterpret_cast<const WINDOWPOS*>(lParam)); return 0;
    case WM_ACTIVATE:
        // The high word is set if the window is minimized; it then shouldn't take the focus.
        if (LOWORD(wParam) == WA_INACTIVE || HIWORD(wParam)) return 0;
        // Returns the focus to the child that had it last. If that one is gone or was never set,
        // the window itself gets it.
        SetFocus(IsChild(handle, window.lastFocus) ? window.lastFocus : handle);
        return 0;
    case WM_MOUSEACTIVATE:
        if (window.parent) {
            // An answer other than 0 from the parent takes precedence over the window's own style.
            if (LRESULT answer = SendMessage(window.parent->handle, message, wParam, lParam)) return answer;
        }
        return window.exStyle & WS_EX_NOACTIVATE ? MA_NOACTIVATE : MA_ACTIVATE;
    case WM_SETCURSOR: return setCursor(window, wParam, lParam);
    case WM_MOUSEWHEEL:
    case WM_CONTEXTMENU:
    // Climbs from parent to parent until a window handles the message; a top-level window ends the
    // search with 0.
    case WM_HELP: return window.parent ? SendMessage(window.parent->handle, message, wParam, lParam) : 0;
    case WM_RBUTTONUP:
        ClientToScreen(handle, &screen);
        SendMessage(handle, WM_CONTEXTMENU, WPARAM(handle), MAKELPARAM(screen.x, screen.y));
        return 0;
    case WM_NCRBUTTONUP: SendMessage(handle, WM_CONTEXTMENU, WPARAM(handle), lParam); return 0;
    case WM_KEYUP:
        // -1 instead of a point means that the menu was asked for by keyboard, so there is no
        // click position.
        if (wParam == VK_APPS) SendMessage(handle, WM_CONTEXTMENU, WPARAM(handle), -1);
        return 0;
    case WM_KEYDOWN:
        if (wParam == VK_F1) askForHelp(window);
        if (wParam == VK_F10 && GetKeyState(VK_SHIFT) < 0) SendMessage(handle, WM_CONTEXTMENU, WPARAM(handle), -1);
        return 0;
    case WM_SYSKEYDOWN:
    case WM_SYSKEYUP: return systemKey(window, message, int(wParam));
    case WM_SYSCOMMAND: return systemCommand(window, UINT(wParam));
    case WM_NCLBUTTONDOWN: return framePressed(window, int(wParam), screen, false);
    case WM_NCLBUTTONDBLCLK: return framePressed(window, int(wParam), screen, true);
    }
    return 0;
}
