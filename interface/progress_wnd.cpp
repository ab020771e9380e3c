/*
 * Shows the progress of long work in a window and keeps its owner disabled meanwhile. Create()
 * opens the modal scope, builds the window and disables the owner's top-level window. The work
 * then calls Continue() between its steps, which handles the waiting messages and tells whether to
 * go on; WaitFor() is the loop beneath it and can wait for other conditions too. Destroying the
 * window enables the owner again and ends the scope.
 */
#include "interface/progress_wnd.h"

#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/host.h"
#include "platform/windows/modal_loop.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

namespace {
// In dialog units, which depend on the font.
constexpr SIZE windowUnits{250, 85}, buttonUnits{50, 14};
constexpr int belowButton = 7, barTop = 10, barHeight = 12, statusTop = 30;
constexpr int besideBar = 20, captionHeight = 32;

SIZE inPixels(SIZE units) {
    RECT rect{0, 0, units.cx, units.cy};
    MapDialogRect(nullptr, &rect);
    return {rect.right, rect.bottom};
}
int heightOf(int units) { return int(inPixels({0, units}).cy); }

// Centred over the owner, but inside of the screen.
RECT placeOver(HWND owner, SIZE size) {
    const RECT screen = GetWorkArea(owner), middle = owner ? GetWindowRect(GetTopLevel(owner)) : screen;
    const auto start = [](LONG from, LONG to, LONG length, LONG least, LONG most) {
        // The lower limit is applied last, so a window larger than the screen keeps its upper left
        // corner visible. An owner from 0 to 400 and a length of 500 give -50, which becomes 0 if
        // the screen starts there.
        return std::max(least, std::min(most - length, (from + to - length) / 2));
    };
    const LONG x = start(middle.left, middle.right, size.cx, screen.left, screen.right);
    const LONG y = start(middle.top, middle.bottom, size.cy, screen.top, screen.bottom);
    return {x, y, x + size.cx, y + size.cy};
}

// Enables the owner before the window is hidden. Otherwise another window would be activated and get the next keys.
void release(HWND& disabledOwner) {
    // The handle is cleared at once, so the second call, from OnDestroy() during the destructor,
    // does nothing. The owner may have been destroyed meanwhile, hence IsWindow().
    if (IsWindow(disabledOwner)) EnableWindow(std::exchange(disabledOwner, nullptr), true);
}
} // namespace

CProgressWnd::CProgressWnd(const Looks& looks)
    : looks(looks) {}

CProgressWnd::~CProgressWnd() {
    if (*this) AskWhoIsInFront(); // if it is another program, the owner stays behind it
    release(disabledOwner);
    if (*this) TakeLateClicks();
    // OnDestroy() is found through the virtual GetMessageMap(), which leads to this class only
    // while this destructor runs; in that of the base class it would be too late.
    DestroyWindow(*this);
}

// Clicks on this window that nobody has handled yet would vanish with it. They are taken as during the work, so that
// LostPresses knows of them.
void CProgressWnd::TakeLateClicks() {
    ModalLoop loop;
    // The condition itself does the work and then returns true, so the loop ends the first time it
    // asks.
    loop.done = [this] {
        MSG click;
        while (PeekMessage(&click, *this, WM_MOUSEFIRST, WM_MOUSELAST, PM_REMOVE))
            if (click.message == WM_QUIT) {
                // PeekMessage() returns WM_QUIT whatever the filter is. It is posted again for the
                // outer loops, and the break keeps this one from fetching it forever.
                PostQuitMessage(int(click.wParam));
                break;
            }
        return true;
    };
    loop.idleSender = *this;
    loop.isWork = ignoresLaterKeys;
    loop.run();
}

const MessageMap& CProgressWnd::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_CREATE>(&CProgressWnd::OnCreate),
        on<WM_DESTROY>(&CProgressWnd::OnDestroy),
        on<WM_PAINT>(&CProgressWnd::OnPaint),
        on<WM_CLOSE>(&CProgressWnd::Cancel),
    };
    return map;
}

bool CProgressWnd::Create(HWND owner, const std::string& caption, int steps) {
    RegisterClass({CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, CWnd::Procedure, LoadCursor(StockCursor::Arrow), nullptr,
                   std::string(looks.windowClass)}); // fails without harm if the class is registered already
    modal = std::make_unique<WorkScope>(owner);
    SIZE size = inPixels(windowUnits);
    // OnPaint() draws the caption within the client area, so its height is added to that of the
    // contents.
    size.cy += px(captionHeight);
    const RECT place = placeOver(owner, size);
    // Asked before the new window exists. If another program is in front, the window is shown
    // without being activated.
    const bool isInFront = AskWhoIsInFront();
    if (!CWnd::Create({.hwndParent = owner,
                       .x = int(place.left),
                       .y = int(place.top),
                       .cx = int(place.width()),
                       .cy = int(place.height()),
                       .style = WS_POPUP | WS_CAPTION,
                       .lpszName = caption,
                       .lpszClass = looks.windowClass})) {
        modal.reset();
        return false;
    }
    ShowWindow(*this, isInFront ? SW_SHOW : SW_SHOWNOACTIVATE);
    bar.SetRange(0, steps);
    if (steps == 0) ShowWindow(bar, SW_HIDE);
    const HWND top = owner ? GetTopLevel(owner) : nullptr;
    // An owner that is disabled already is not remembered, so release() will not enable what
    // somebody else has disabled.
    if (top && IsWindowEnabled(top)) {
        disabledOwner = top;
        EnableWindow(top, false);
    }
    SetFocus(*this); // Enter or Space may still be meant for the owner, so neither may press the button
    return true;
}

int CProgressWnd::OnCreate() {
    const RECT client = GetClientRect(*this);
    SIZE button = inPixels(buttonUnits);
    {
        const CClientDC dc(*this);
        const Selected font(dc, GetInterfaceFont());
        SIZE text;
        GetTextExtentPoint(dc, looks.cancelText, &text);
        button.cx = std::max(button.cx, text.cx);
    }
    const int left = int(client.width() - button.cx) / 2, bottom = int(client.bottom) - heightOf(belowButton);
    const int top = px(captionHeight), side = px(besideBar), width = int(client.width()) - 2 * side;
    // Eight vertical dialog units are the height of one line of text.
    const int line = heightOf(8);
    const auto placed = [](int x, int y, int cx, int cy) { return RECT{x, y, x + cx, y + cy}; };
    bar.CWnd::Create(*this, looks.barId, placed(side, top + heightOf(barTop), width, heightOf(barHeight)));
    status.CWnd::Create(*this, 0, placed(side, top + heightOf(statusTop), width, line),
                        WS_CHILD | WS_VISIBLE | SS_CENTER);
    cancel.CWnd::Create(*this, looks.cancelId, placed(left, bottom - int(button.cy), int(button.cx), int(button.cy)),
                        WS_CHILD | WS_VISIBLE | WS_TABSTOP, looks.cancelText);
    return 0;
}

void CProgressWnd::OnDestroy() {
    release(disabledOwner);
    modal.reset();
    Default();
}

void CProgressWnd::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_BTNFACE));
    const RECT whole = GetClientRect(*this);
    Style::caption(dc, {0, 0, whole.right, px(captionHeight)}, GetWindowText(*this), true);
    Style::frame(dc, whole, themeColor(Color::WindowBorder));
}

Answer CProgressWnd::OnCommand(UINT id, int code, HWND control) {
    // IsDialogMessage() turns Escape into IDCANCEL, whatever number the button has.
    if (id != IDCANCEL && int(id) != looks.cancelId) return CWnd::OnCommand(id, code, control);
    Cancel();
    return 0;
}

bool CProgressWnd::Continue() {
    // Ends once the queue is empty, so the work is not held up by waiting for new messages.
    // PM_NOREMOVE leaves each message to the loop.
    WaitFor([] {
        MSG waiting;
        return !PeekMessage(&waiting, nullptr, 0, 0, PM_NOREMOVE);
    });
    return !isCancelled;
}

void CProgressWnd::WaitFor(const std::function<bool()>& done) {
    ModalLoop loop;
    loop.done = [&] {
        MSG waiting;
        // Once the queue has been found empty, this stays false: what comes later was typed with
        // the window in view.
        hasEarlierInput = hasEarlierInput && PeekMessage(&waiting, nullptr, 0, 0, PM_NOREMOVE);
        return done();
    };
    loop.idleSender = *this;
    loop.isWork = ignoresLaterKeys;
    loop.translate = [this](MSG& message) {
        const bool isEscape = message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE;
        if (hasEarlierInput && isEscape && message.hwnd == *this) return true; // not meant for this window
        // The window may be gone by now. IsDialogMessage() provides the handling of Tab, Enter and
        // Escape.
        return *this && IsDialogMessage(*this, message);
    };
    if (!loop.run()) Cancel(); // the program is quitting
}
