// A filter page that is a step of a conversion and can be switched off in its tab. The images that it returns have no
// metadata; the code that saves them adds those of the file.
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
    virtual bool IsUsable(int) const { return true; } // whether the control makes sense with the present values
    virtual void ShowState();                         // enables and disables the controls
    void OnValueChanged(int control) override;

private:
    std::vector<HWND> ownControls; // the controls of the template, without their child windows
};
