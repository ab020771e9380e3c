// For tests: all dialogs that come are applied, and questions answered with "yes".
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
    std::function<void(HWND control)> prepare; // each control of a dialog before it is applied

    // Gives what was asked meanwhile.
    template <typename Action>
    std::string During(Action action) {
        owner = GetActiveWindow();
        asked.clear();
        answers = pauses = 0;
        isRunning = std::make_shared<bool>(true);
        continueLater();
        action();
        memoryHost().pump();
        isRunning.reset(); // the last step may never have been reached
        return asked;
    }

private:
    void continueLater() {
        memoryHost().later([this, running = std::weak_ptr(isRunning)] {
            if (!running.expired()) next();
        });
    }
    // A dialog may come after a moment without one, and its button may wait for work in the background.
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
