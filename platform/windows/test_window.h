// Windows for tests. They record their messages and give the answers that a test requests.
#pragma once

#include <functional>
#include <gtest/gtest.h>
#include <map>
#include <optional>

#include "platform/desktop/memory_host.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"

// GoogleTest finds this function by its name and uses it to print rectangles when a check fails.
inline void PrintTo(const RECT& rect, std::ostream* out) {
    *out << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom;
}

struct TestWindowOptions {
    DWORD style = WS_VISIBLE;
    DWORD exStyle = 0;
    HWND parent = nullptr;
    // Returning an empty value selects the default handling.
    std::function<std::optional<LRESULT>(UINT message, WPARAM wParam, LPARAM lParam)> answer;
    UINT classStyle = CS_DBLCLKS;
};

// A real window whose procedure logs each known message, then asks `answer`, and falls back to its
// own painting or DefWindowProc(). The constructor returns after the first messages were handled,
// so they are already in the log; call take() to begin with an empty one.
class TestWindow {
public:
    TestWindow(std::string name, RECT place, TestWindowOptions options = {})
        : name(std::move(name))
        , answer(std::move(options.answer)) {
        memoryHost().moveTo(nullptr, {1279, 799}); // moved out of the way
        // The class style is part of the name, so windows with different styles get classes of
        // their own: style 8 gives "TestWindow8".
        std::string className = "TestWindow" + std::to_string(options.classStyle);
        RegisterClass({options.classStyle, procedure, LoadCursor(StockCursor::Arrow), nullptr, className});
        // `this` travels as the creation parameter, and procedure() picks it up from WM_NCCREATE.
        handle = CreateWindowEx(options.exStyle, className, this->name, options.style, place.left, place.top,
                                place.width(), place.height(), options.parent, 0, this);
        memoryHost().pump();
    }
    ~TestWindow() {
        // A test may have destroyed the window itself.
        if (IsWindow(handle)) DestroyWindow(handle);
    }
    // The window keeps a pointer to this object, so a copy would share the handle and destroy the
    // window of the original.
    TestWindow(const TestWindow&) = delete;
    operator HWND() const { return handle; }

    // "name message(details)" for each message, in the order in which all test windows got them. Paint, hit test and
    // position messages are recorded only on request.
    static std::vector<std::string>& log() {
        static std::vector<std::string> lines;
        return lines;
    }
    // The log is emptied as it is returned, so the next call gives only what happened since then.
    static std::vector<std::string> take() { return std::exchange(log(), {}); }
    static std::string taken() { // the log as one line; clears it
        std::string all;
        for (const std::string& line : take())
            all += (all.empty() ? "" : ", ") + line;
        return all;
    }

    std::string name;
    HWND handle = nullptr;
    // It is looked up anew for each message, so a test can replace it while the window exists. It
    // may be empty.
    decltype(TestWindowOptions::answer) answer;
    COLORREF ground = RGB(10, 20, 30);
    // Counts only the paint messages that procedure() handles itself. If `answer` returns a value
    // for WM_PAINT, neither this nor `painted` changes.
    int paints = 0;
    RECT painted; // the area of the last paint message

private:
    // Gives null for a message that isn't in the table, and procedure() then logs nothing. To
    // record another message, a test can add its own line to log() from `answer`.
    static const char* nameOf(UINT message) {
        static const std::map<UINT, const char*> names = {
            {WM_CREATE, "create"},
            {WM_DESTROY, "destroy"},
            {WM_NCDESTROY, "end"},
            {WM_SIZE, "size"},
            {WM_MOVE, "move"},
            {WM_ACTIVATE, "activate"},
            {WM_ACTIVATEAPP, "program"},
            {WM_SETFOCUS, "focus"},
            {WM_KILLFOCUS, "blur"},
            {WM_ENABLE, "enable"},
            {WM_SHOWWINDOW, "show"},
            {WM_CAPTURECHANGED, "uncapture"},
            {WM_SETCURSOR, "cursor"},
            {WM_MOUSEMOVE, "move-to"},
            {WM_LBUTTONDOWN, "down"},
            {WM_LBUTTONUP, "up"},
            {WM_LBUTTONDBLCLK, "twice"},
            {WM_NCLBUTTONDOWN, "frame-down"},
            {WM_MOUSEWHEEL, "wheel"},
            {WM_MOUSELEAVE, "leave"},
            {WM_KEYDOWN, "key"},
            {WM_KEYUP, "key-up"},
            {WM_SYSKEYDOWN, "sys-key"},
            {WM_SYSKEYUP, "sys-key-up"},
            {WM_CHAR, "char"},
            {WM_SYSCHAR, "sys-char"},
            {WM_TIMER, "timer"},
            {WM_COMMAND, "command"},
            {WM_SYSCOMMAND, "sys-command"},
            {WM_CONTEXTMENU, "context"},
            {WM_VSCROLL, "scroll"},
            {WM_CLOSE, "close"},
        };
        auto found = names.find(message);
        return found == names.end() ? nullptr : found->second;
    }

    static LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        // `name` and `answer` are initialised before the window is created, so they can be used
        // from this message on.
        if (message == WM_NCCREATE) SetProp(window, "test", reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams);
        auto* self = static_cast<TestWindow*>(GetProp(window, "test"));
        // Messages that arrive before WM_NCCREATE find no object and get the default handling.
        if (!self) return DefWindowProc(window, message, wParam, lParam);
        // CreateWindowEx() hasn't returned yet during the first messages, so the handle is set
        // here for an `answer` that needs it.
        self->handle = window;
        // Logged before `answer` runs, so messages that the answer itself causes appear after this
        // one.
        if (const char* known = nameOf(message)) log().push_back(self->name + " " + known);
        if (self->answer)
            if (auto result = self->answer(message, wParam, lParam)) return *result;
        if (message == WM_PAINT) {
            PAINTSTRUCT paint;
            HDC dc = BeginPaint(window, &paint);
            FillSolidRect(dc, paint.rcPaint, self->ground);
            EndPaint(window, paint);
            ++self->paints;
            self->painted = paint.rcPaint;
            return 0;
        }
        return DefWindowProc(window, message, wParam, lParam);
    }
};
