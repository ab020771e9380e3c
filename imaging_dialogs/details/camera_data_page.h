// What the camera has written about a picture, to be read only.
#pragma once

#include "imaging_dialogs/base/picture_page.h"

class CCameraDataPage : public CPicturePage {
public:
    CCameraDataPage();
    void Show(EditedPicture& picture) override;
    void Clear() override;
    void AddToReport(TextReport& report) const override;
};
