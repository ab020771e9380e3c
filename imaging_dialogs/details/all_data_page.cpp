/*
 * Fills a two-column list with labels and values from a picture's Exif data. Show reads two groups
 * of fields, adds them to the list and keeps them as members; AddToReport later writes from these
 * members, not from the list. OnInitDialog must have attached the list before fields are added.
 */
#include "imaging_dialogs/details/all_data_page.h"

#include "KXL5Res_properties_ids.h"
#include "imaging/metadata/picture_exif.h"
#include "imaging_dialogs/base/text_report.h"
#include "platform/graphics/scale.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr int nameWidth = 180, besideColumns = 20;

const PicturePageEntry entry{PicturePages::AllData, [] { return std::make_unique<CAllDataPage>(); }};
} // namespace

CAllDataPage::CAllDataPage()
    : CPicturePage(ids::AllDataPage) {}

bool CAllDataPage::OnInitDialog() {
    list.Attach(GetDlgItem(*this, ids::DataList));
    RECT area;
    GetClientRect(list, &area);
    list.InsertColumn(0, ownText(ids::DataName), px(nameWidth));
    // Takes the rest of the width: for an area of 500 in unscaled units, 500 - 180 - 20 = 300, so
    // 20 stay free at the right.
    list.InsertColumn(1, ownText(ids::DataValue), area.right - px(nameWidth + besideColumns));
    return true;
}

void CAllDataPage::Show(EditedPicture& picture) {
    // Goes first, so that a picture without Exif data leaves no rows of the previous one.
    Clear();
    const CImageExifData* exif = picture.exif.Get();
    if (!exif) return;
    place = exif->GetGpsTextList();
    others = exif->GetTagTextList();
    add(place);
    add(others);
}

void CAllDataPage::add(const dsDoubleList<ImageInfoField>& fields) {
    for (const ImageInfoField& field : fields) {
        const int row = list.InsertItem(list.GetItemCount(), field.label);
        list.SetItemText(row, 1, field.value);
    }
}

void CAllDataPage::Clear() {
    place.clear();
    others.clear();
    list.DeleteAllItems();
}

void CAllDataPage::AddToReport(TextReport& report) const {
    const std::pair<UINT, const dsDoubleList<ImageInfoField>&> parts[] = {{ids::ReportPlace, place},
                                                                          {ids::ReportAllData, others}};
    for (const auto& [title, fields] : parts) {
        // A group without fields gets neither a title nor a blank line.
        if (fields.empty()) continue;
        report.AddTitle(ownText(title));
        for (const ImageInfoField& field : fields)
            report.AddLine(field.label, field.value);
        report.AddFreeLine();
    }
}
