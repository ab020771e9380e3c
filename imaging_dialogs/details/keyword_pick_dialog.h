// Lets the user choose the keywords of a picture from the program's set.
#pragma once

#include "imaging_dialogs/details/keyword_dialog.h"

class CKeywordPickDlg : public CKeywordDialog {
public:
    CKeywordPickDlg(HWND owner, int keywords, std::vector<std::string> chosen);
    const std::vector<std::string>& GetChosen() const { return chosen; } // changed by OK

private:
    bool OnInitDialog() override;
    void OnOK() override;

    std::vector<std::string> chosen;
};
