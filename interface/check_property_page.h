// A page of a sheet with check boxes in its tabs (resize_property_sheet.h), which can be switched off there. The page
// itself knows whether it is on; the sheet asks it.
#pragma once

#include "platform/classes/property_sheet.h"

class CCheckPropertyPage : public CPropertyPage {
public:
    using CPropertyPage::CPropertyPage;

    bool IsOn() const { return enabled; }
    // Also called when the box was clicked, and with the present state when the page's window has been made: pages
    // enable their controls here. Without updateTab the box in the tab is left as it is.
    virtual int SetEnabled(bool on, bool updateTab);
    virtual void SetText(const std::string& newText) { text = newText; }

protected:
    const MessageMap& GetMessageMap() const override;

    std::string text; // where its values stand in the settings

private:
    void OnTabSwitched(bool on);

    bool enabled = true;
};
