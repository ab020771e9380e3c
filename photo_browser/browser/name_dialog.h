// Asks for one name where there is no room to type it in place.
#pragma once

#include "platform/classes/dialog.h"

class CNameDialog : public CDialog {
public:
    CNameDialog(HWND owner, UINT titleId, std::string name);
    std::string name;
    bool isFile = true; // its ending isn't selected with the name

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    const UINT titleId;
};
