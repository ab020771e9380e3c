// Cuts a part out of each picture, at one of nine positions.
#pragma once

#include "photo_browser/filters/picture_filter_page.h"

class CCropPage : public CPictureFilterPage {
public:
    CCropPage();
    void LoadSettings() override;
    void ResetDefaults() override;
    void SetFileName(const std::string& path) override;
    double GetShareLeft() const override;

private:
    Change MakeChange() override;
    void OnValueChanged(int control) override;
    void takeWholePicture();

    SIZE whole{1, 1};          // of the picture whose size was proposed last
    bool isSizeChosen = false; // whether the user has changed the size; until then, nothing is cut
};
