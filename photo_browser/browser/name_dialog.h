// Asks for a name where it can't be edited in place.
#pragma once

#include "platform/classes/dialog.h"

class CNameDialog : public CDialog {
public:
    CNameDialog(HWND owner, UINT titleId, std::string name);
    std::string name;
    bool isFile = true; // selects the name without its extension

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    const UINT titleId;
};
