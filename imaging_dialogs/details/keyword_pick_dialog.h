// Which of the program's keywords a picture has.
#pragma once

#include "imaging_dialogs/details/keyword_dialog.h"

class CKeywordPickDlg : public CKeywordDialog {
public:
    CKeywordPickDlg(HWND owner, int keywords, std::vector<std::string> chosen);
    const std::vector<std::string>& GetChosen() const { return chosen; } // changes with OK

private:
    bool OnInitDialog() override;
    void OnOK() override;

    std::vector<std::string> chosen;
};
