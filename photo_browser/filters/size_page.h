// Another size for each picture: into a box, cut to one, or by a percentage.
#pragma once

#include "photo_browser/filters/step_page.h"

class CSizePage : public CStepPage {
public:
    CSizePage();
    bool StripMetadata() const override;
    void SetEmbeddedMode(bool embedded) override; // then somebody else decides on the camera data
    void SetFileName(const std::string& path) override;
    void ResetDefaults() override;

private:
    Change MakeChange() override;
    bool IsUsable(int control) const override;
    void ShowState() override;
    void showNewSize() const;

    bool dataLocked = false;
};
