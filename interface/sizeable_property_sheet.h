// A property sheet embedded in a dialog, whose current page fills it. The dialog decides how its tabs are displayed.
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
