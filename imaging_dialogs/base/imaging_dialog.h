// A dialog of this library.
#pragma once

#include "platform/classes/dialog.h"

HMODULE ownTexts(); // loaded at the first use, freed with the library
std::string ownText(UINT id);

extern BOOL (*messageFilter)(MSG* message); // the host's; null: it has none

class CImagingDialog : public CDialog {
public:
    explicit CImagingDialog(UINT templateId, HWND owner = nullptr)
        : CDialog(templateId, owner, ownTexts()) {}
    bool PreTranslateMessage(MSG& message) override; // what the dialog doesn't use, the host may
};
