// A small window over a long task of the main thread: a bar that grows, a line that counts, and Cancel.
//
//     CProgressWnd progress(looks);
//     progress.Create(owner, "Convert", int(files.size()));
//     for (size_t i = 0; i < files.size() && progress.Continue(); ++i) {
//         progress.SetStatusText(...);
//         convert(files[i]);
//         progress.SetPosition(int(i) + 1);
//     }
//
// While it is there its owner can't be used, so nothing starts that would meet the task halfway.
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

    bool Create(HWND owner, const std::string& caption, int steps); // 0: nobody knows how many, so there is no bar
    void SetStatusText(const std::string& text) { SetWindowText(status, text); }
    void SetPosition(int step) { bar.SetPos(step); }

    // Lets through what waits, so that the window is drawn and hears the user. False: stop.
    bool Continue();
    void WaitFor(const std::function<bool()>& done); // for work on other threads; the user is heard meanwhile
    bool IsCancelled() const { return isCancelled; }
    void Cancel() { isCancelled = true; }

protected:
    const MessageMap& GetMessageMap() const override;

private:
    int OnCreate();
    void OnDestroy();
    void OnPaint();
    Answer OnCommand(UINT id, int code, HWND control) override;

    const Looks looks;
    CButton cancel;
    CStatic status;
    CProgressCtrl bar;
    std::unique_ptr<ModalScope> modal;
    HWND disabledOwner = nullptr;
    bool isCancelled = false;
};
