// The progress of a long operation on the main thread: a bar, a line of text, and Cancel.
//
//     CProgressWnd progress(looks);
//     progress.Create(owner, "Convert", int(files.size()));
//     for (size_t i = 0; i < files.size() && progress.Continue(); ++i) {
//         progress.SetStatusText(...);
//         convert(files[i]);
//         progress.SetPosition(int(i) + 1);
//     }
//
// It disables its owner, so that no other command can interfere with the operation.
#pragma once

#include <functional>

#include "interface/modal_state.h"
#include "platform/classes/basic_controls.h"

class CProgressWnd : public CWnd {
public:
    struct Looks {
        std::string_view windowClass;
        int cancelId = 0, barId = 0;
        std::string cancelText;
    };
    explicit CProgressWnd(const Looks& looks);
    ~CProgressWnd() override;

    // Steps 0: the number is unknown, so there is no bar.
    bool Create(HWND owner, const std::string& caption, int steps);
    void SetStatusText(const std::string& text) { SetWindowText(status, text); }
    void SetPosition(int step) { bar.SetPos(step); }

    // Handles pending messages, so that the window is painted and reacts to the user. False: cancelled.
    bool Continue();
    void WaitFor(const std::function<bool()>& done); // waits for work on other threads and handles messages meanwhile
    bool IsCancelled() const { return isCancelled; }
    void Cancel() { isCancelled = true; }

    // Whether keys that follow a lost press are ignored, too; see LostPresses.
    bool ignoresLaterKeys = true;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    int OnCreate();
    void OnDestroy();
    void OnPaint();
    void TakeLateClicks();
    Answer OnCommand(UINT id, int code, HWND control) override;

    const Looks looks;
    CButton cancel;
    CStatic status;
    CProgressCtrl bar;
    std::unique_ptr<WorkScope> modal;
    HWND disabledOwner = nullptr;
    bool isCancelled = false;
    bool hasEarlierInput = true; // there may be keys that were pressed before the window appeared
};
