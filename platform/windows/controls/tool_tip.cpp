#include "platform/windows/controls/tool_tip.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "platform/base/message_queue.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/host.h"

namespace {
constexpr int besideText = 8, aboveText = 4, belowPointer = 20;
constexpr uintptr_t showTimer = 1, watchTimer = 2;
constexpr UINT watchPeriod = 100;
// While a button is pressed, something is being dragged or drawn.
constexpr WPARAM anyButton = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON;

class ToolTip : public Control {
public:
    void relay(const MSG& event) {
        POINT pointer;
        GetCursorPos(&pointer);
        switch (event.message) {
        case WM_MOUSEMOVE:
            if (pressedAt == pointer) break;
            pressedAt.reset();
            if (!(event.wParam & anyButton)) pointerOver(find(event.hwnd, event.lParam));
            break;
        case WM_LBUTTONDOWN:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN: pressedAt = pointer; [[fallthrough]];
        case WM_KEYDOWN:
            pop();
            KillTimer(window, showTimer); // the tip appears again only after the pointer has left the tool
            break;
        }
    }

private:
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        const auto* info = reinterpret_cast<const TOOLINFO*>(lParam);
        switch (message) {
        case TTM_ACTIVATE:
            active = wParam;
            if (!active) pop();
            return 0;
        case TTM_ADDTOOL: addTool(*info); return true;
        case TTM_DELTOOL: removeTool(*info); return 0;
        case TTM_NEWTOOLRECT:
            if (TOOLINFO* tool = same(*info)) tool->rect = info->rect;
            return 0;
        case TTM_UPDATETIPTEXT:
            if (TOOLINFO* tool = same(*info)) tool->lpszText = info->lpszText;
            if (IsWindowVisible(window)) showText();
            return 0;
        case TTM_GETTOOLCOUNT: return LRESULT(tools.size());
        case TTM_RELAYEVENT: relay(*reinterpret_cast<const MSG*>(lParam)); return 0;
        case TTM_SETDELAYTIME: setDelay(UINT(wParam), int(lParam)); return 0;
        case TTM_TRACKACTIVATE:
            if (!wParam) {
                pop();
            } else if (TOOLINFO* tool = same(*info)) {
                current = *tool;
                hasCurrent = true;
                show();
            }
            return 0;
        case TTM_TRACKPOSITION:
            trackPlace = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
            if (IsWindowVisible(window)) showText();
            return 0;
        case TTM_SETTIPBKCOLOR:
            ground = COLORREF(wParam);
            repaint();
            return 0;
        case TTM_SETTIPTEXTCOLOR:
            textColor = COLORREF(wParam);
            repaint();
            return 0;
        case TTM_GETTIPBKCOLOR: return groundColor();
        case TTM_GETTIPTEXTCOLOR: return lettersColor();
        case TTM_SETMAXTIPWIDTH: return std::exchange(mostWidth, int(lParam));
        case TTM_SETMARGIN: margin = *reinterpret_cast<const RECT*>(lParam); return 0;
        case TTM_GETMARGIN: *reinterpret_cast<RECT*>(lParam) = margin; return 0;
        case TTM_POP: pop(); return 0;
        case WM_NCHITTEST: return HTTRANSPARENT;
        case WM_MOUSEACTIVATE: return MA_NOACTIVATE;
        case WM_DESTROY: UnhookWindowsHook(hook); return 0;
        }
        return Control::message(message, wParam, lParam);
    }

    // ---- tools ----

    static bool isSame(const TOOLINFO& a, const TOOLINFO& b) { return a.hwnd == b.hwnd && a.uId == b.uId; }
    TOOLINFO* same(const TOOLINFO& info) {
        for (TOOLINFO& tool : tools)
            if (isSame(tool, info)) return &tool;
        return nullptr;
    }

    void addTool(const TOOLINFO& info) {
        removeTool(info);
        tools.push_back(info);
        if (!(info.uFlags & TTF_SUBCLASS) || hook) return;
        hook = SetGetMessageHook([this](MSG& event, bool removed) {
            if (removed && event.message >= WM_KEYFIRST && event.message <= WM_MOUSELAST) relay(event);
        });
    }

    void removeTool(const TOOLINFO& info) {
        if (hasCurrent && isSame(current, info)) pop();
        std::erase_if(tools, [&](const TOOLINFO& tool) { return isSame(tool, info); });
    }

    const TOOLINFO* find(HWND under, LPARAM place) const {
        POINT point{GET_X_LPARAM(place), GET_Y_LPARAM(place)};
        for (const TOOLINFO& tool : tools) {
            if (tool.uFlags & TTF_TRACK) continue;
            if (tool.uFlags & TTF_IDISHWND ? HWND(tool.uId) == under : tool.hwnd == under && tool.rect.contains(point))
                return &tool;
        }
        return nullptr;
    }

    void setDelay(UINT which, int time) {
        constexpr int usualInitial = 500, usualReshow = 100, usualAutopop = 5000;
        if (which == TTDT_AUTOMATIC || which == TTDT_INITIAL) initialDelay = time < 0 ? usualInitial : time;
        if (which == TTDT_AUTOMATIC || which == TTDT_RESHOW) reshowDelay = time < 0 ? usualReshow : time;
        if (which == TTDT_AUTOMATIC || which == TTDT_AUTOPOP) autopopDelay = time < 0 ? usualAutopop : time;
    }

    // ---- showing ----

    void pointerOver(const TOOLINFO* tool) {
        if (tool && hasCurrent && isSame(*tool, current)) return;
        bool wasShown = IsWindowVisible(window);
        pop();
        if (!alive()) return;
        hasCurrent = tool != nullptr;
        if (!tool || !active) {
            KillTimer(window, showTimer);
            return;
        }
        current = *tool;
        SetTimer(window, showTimer, UINT(wasShown ? reshowDelay : initialDelay));
    }

    void timer(uintptr_t id) override {
        if (id == showTimer) {
            KillTimer(window, showTimer);
            if (active && pointerIsOn(current)) show();
        } else if (id == watchTimer) {
            shownFor += int(watchPeriod);
            if (shownFor < autopopDelay && pointerIsOn(current)) return;
            bool elsewhere = !pointerIsOn(current);
            pop();
            if (elsewhere) hasCurrent = false;
        }
    }

    // Checks the actual position: the owner doesn't relay moves over other windows, or keys that open a dialog.
    static bool pointerIsOn(const TOOLINFO& tool) {
        if (tool.uFlags & TTF_TRACK) return true;
        if (!IsWindowEnabled(GetTopLevel(tool.hwnd))) return false;
        POINT point;
        GetCursorPos(&point);
        HWND under = WindowFromPoint(point), owner = tool.uFlags & TTF_IDISHWND ? HWND(tool.uId) : tool.hwnd;
        // The window under the pointer may be a label, which is transparent for hit tests.
        if (under != owner && !IsChild(owner, under)) return false;
        ScreenToClient(tool.hwnd, &point);
        return tool.uFlags & TTF_IDISHWND || tool.rect.contains(point);
    }

    LRESULT tell(int code, NMHDR& header) const {
        header.hwndFrom = window;
        header.idFrom = current.uId;
        header.code = code;
        return SendMessage(current.hwnd, WM_NOTIFY, current.uId, LPARAM(&header));
    }

    void show() {
        if (!(style() & TTS_ALWAYSTIP) && !GetForegroundWindow()) return;
        shown = current.lpszText;
        if (shown.empty()) {
            NMTTDISPINFO question;
            tell(TTN_NEEDTEXT, question.hdr);
            if (!alive() || question.lpszText.empty()) return;
            shown = std::move(question.lpszText);
        }
        showText();
    }

    SIZE sizeOfText() const {
        HDC dc = CreateCompatibleDC(nullptr);
        HFONT old = SelectObject(dc, font());
        RECT rect{0, 0, mostWidth > 0 ? mostWidth : 0, 0};
        DrawText(dc, shown, &rect,
                 DT_CALCRECT | DT_NOPREFIX | DT_EXPANDTABS | (mostWidth > 0 ? UINT(DT_WORDBREAK) : 0));
        SelectObject(dc, old);
        DeleteDC(dc);
        return {rect.width(), rect.height()};
    }

    void showText() {
        SIZE text = sizeOfText();
        int width = text.cx + 2 * px(besideText) + margin.left + margin.right;
        int height = text.cy + 2 * px(aboveText) + margin.top + margin.bottom;
        POINT at;
        GetCursorPos(&at);
        at.y += px(belowPointer);
        if (current.uFlags & TTF_TRACK) at = trackPlace;
        RECT screen = host().screen(at).workArea;
        if (at.y + height > screen.bottom) at.y -= height + px(belowPointer) + px(4);
        at.x = std::clamp<int>(at.x, screen.left, std::max<int>(screen.left, screen.right - width));
        SetWindowPos(window, HWND_TOPMOST, at.x, at.y, width, height, SWP_NOACTIVATE);
        NMHDR header;
        bool placed = tell(TTN_SHOW, header);
        if (!alive()) return;
        if (placed) SetWindowPos(window, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOACTIVATE | SWP_NOMOVE | SWP_NOSIZE);
        ShowWindow(window, SW_SHOWNOACTIVATE);
        repaint();
        shownFor = 0;
        SetTimer(window, watchTimer, watchPeriod);
    }

    void pop() {
        if (!alive() || !IsWindowVisible(window)) return;
        KillTimer(window, watchTimer);
        ShowWindow(window, SW_HIDE);
        NMHDR header;
        tell(TTN_POP, header);
    }

    // ---- painting ----

    COLORREF groundColor() const { return ground == CLR_INVALID ? themeColor(Color::InfoBackground) : ground; }
    COLORREF lettersColor() const { return textColor == CLR_INVALID ? themeColor(Color::InfoText) : textColor; }

    void paint(HDC dc, const RECT& area) override {
        Style::toolTip(dc, area, groundColor());
        RECT text{px(besideText) + margin.left, px(aboveText) + margin.top, area.right, area.bottom};
        SetTextColor(dc, lettersColor());
        DrawText(dc, shown, &text, DT_NOPREFIX | DT_EXPANDTABS | (mostWidth > 0 ? UINT(DT_WORDBREAK) : 0));
    }

    // Shared by all tooltips: the position of the last click. What appears under the pointer because of a click gets no
    // tip, since the user doesn't point at it.
    static inline std::optional<POINT> pressedAt;

    std::vector<TOOLINFO> tools;
    TOOLINFO current;
    std::string shown;
    RECT margin;
    POINT trackPlace;
    HHOOK hook = nullptr;
    COLORREF ground = CLR_INVALID, textColor = CLR_INVALID;
    int initialDelay = 500, reshowDelay = 100, autopopDelay = 5000, shownFor = 0, mostWidth = -1;
    bool active = true, hasCurrent = false;
};
} // namespace

void registerToolTip() { registerControl<ToolTip>("ToolTip", StockCursor::Arrow, CS_TIP); }
