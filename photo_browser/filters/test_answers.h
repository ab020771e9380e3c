// For tests: applies all dialogs that open, and answers questions with "yes".
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "KPX5Res_filters_ids.h"
#include "platform/base/thread.h"
#include "platform/desktop/memory_host.h"
#include "platform/windows/dialogs/dialog.h"

class DialogAnswers {
public:
    std::function<void(HWND control)> prepare; // called for each control of a dialog before it is applied
    bool cancelsFilters = false;

    // Runs the action and returns the texts of all questions.
    template <typename Action>
    std::string During(Action action) {
        owner = GetActiveWindow();
        asked.clear();
        answers = pauses = 0;
        isRunning = std::make_shared<bool>(true);
        continueLater();
        action();
        memoryHost().pump();
        isRunning.reset(); // stops the pending step
        return asked;
    }

private:
    void continueLater() {
        memoryHost().later([this, running = std::weak_ptr(isRunning)] {
            if (!running.expired()) next();
        });
    }
    // Dialogs may open with a delay, and their buttons may be disabled until work in the background is done.
    void next() {
        constexpr int mostAnswers = 20, mostPauses = 3;
        const HWND dialog = GetActiveWindow();
        if (dialog == owner && ++pauses > mostPauses) return;
        continueLater();
        if (dialog == owner) return;
        for (const int button : {int(KPX5Res_ids::ApplyFilter), int(IDYES), int(IDOK)}) {
            const HWND found = GetDlgItem(dialog, button);
            if (!found) continue;
            if (!IsWindowEnabled(found)) return Sleep(1);
            if (cancelsFilters && button == KPX5Res_ids::ApplyFilter) return memoryHost().press(VK_ESCAPE);
            if (++answers > mostAnswers) {
                asked += "It doesn't end. ";
                return memoryHost().press(VK_ESCAPE);
            }
            const bool isQuestion = button == IDYES || (button == IDOK && !GetDlgItem(dialog, IDCANCEL));
            EnumChildWindows(dialog, [&](HWND control) {
                if (isQuestion)
                    asked += GetWindowText(control) + " ";
                else if (prepare)
                    prepare(control);
                return true;
            });
            return memoryHost().click(found, {8, 8});
        }
    }

    std::shared_ptr<bool> isRunning;
    std::string asked;
    HWND owner = nullptr;
    int answers = 0, pauses = 0;
};
