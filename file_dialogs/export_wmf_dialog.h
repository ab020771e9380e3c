// The options for saving a drawing as a metafile.
#pragma once

#include "common/file_dialogs.h"
#include "interface/paged_dialog.h"

class CExportWmfDialog : public PagedDialog<> {
public:
    CExportWmfDialog(HWND owner, const tagWMFEXPORTOPTIONS& record);
    tagWMFEXPORTOPTIONS record;

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnSeparate();
};
