// Tells the user that the support for other programs' filters isn't installed. Shown for commands that send pictures to
// other programs, if CAppContext::IsFilterSupportMissing(), and for files that need a filter.
#pragma once

#include "interface/hyper_link.h"
#include "platform/classes/dialog.h"

class CAppContext;

class CMissingComponentDialog : public CDialog {
public:
    explicit CMissingComponentDialog(HWND parent);

private:
    void PrepareTemplate(DialogTemplate& description) override;
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnOK() override;

    const std::string address; // a web page with help; "" if there is none
    CHyperLink link;
};

// If the support is missing, tells the user and returns false.
bool HasFilterSupport(HWND owner, const CAppContext& context);
