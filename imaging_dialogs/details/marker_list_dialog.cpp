/*
 * Shows the parts of a picture's backup in a list with check boxes and hands the user's choice
 * back to a C caller. The exported function wraps the caller's array in a span, from which
 * OnInitDialog fills the list. Until OK, the check marks are the only record of the choice; OnOK
 * then copies them to the array. Row i of the list stands for segments[i] throughout, so the rows
 * mustn't be sorted or removed.
 */
#include "imaging_dialogs/details/marker_list_dialog.h"

#include <fmt/format.h>

#include "KXL5Res_backup_parts_ids.h"
#include "imaging_dialogs/base/dialog_table.h"
#include "platform/base/exported.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/choice_controls.h"
#include "platform/graphics/scale.h"

namespace ids = KXL5Res_ids;

namespace {
using Segment = JpegSegmentDescriptor;

constexpr struct {
    UINT title;
    int width, format = LVCFMT_LEFT;
} columns[] = {{ids::PartCode, 60}, {ids::PartSize, 65, LVCFMT_RIGHT}, {ids::PartContent, 230}, {ids::PartSource, 140}};

// The number of the source is the index in `texts`: 1 gives PartIsNew, while -1 or 3 gives
// PartIsUnknown instead of reading outside the array.
UINT sourceText(int source) {
    constexpr UINT texts[] = {ids::PartIsInBoth, ids::PartIsNew, ids::PartIsSaved};
    return source >= 0 && size_t(source) < std::size(texts) ? texts[source] : ids::PartIsUnknown;
}

// The position in this table is also the index in the combo box, which OnInitDialog fills in the
// same order and OnPreset uses for the lookup. A part that is in both places is marked by either
// of the last two presets.
constexpr struct {
    UINT text;
    bool (*marks)(const Segment& segment);
} presets[] = {
    {ids::MarkAll, [](const Segment&) { return true; }},
    {ids::MarkNone, [](const Segment&) { return false; }},
    {ids::MarkOfPicture, [](const Segment& segment) { return segment.source != Segment::backup; }},
    {ids::MarkOfBackup, [](const Segment& segment) { return segment.source != Segment::edited; }},
};

const DialogEntry entry{&KxlDlgsInterface::JpegMarkerRestoreDialog, KxlDlgsJpegMarkerRestoreDialog};
} // namespace

// Only the span is stored, so the caller's array has to exist as long as the dialog.
CJpegMarkerListDlg::CJpegMarkerListDlg(HWND owner, std::span<Segment> segments, std::string path)
    : CImagingDialog(ids::BackupParts, owner)
    , segments(segments)
    , path(std::move(path)) {}

const MessageMap& CJpegMarkerListDlg::GetMessageMap() const {
    static const MessageMap map{CImagingDialog::GetMessageMap(),
                                notice(CBN_SELCHANGE, ids::PartsPreset, &CJpegMarkerListDlg::OnPreset)};
    return map;
}

bool CJpegMarkerListDlg::OnInitDialog() {
    if (!path.empty()) SetWindowText(*this, GetWindowText(*this) + " - " + displayText(path::fileName(path)));
    // The caller sets newThumbnail before DoModal, otherwise the box starts unchecked.
    CheckDlgButton(*this, ids::RenewThumbnail, newThumbnail != 0);
    for (const auto& preset : presets)
        SendDlgItemMessage(*this, ids::PartsPreset, CB_ADDSTRING, 0, LPARAM(ownText(preset.text).c_str()));

    list.Attach(GetDlgItem(*this, ids::PartsList));
    list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_CHECKBOXES);
    for (int i = 0; i < int(std::size(columns)); ++i)
        list.InsertColumn(i, ownText(columns[i].title), px(columns[i].width), columns[i].format);
    for (int row = 0; row < int(segments.size()); ++row) {
        const Segment& segment = segments[size_t(row)];
        // The marker is shown in hexadecimal, for example 225 as E1.
        list.InsertItem(row, fmt::format("{:X}", segment.marker));
        list.SetItemText(row, 1, std::to_string(segment.size));
        // Cuts the identifier at its first null character. Without one, find returns npos and
        // substr keeps the whole text.
        list.SetItemText(row, 2, displayText(segment.identifier.substr(0, segment.identifier.find('\0'))));
        list.SetItemText(row, 3, ownText(sourceText(segment.source)));
        list.SetCheck(row, segment.keep != 0);
    }
    return true;
}

void CJpegMarkerListDlg::OnPreset() {
    const LRESULT chosen = SendDlgItemMessage(*this, ids::PartsPreset, CB_GETCURSEL);
    // Without a selection CB_GETCURSEL gives a negative number. The loop then ends before
    // `presets` is accessed.
    for (int row = 0; chosen >= 0 && row < int(segments.size()); ++row)
        list.SetCheck(row, presets[chosen].marks(segments[size_t(row)]));
}

void CJpegMarkerListDlg::OnOK() {
    newThumbnail = IsDlgButtonChecked(*this, ids::RenewThumbnail);
    for (int row = 0; row < int(segments.size()); ++row)
        segments[size_t(row)].keep = list.GetCheck(row);
    CImagingDialog::OnOK();
}

int KxlDlgsJpegMarkerRestoreDialog(const char* path, Segment* segments, int count, int* newThumbnail) {
    return exported([&] {
        // A null array becomes an empty span whatever `count` says, and a null path leaves the
        // title of the window as it is.
        CJpegMarkerListDlg dialog(nullptr, {segments, size_t(segments ? count : 0)}, path ? path : "");
        if (newThumbnail) dialog.newThumbnail = *newThumbnail;
        const int answer = dialog.DoModal();
        if (answer == IDOK && newThumbnail) *newThumbnail = dialog.newThumbnail;
        return answer == IDOK ? 1 : answer == IDCANCEL ? 3 : 0;
    });
}
