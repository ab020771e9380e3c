// Asks what to do with a running search when the user leaves the folder with its results.
#pragma once

#include "platform/classes/dialog.h"

class CConfirmDialog : public CDialog {
public:
    enum Answer : int { GoOn = 0, Keep = IDOK, Delete = 3 }; // results of DoModal()
    explicit CConfirmDialog(HWND owner);

private:
    const MessageMap& GetMessageMap() const override;
    void OnDelete() { EndDialog(*this, Delete); }
    void OnCancel() override { EndDialog(*this, GoOn); } // Escape continues the search
};
