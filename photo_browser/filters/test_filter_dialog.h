// For tests: operates the filter dialog on picture files like a user.
#pragma once

#include <cstdio>
#include <cstdlib>
#include <deque>

#include "KPX5Res_filters_ids.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/filters/filter_dialog.h"
#include "photo_browser/widgets/test_widgets.h"

// Returns false if it isn't possible yet; then it is tried again, since work on other threads may have to finish first.
using DialogStep = std::function<bool()>;

// The button is looked up in the window that is active when the step runs, not when the script is
// written. So a step can wait for a question that opens later, or for a button that is still
// disabled.
inline DialogStep clicks(int control) {
    return [control] {
        const HWND button = GetDlgItem(GetActiveWindow(), control);
        if (!button || !IsWindowEnabled(button)) return false;
        memoryHost().click(button, {8, 8});
        return true;
    };
}
inline DialogStep does(std::function<void()> action) {
    return [action = std::move(action)] {
        action();
        return true;
    };
}

// Runs scripts of steps while the modal dialog is open. Queued calls of next() do the work, and at
// most one of them follows from each call.
struct FilterDialogTest : testing::Test {
    static constexpr COLORREF color = RGB(200, 120, 40);

    WidgetGround ground{1200, 780};
    const TestFolder folder;
    std::vector<std::string> files;
    RunningCore core;
    std::deque<DialogStep> steps;
    uint64_t lastStep = 0; // when it was done

    void add(const std::string& name, int format = pngFormat) {
        files.push_back(folder.path + "/" + name);
        savePicture(files.back(), color, 60, 40, format);
    }
    static COLORREF colorOfFile(const std::string& path) {
        const OwnedImage image(KBLLoadImage(nullptr, path.c_str(), nullptr));
        return colorOf(image.get());
    }
    // The first step is queued before DoModal(), as that call returns only after the dialog has
    // closed.
    int run(int page, std::deque<DialogStep> script) {
        steps = std::move(script);
        lastStep = GetTickCount64();
        memoryHost().later([this] { next(); });
        const int answer = CFilterDlg(ground, page, nullptr, files).DoModal();
        EXPECT_TRUE(steps.empty()) << "has ended before its time";
        // Makes a call of next() that is still queued return at once when pump() runs it.
        steps.clear();
        memoryHost().pump();
        return answer;
    }
    void next() {
        if (steps.empty()) return;
        const DialogStep step = std::move(steps.front());
        steps.pop_front();
        if (step()) {
            lastStep = GetTickCount64();
        } else {
            // Back to the front, so the order of the script is kept and later steps wait for this
            // one.
            steps.push_front(step);
            Sleep(1);
            // In milliseconds since the last step that succeeded, so a long script has no limit as
            // a whole.
            constexpr uint64_t patience = 20'000;
            if (GetTickCount64() > lastStep + patience) {
                std::fputs("The next step never became possible. Perhaps another question has come.\n", stderr);
                std::abort(); // since the dialog would stay open for ever
            }
        }
        if (!steps.empty()) memoryHost().later([this] { next(); });
    }
};
