// The conversion step that adds a border around each picture: the whole width on each side, and within it an inner line
// along the picture and an outer one.
#pragma once

#include "photo_browser/filters/step_page.h"

class CBorderPage : public CStepPage {
public:
    CBorderPage();
    void ResetDefaults() override; // keeps the colours
    void SaveSettings() override;

private:
    Change MakeChange() override;
    bool IsUsable(int control) const override;
    void OnValueChanged(int control) override;

    int typed = 0; // the field that the user is typing in
    FilterValues beforeTyping;
};
