// Lists all Exif tags of a picture.
#pragma once

#include "imaging/core/exif_data.h"
#include "imaging_dialogs/base/picture_page.h"
#include "platform/classes/list_ctrl.h"

// Keeps the fields of the shown picture beside the rows of the list: Show replaces both, Clear
// empties both, and AddToReport needs only the fields.
class CAllDataPage : public CPicturePage {
public:
    CAllDataPage();
    void Show(EditedPicture& picture) override;
    void Clear() override;
    void AddToReport(TextReport& report) const override;

private:
    bool OnInitDialog() override;
    void add(const dsDoubleList<ImageInfoField>& fields);

    CListCtrl list;
    dsDoubleList<ImageInfoField> place, others;
};
