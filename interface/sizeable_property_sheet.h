// A property sheet inside a dialog whose open page fills it. What becomes of its tabs is the dialog's business.
#pragma once

#include "platform/classes/property_sheet.h"

class CSizeablePropertyPage : public CPropertyPage {
public:
    using CPropertyPage::CPropertyPage;
    Answer OnNotify(NMHDR& notice) override;
};

class CSizeablePropertySheet : public CPropertySheet {
public:
    using CPropertySheet::CPropertySheet;
    const MessageMap& GetMessageMap() const override;

private:
    void OnSize(int kind, SIZE client);
};
