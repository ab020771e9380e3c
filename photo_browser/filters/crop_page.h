// Cuts a part out of each picture, at one of nine positions.
#pragma once

#include "photo_browser/filters/picture_filter_page.h"

class CCropPage : public CPictureFilterPage {
public:
    CCropPage();
    void LoadSettings() override;
    void ResetDefaults() override;

private:
    Change MakeChange() override;
    void OnValueChanged(int control) override;
    void takeWholePicture();

    double ratio = 1; // width / height of the picture in the preview
};
