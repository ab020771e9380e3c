// The conversion step that puts another picture, for example a signature, on top of each picture.
#pragma once

#include "imaging/core/owned_image.h"
#include "photo_browser/filters/step_page.h"

class COverlayPage : public CStepPage {
public:
    COverlayPage();
    void LoadSettings() override;
    void SaveSettings() override;
    void ResetDefaults() override;
    bool Validate() override;

private:
    Change MakeChange() override;
    void OnValueChanged(int control) override;
    void choosePicture();
    void takePicture(const std::string& newPath);

    std::string path;
    std::shared_ptr<const OwnedImage> picture; // null if the file can't be read; shared with previews in the background
};
