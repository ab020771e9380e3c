// A page for property sheets with check boxes in their tabs (resize_property_sheet.h), which enable and disable a page.
// The page stores its state, and the sheet asks it.
#pragma once

#include "platform/classes/property_sheet.h"

class CCheckPropertyPage : public CPropertyPage {
public:
    using CPropertyPage::CPropertyPage;

    bool IsOn() const { return enabled; }
    // Also called when the check box was clicked and, with the current state, when the page's window was created:
    // derived pages enable their controls here. Without updateTab, the check box in the tab isn't changed.
    virtual int SetEnabled(bool on, bool updateTab);
    virtual void SetText(const std::string& newText) { text = newText; }

protected:
    const MessageMap& GetMessageMap() const override;

    std::string text; // the key of its values in the settings

private:
    void OnTabSwitched(bool on);

    bool enabled = true;
};
