// For tests: operates a wizard like a user. Each step waits until the program has handled the previous one.
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <functional>

#include "platform/desktop/memory_host.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/window.h"

struct WizardSteps {
    using Step = std::function<void()>;

    static HWND control(int id) {
        HWND found = nullptr;
        EnumChildWindows(GetActiveWindow(), [&](HWND window) {
            if (GetDlgCtrlID(window) == id && IsWindowVisible(window)) found = window;
            return !found;
        });
        return found;
    }
    static Step clicks(int id) {
        return [id] {
            const HWND button = control(id);
            EXPECT_TRUE(button && IsWindowEnabled(button)) << id;
            memoryHost().click(button, {8, 8});
        };
    }
    static std::string message() { // of the active message box
        std::string text;
        EnumChildWindows(GetActiveWindow(), [&](HWND window) {
            if (GetClassName(window) == "MessageContent") text += GetWindowText(window);
            return true;
        });
        return text;
    }
    int play(std::deque<Step> script, const std::function<int()>& open) {
        steps = std::move(script);
        const HHOOK hook = SetGetMessageHook([this](MSG& message, bool removed) {
            if (removed && message.message == WM_NULL) hasTurned = true;
        });
        memoryHost().later([this] { next(); });
        const int result = open();
        UnhookWindowsHook(hook);
        EXPECT_TRUE(steps.empty());
        return result;
    }

private:
    // The memory host also calls this while the program waits for its threads. After each call it sends WM_NULL, so the
    // next step is done when a message loop has received that.
    void next() {
        if (!std::exchange(isAsked, true)) {
            hasTurned = false;
        } else if (hasTurned && GetClassName(GetActiveWindow()) != "WND_KPXPUBLISHPROGRESS") {
            isAsked = false;
            const Step step = std::move(steps.front());
            steps.pop_front();
            step();
        }
        if (!steps.empty()) memoryHost().later([this] { next(); });
    }

    std::deque<Step> steps;
    bool isAsked = false, hasTurned = false;
};
