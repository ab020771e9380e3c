// Stands in for commands that need the support for other programs' filters, while
// CAppContext::IsFilterSupportMissing().
#pragma once

#include "interface/hyper_link.h"
#include "platform/classes/dialog.h"

class CMissingComponentDialog : public CDialog {
public:
    explicit CMissingComponentDialog(HWND parent);

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnOK() override;

    CHyperLink link;
};
