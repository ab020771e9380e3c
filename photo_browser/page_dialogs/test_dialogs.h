// For tests: the steps of a user in a dialog.
#pragma once

#include <functional>

#include "photo_browser/widgets/test_widgets.h"
#include "platform/windows/controls/edit.h"

using Step = std::function<void()>;

// The control is looked up when the step runs, so it belongs to the window that is active then.
inline Step clicks(int id) {
    return [id] {
        const HWND control = GetDlgItem(GetActiveWindow(), id);
        EXPECT_TRUE(IsWindowVisible(control) && IsWindowEnabled(control)) << id;
        memoryHost().click(control, {8, 8});
    };
}
inline Step types(int id, const std::string& text) { // id 0: the control with the focus
    return [=] {
        if (id) SetFocus(GetDlgItem(GetActiveWindow(), id));
        // Selects the whole text, so that what is typed replaces it.
        SendMessage(GetFocus(), EM_SETSEL, 0, -1);
        memoryHost().type(text);
    };
}
inline Step shows(int id, const std::string& text) {
    return [=] { EXPECT_EQ(GetDlgItemText(GetActiveWindow(), id), text) << id; };
}
inline Step presses(int key) {
    return [key] { memoryHost().press(key); };
}
// Hands the steps over in their order for later, so call this before opening the dialog that they
// work in.
inline void plan(const std::vector<Step>& steps) {
    for (const Step& step : steps)
        memoryHost().later(step);
}
