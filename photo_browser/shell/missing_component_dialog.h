// Stands in for what can't be done without the support for other programs' filters: commands that send pictures
// elsewhere, while CAppContext::IsFilterSupportMissing(), and files that need a filter.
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

    const std::string address; // of a page that helps; "": there is none
    CHyperLink link;
};

// False: it is missing, and the user has been told.
bool HasFilterSupport(HWND owner, const CAppContext& context);
