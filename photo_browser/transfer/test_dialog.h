// For tests of dialogs that work in the background.
#pragma once

#include <gtest/gtest.h>

#include "photo_browser/base/test_program.h"
#include "platform/base/test_folder.h"
#include "platform/base/thread.h"
#include "platform/classes/test_objects.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/dialogs/dialog.h"

// Base for dialog tests. The members are created from top to bottom, so the desktop, the program
// and the folder exist before the test opens its dialog. The test must set `window` itself, since
// the helpers look up controls in it.
struct DialogTest : testing::Test {
    MemoryHost& desktop = memoryHost();
    const TestProgram program;
    const TestFolder folder;
    const Ground ground;
    HWND window = nullptr; // the dialog

    template <typename Condition>
    bool waitUntil(Condition condition) {
        // Each round advances the desktop's simulated time and also sleeps briefly, so that
        // background threads can work. After 60,000 rounds it gives up, and the result is false
        // unless the condition holds by then.
        for (int i = 0; i < 60'000 && !condition(); ++i) {
            desktop.advance(10);
            Sleep(1);
        }
        return condition();
    }
    HWND control(int id) const { return GetDlgItem(window, id); }
    bool isEnabled(int id) const { return IsWindowEnabled(control(id)); }
    std::string text(int id) const { return GetDlgItemText(window, id); }
    void enter(int id, const std::string& value) const { SetDlgItemText(window, id, value); }
    void click(int id) const { SendMessage(control(id), BM_CLICK); }
};
