// Shows the data that the camera has stored in a picture.
#pragma once

#include "imaging_dialogs/base/picture_page.h"

class CCameraDataPage : public CPicturePage {
public:
    CCameraDataPage();
    void Show(EditedPicture& picture) override;
    void Clear() override;
    void AddToReport(TextReport& report) const override;
};
