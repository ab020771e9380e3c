/*
 * Connects window handles to Control objects and turns window messages into calls of their virtual
 * functions. dispatchToControl() creates the object at WM_NCCREATE, keeps it in a map shared by
 * all controls, and drops it after WM_NCDESTROY. In between, Control::message() translates each
 * message, and derived classes override the events they need. The rest are services for those
 * classes: notifying the parent, asking it for colours, measuring text, and one global flag for
 * whether focus frames and underlined letters are shown.
 */
#include "platform/windows/controls/control.h"

#include <unordered_map>

#include "platform/base/message_queue.h"
#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"

namespace {
std::unordered_map<HWND, std::shared_ptr<Control>>& controls() {
    static std::unordered_map<HWND, std::shared_ptr<Control>> all;
    return all;
}

bool focusShown = false;
} // namespace

LRESULT dispatchToControl(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                          std::shared_ptr<Control> (*create)()) {
    auto found = controls().find(window);
    if (found == controls().end()) {
        // Messages that arrive before WM_NCCREATE or after the object was dropped get default
        // handling and create nothing.
        if (message != WM_NCCREATE) return DefWindowProc(window, message, wParam, lParam);
        std::shared_ptr<Control> control = create();
        // Set before the first message is handled, because nearly all helpers of the control use
        // the handle.
        control->window = window;
        found = controls().emplace(window, std::move(control)).first;
    }
    std::shared_ptr<Control> control = found->second; // keeps the control alive until its handler returns
    LRESULT result = control->message(message, wParam, lParam);
    // Erases by key, not through the iterator: the handler may have created other controls, and a
    // rehash of the map makes iterators invalid.
    if (message == WM_NCDESTROY) controls().erase(window);
    return result;
}

bool registerControlClass(std::string_view className, WNDPROC procedure, StockCursor cursor, UINT classStyle) {
    WNDCLASS windowClass;
    // Without CS_DBLCLKS no WM_LBUTTONDBLCLK would arrive, and pressed() would never be told of a
    // double click.
    windowClass.style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW | CS_GLOBALCLASS | classStyle;
    windowClass.lpfnWndProc = procedure;
    windowClass.hCursor = LoadCursor(cursor);
    windowClass.lpszClassName = className;
    return RegisterClass(windowClass);
}

// The map keeps ownership, so the pointer must not be used after the window is destroyed. Null if
// the window isn't one of these controls.
Control* controlOf(HWND window) {
    auto found = controls().find(window);
    return found == controls().end() ? nullptr : found->second.get();
}

// ---- events -----------------------------------------------------------------------------------------------------

LRESULT Control::message(UINT message, WPARAM wParam, LPARAM lParam) {
    // Only meaningful for mouse messages; for others lParam holds something else and the point is
    // ignored.
    POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    auto passOn = [&] { return DefWindowProc(window, message, wParam, lParam); };
    switch (message) {
    case WM_CREATE: created(*reinterpret_cast<const CREATESTRUCT*>(lParam)); return 0;
    case WM_NCCALCSIZE:
    // Answering WM_NCCALCSIZE with 0 leaves the rectangle as it is, so the client area covers the
    // whole window.
    case WM_NCPAINT: return drawsOwnFrame() ? 0 : passOn();
    // Claims that the background is erased, so paint() has to fill the whole area itself.
    case WM_ERASEBKGND: return 1;
    case WM_PAINT: {
        PAINTSTRUCT painting;
        HDC dc = BeginPaint(window, &painting);
        HFONT old = SelectObject(dc, font());
        SetBkMode(dc, TRANSPARENT);
        paint(dc, client());
        SelectObject(dc, old);
        EndPaint(window, painting);
        return 0;
    }
    case WM_SIZE: resized(); return 0;
    case WM_SETTEXT: {
        // The default procedure stores the text first, so that textChanged() already reads the new
        // one. WM_SETFONT below follows the same order.
        LRESULT result = passOn();
        textChanged();
        repaint();
        return result;
    }
    case WM_SETFONT: {
        LRESULT result = passOn();
        fontChanged();
        return result;
    }
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        // Comes before focusChanged(), whose override may notify the parent and so lose the
        // window.
        repaint();
        focusChanged(message == WM_SETFOCUS);
        return 0;
    case WM_ENABLE:
        repaint();
        // The previous sibling is taken to be this control's label and is redrawn with it.
        if (const HWND label = GetWindow(window, GW_HWNDPREV)) InvalidateRect(label, nullptr, false);
        // repaint() covers only the client area; a frame outside of it needs its own message,
        // where 1 stands for the entire frame.
        if (!drawsOwnFrame() && IsWindowVisible(window)) SendMessage(window, WM_NCPAINT, 1, 0);
        return 0;
    case WM_LBUTTONDOWN:
    // The second press of a double click arrives as this message instead of WM_LBUTTONDOWN, so
    // both lead to pressed().
    case WM_LBUTTONDBLCLK:
        showFocus(false);
        pressed(point, unsigned(wParam), message == WM_LBUTTONDBLCLK);
        return 0;
    case WM_LBUTTONUP: released(point, unsigned(wParam)); return 0;
    case WM_MOUSEMOVE:
        // Repaints only on the first move after entering; WM_MOUSELEAVE resets the flag.
        if (!hot) {
            hot = true;
            repaint();
        }
        moved(point, unsigned(wParam));
        return 0;
    case WM_MOUSELEAVE:
        hot = false;
        repaint();
        left();
        return 0;
    case WM_CAPTURECHANGED: captureLost(); return 0;
    case WM_KEYDOWN: return keyDown(int(wParam)) ? 0 : passOn();
    case WM_KEYUP: return keyUp(int(wParam)) ? 0 : passOn();
    case WM_CHAR: return character(char32_t(wParam)) ? 0 : passOn();
    case WM_TIMER: timer(wParam); return 0;
    case WM_GETDLGCODE: return dialogCode(reinterpret_cast<const MSG*>(lParam));
    }
    return passOn();
}

void Control::pressed(POINT, unsigned, bool) {}
void Control::moved(POINT, unsigned) {}
void Control::released(POINT, unsigned) {}

// ---- services ---------------------------------------------------------------------------------------------------

RECT Control::client() const {
    RECT rect;
    GetClientRect(window, &rect);
    return rect;
}

HFONT Control::font() const {
    auto own = HFONT(SendMessage(window, WM_GETFONT));
    return own ? own : GetInterfaceFont();
}

bool Control::isFromChild(UINT message) {
    return message == WM_COMMAND || message == WM_NOTIFY || message == WM_DRAWITEM || message == WM_MEASUREITEM ||
           message == WM_DELETEITEM || message == WM_COMPAREITEM ||
           (message >= WM_CTLCOLOREDIT && message <= WM_CTLCOLORSTATIC);
}

LRESULT Control::notify(int code) const {
    // The low word carries the id and the high word the code, so both are cut to 16 bits. The
    // parent has handled the message when this returns.
    return SendMessage(parent(), WM_COMMAND, MAKEWPARAM(id(), code), LPARAM(window));
}

LRESULT Control::notify(int code, NMHDR& header) const {
    // The header may be the start of a longer record, which the parent reaches through the same
    // pointer.
    header.hwndFrom = window;
    header.idFrom = uintptr_t(id());
    header.code = code;
    return SendMessage(parent(), WM_NOTIFY, header.idFrom, LPARAM(&header));
}

COLORREF Control::fillGround(HDC dc, const RECT& area, UINT colorMessage, Color ground, Color text) const {
    SetTextColor(dc, themeColor(text));
    SetBkColor(dc, themeColor(ground));
    // The colours set above are defaults that the parent may replace in the DC while it answers.
    // That is why the text colour is read back at the end, and a null brush falls back to the
    // theme.
    auto brush = HBRUSH(SendMessage(parent(), colorMessage, WPARAM(dc), LPARAM(window)));
    FillRect(dc, area, brush ? brush : themeBrush(ground));
    return GetTextColor(dc);
}

LookState Control::look() const {
    LookState state;
    state.hot = hot;
    state.focused = focused();
    state.disabled = !enabled();
    return state;
}

LookState Control::buttonLook() const {
    LookState state = look();
    state.focused &= focusShown;
    return state;
}

void showFocus(bool on) {
    // Runs at every click, so an unchanged state must not redraw all controls.
    if (focusShown == on) return;
    focusShown = on;
    for (const auto& [window, control] : controls())
        InvalidateRect(window);
}

UINT prefixFormat() { return focusShown ? 0u : UINT(DT_HIDEPREFIX); }

// ---- texts ------------------------------------------------------------------------------------------------------

namespace {
// Provides a memory DC with the font selected, so that text can be measured without a window. The
// destructor puts the old font back before deleting the DC.
class Ruler {
public:
    explicit Ruler(HFONT font)
        : dc(CreateCompatibleDC(nullptr))
        , old(SelectObject(dc, font ? font : GetInterfaceFont())) {}
    ~Ruler() {
        SelectObject(dc, old);
        DeleteDC(dc);
    }
    // Must stay declared before the old font, whose initializer already uses it.
    HDC dc;

private:
    HFONT old;
};
} // namespace

SIZE textSize(HFONT font, std::string_view text) {
    Ruler ruler(font);
    SIZE size;
    GetTextExtentPoint(ruler.dc, text, &size);
    return size;
}

int textLineHeight(HFONT font) {
    Ruler ruler(font);
    TEXTMETRIC metrics;
    GetTextMetrics(ruler.dc, &metrics);
    return metrics.tmHeight;
}

std::string withoutPrefix(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // Skips the ampersand and copies what follows, so "a&&b" gives "a&b". One at the very end
        // has nothing to mark and is kept.
        if (text[i] == '&' && i + 1 < text.size()) ++i;
        result += text[i];
    }
    return result;
}

char32_t prefixLetter(std::string_view text) {
    for (size_t i = 0; i + 1 < text.size(); ++i) {
        if (text[i] != '&') continue;
        // A doubled ampersand is skipped as a pair: in "R&&D &x" the result is x, not D. The
        // letter is read as a whole code point, since it may take several bytes.
        if (text[++i] != '&') return foldCase(nextCodePoint(text, i));
    }
    return 0;
}
