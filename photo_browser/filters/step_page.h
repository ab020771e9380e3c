// A step of a conversion: a filter page that can be switched off in its tab. Its new images carry pixels only; who
// saves them adds what the file said of itself.
#pragma once

#include "photo_browser/filters/picture_filter_page.h"

class CStepPage : public CPictureFilterPage {
public:
    using CPictureFilterPage::CPictureFilterPage;

    bool IsEnabled() const override { return IsOn(); }
    int SetEnabled(bool on, bool updateTab) override;
    void SaveSettings() override;
    void ResetDefaults() override;
    void RestoreEnabled() override;
    bool OnInitDialog() override;

protected:
    virtual bool IsUsable(int) const { return true; } // a control, with the present values, while the step is on
    virtual void ShowState();                         // enables what can be used now
    void OnValueChanged(int control) override;

private:
    std::vector<HWND> ownControls; // of the template, without what they have made for themselves
};
