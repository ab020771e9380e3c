// Rotates pictures by any angle; positive angles are anticlockwise.
#pragma once

#include "interface/number_edit.h"
#include "photo_browser/filters/picture_filter_page.h"

class CRotatePage : public CPictureFilterPage {
public:
    CRotatePage();
    bool OnInitDialog() override;
    void LoadSettings() override;
    void SaveSettings() override;
    void ResetDefaults() override;

private:
    Change MakeChange() override;
    void OnValueChanged(int control) override;
    void setAngle(double newAngle, bool writeField);
    void showButtons();

    CNumberEdit field;
    double angle = 0;
    bool writing = false; // the program changes the field: ignore its notifications
};
