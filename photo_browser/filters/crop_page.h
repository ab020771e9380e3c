// A part of each picture, cut out at one of nine places.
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

    double ratio = 1; // width to height of the picture in the preview
};
