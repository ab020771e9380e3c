// For tests: a parent window that records the notifications of its controls.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/base/text.h"
#include "platform/desktop/memory_host.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/custom_draw.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/theme.h"

// The window procedure finds the log through the static pointer "current", so only one log can be
// in use at a time.
class NoticeLog {
public:
    NoticeLog() {
        memoryHost();
        // The class is registered once per process, however many logs the tests create.
        static const bool registered = [] {
            WNDCLASS windowClass;
            windowClass.lpszClassName = "NoticeLog";
            windowClass.hbrBackground = themeBrush(Color::Face);
            windowClass.lpfnWndProc = procedure;
            return RegisterClass(windowClass);
        }();
        (void)registered;
        // Set before the window is created, since the procedure already gets messages during
        // creation.
        current = this;
        window = CreateWindowEx(0, "NoticeLog", "", WS_VISIBLE, 0, 0, 600, 500, nullptr, 0, nullptr);
    }
    ~NoticeLog() {
        // Reset first: the messages sent during destruction then go to DefWindowProc() and call
        // nothing in this object.
        current = nullptr;
        DestroyWindow(window);
    }

    HWND add(std::string_view windowClass, DWORD style, const RECT& place, int id, std::string_view text = {}) {
        return CreateWindowEx(0, windowClass, text, WS_CHILD | WS_VISIBLE | style, place.left, place.top, place.width(),
                              place.height(), window, uintptr_t(id), nullptr);
    }

    // The notifications since the last call: "id:code" for commands, "h5=20" for scrolling with the position, "n-551"
    // for WM_NOTIFY.
    std::string take() {
        // Posted messages are handled first, so their notifications belong to this call.
        memoryHost().pump();
        return std::string(trimText(std::exchange(text, {})));
    }

    HWND window;
    // An entry replaces DefWindowProc() for its message: 1 for WM_NOTIFY, for instance, refuses a
    // change of tabs.
    std::map<UINT, LRESULT> answers; // answers to messages
    // Called after recording but before the answer is looked up, so it can still set the answer to
    // the same message.
    std::function<void(UINT, WPARAM, LPARAM)> also;

private:
    static LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        if (!current) return DefWindowProc(window, message, wParam, lParam);
        if (message == WM_COMMAND)
            current->text += std::to_string(LOWORD(wParam)) + ":" + std::to_string(HIWORD(wParam)) + " ";
        if (message == WM_HSCROLL || message == WM_VSCROLL)
            current->text += (message == WM_HSCROLL ? "h" : "v") + std::to_string(LOWORD(wParam)) + "=" +
                             std::to_string(int16_t(HIWORD(wParam))) + " ";
        // Custom drawing is left out, because it depends on how often a control is painted.
        if (int code = message == WM_NOTIFY ? reinterpret_cast<const NMHDR*>(lParam)->code : 0;
            code && code != NM_CUSTOMDRAW)
            current->text += "n" + std::to_string(code) + " ";
        if (current->also) current->also(message, wParam, lParam);
        auto answer = current->answers.find(message);
        return answer == current->answers.end() ? DefWindowProc(window, message, wParam, lParam) : answer->second;
    }
    static inline NoticeLog* current = nullptr;
    std::string text;
};

// "notices" has the format of take(): selecting another tab gives "n-552 n-551". "name" appears in
// the message if the step fails.
struct NoticeStep {
    const char* name;
    std::function<void()> act;
    const char* notices;
};
inline void check(NoticeLog& log, const std::vector<NoticeStep>& steps) {
    // Drops what was recorded while the test was set up.
    log.take();
    for (const NoticeStep& step : steps) {
        step.act();
        EXPECT_EQ(log.take(), step.notices) << step.name;
    }
}
