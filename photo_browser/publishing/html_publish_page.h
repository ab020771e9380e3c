// A step of the wizard for web galleries.
#pragma once

#include "interface/sizeable_property_sheet.h"

class CHtmlPublishDlg;

class CHtmlPublishPage : public CSizeablePropertyPage {
public:
    struct Step {
        UINT page, title, description; // of the resource library
    };
    CHtmlPublishPage(const Step& step, CHtmlPublishDlg& wizard)
        : CSizeablePropertyPage(step.page)
        , wizard(wizard)
        , step(step) {}

    virtual bool OnWizardNext() { return true; } // false: the page stays
    virtual bool CanGoOn() const { return true; }
    virtual HWND GetFirstField() const {
        return nullptr;
    } // gets the focus when the page comes; null: the first there is
    bool OnSetActive() override;
    const Step& GetStep() const { return step; }

protected:
    CHtmlPublishDlg& wizard;

private:
    const Step step;
};
