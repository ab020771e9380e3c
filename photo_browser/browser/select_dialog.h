// Asks for a name pattern, and how matching items change the selection.
#pragma once

#include "photo_browser/browser/item_selection.h"
#include "photo_browser/widgets/history_combo.h"
#include "platform/classes/dialog.h"

class CSelectDialog : public CDialog {
public:
    CSelectDialog(HWND owner, PatternUse proposed);
    PatternUse use;
    std::string pattern;

private:
    bool OnInitDialog() override;
    void OnOK() override;

    CHistoryCombo patterns;
};
