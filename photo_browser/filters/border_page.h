// A border around each picture: its whole width on each side, with a line inside along the picture and one outside.
#pragma once

#include "photo_browser/filters/step_page.h"

class CBorderPage : public CStepPage {
public:
    CBorderPage();
    void ResetDefaults() override; // the colours stay
    void SaveSettings() override;

private:
    Change MakeChange() override;
    bool IsUsable(int control) const override;
    void OnValueChanged(int control) override;

    int typed = 0; // the field that somebody works in
    FilterValues beforeTyping;
};
