// The caption of dialogs and the thin line around them.
#include <algorithm>

#include "look_tokens.h"
#include "platform/base/message_queue.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog_window.h"
#include "platform/windows/modal_loop.h"

namespace {
constexpr int sizingEdge = 5;
int border() { return px(look::lineWidth); }
} // namespace

// What the frame adds to the size of the content: a line on both sides and at the bottom, and the
// caption, whose height includes the upper line. Has to agree with WM_NCCALCSIZE below.
SIZE dialogFrameSize(bool child) { return child ? SIZE{} : SIZE{2 * border(), px(look::dialogCaption) + border()}; }

// Relative to the top left corner of the window, like the device context in paintFrame(), not to
// the screen or the content.
RECT Dialog::captionRect() const {
    RECT whole;
    GetWindowRect(window, &whole);
    return {border(), border(), whole.width() - border(), px(look::dialogCaption)};
}

int Dialog::hitTest(POINT screen) const {
    RECT whole;
    GetWindowRect(window, &whole);
    POINT at{screen.x - whole.left, screen.y - whole.top};
    if (!whole.contains(screen)) return HTNOWHERE;
    // The sizing edges come first, so at the corner they win over the close button and the
    // caption. With an edge of 5 and a width of 200, x from 0 to 4 is the left column and from 195
    // the right one. The cell in the middle stands for no edge, and the tests below decide.
    if (hasStyle(WS_THICKFRAME)) {
        int edge = px(sizingEdge);
        int column = at.x < edge ? 0 : at.x >= whole.width() - edge ? 2 : 1;
        int row = at.y < edge ? 0 : at.y >= whole.height() - edge ? 2 : 1;
        constexpr int edges[3][3] = {
            {HTTOPLEFT, HTTOP, HTTOPRIGHT}, {HTLEFT, HTCLIENT, HTRIGHT}, {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
        if (edges[row][column] != HTCLIENT) return edges[row][column];
    }
    if (hasClose() && Style::closeButtonRect(captionRect()).contains(at)) return HTCLOSE;
    return captionRect().contains(at) ? HTCAPTION : HTCLIENT;
}

void Dialog::setCloseState(bool nowHot, bool nowDown) {
    if (nowHot == closeHot && nowDown == closeDown) return;
    closeHot = nowHot;
    closeDown = nowDown;
    paintFrame();
}

void Dialog::paintFrame() const {
    HDC dc = GetWindowDC(window);
    RECT whole, caption = captionRect();
    GetWindowRect(window, &whole);
    Style::frame(dc, {0, 0, whole.width(), whole.height()}, themeColor(Color::WindowBorder));
    Style::caption(dc, caption, text(), active);
    LookState state;
    state.hot = closeHot;
    state.pressed = closeDown;
    if (hasClose()) Style::closeButton(dc, Style::closeButtonRect(caption), state);
    ReleaseDC(window, dc);
}

// Closes the dialog if the pointer is still over the button when it is released.
void Dialog::trackClose() {
    setCloseState(true, true);
    SetCapture(window);
    bool released = false;
    auto over = [&](POINT screen) { return hitTest(screen) == HTCLOSE; };
    ModalLoop loop;
    // If something else takes the capture, the loop ends with `released` still false, and the
    // dialog stays open.
    loop.done = [&] { return released || GetCapture() != window; };
    loop.translate = [&](MSG& message) {
        if (message.message == WM_MOUSEMOVE) setCloseState(over(message.pt), over(message.pt));
        if (message.message == WM_LBUTTONUP) released = true;
        return message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST;
    };
    loop.run();
    // Messages handled during the loop may have destroyed the dialog.
    if (!alive()) return;
    // Read before setCloseState() below clears closeDown, which holds whether the pointer was last
    // seen over the button.
    bool chosen = released && closeDown;
    if (GetCapture() == window) ReleaseCapture();
    setCloseState(false, false);
    // Posted instead of sent, so the dialog is closed after this mouse handler has returned.
    if (chosen) PostMessage(window, WM_CLOSE);
}

bool Dialog::frameMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& answer) {
    if (!hasCaption()) return false;
    POINT screen{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_NCCALCSIZE: {
        // Comes in as the rectangle of the whole window and is reduced to that of the content.
        RECT& rect = reinterpret_cast<NCCALCSIZE_PARAMS*>(lParam)->rgrc[0];
        rect = {rect.left + border(), rect.top + px(look::dialogCaption), rect.right - border(),
                rect.bottom - border()};
        return true;
    }
    case WM_NCHITTEST: answer = hitTest(screen); return true;
    case WM_NCPAINT: paintFrame(); return true;
    case WM_SETTEXT:
        // The new text must be stored first, because paintFrame() draws it.
        answer = Control::message(message, wParam, lParam);
        paintFrame();
        return true;
    case WM_NCACTIVATE:
        active = wParam;
        paintFrame();
        answer = true;
        return true;
    // The hover cases return false: they update just the button, and the message still gets its
    // usual handling.
    case WM_NCMOUSEMOVE: setCloseState(wParam == HTCLOSE, false); return false;
    case WM_MOUSEMOVE:
    case WM_MOUSELEAVE: setCloseState(false, false); return false;
    case WM_NCLBUTTONDOWN:
        if (wParam != HTCLOSE) return false;
        trackClose();
        return true;
    }
    return false;
}
