// The conversion step that resizes each picture: into a box, cropped to one, or by a percentage.
#pragma once

#include "photo_browser/filters/step_page.h"

class CSizePage : public CStepPage {
public:
    CSizePage();
    void LoadSettings() override;
    bool StripMetadata() const override;
    bool MakesSmaller() const override;
    // Disables the choice about metadata, which the surrounding dialog makes.
    void SetEmbeddedMode(bool embedded) override;
    void SetFileName(const std::string& path) override;
    void ResetDefaults() override;

private:
    Change MakeChange() override;
    bool IsUsable(int control) const override;
    void ShowState() override;
    void showNewSize() const;

    bool dataLocked = false;
};
