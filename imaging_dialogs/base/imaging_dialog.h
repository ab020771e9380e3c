// Base class of all dialogs in this library.
#pragma once

#include "platform/classes/dialog.h"

HMODULE ownTexts(); // the library's texts and templates; loaded at the first call, freed with the library
std::string ownText(UINT id);

extern BOOL (*messageFilter)(MSG* message); // set by KxlDlgsSetCallBack(); may be null

class CImagingDialog : public CDialog {
public:
    explicit CImagingDialog(UINT templateId, HWND owner = nullptr)
        : CDialog(templateId, owner, ownTexts()) {}
    bool PreTranslateMessage(MSG& message) override; // calls messageFilter if the dialog doesn't handle the message
};
