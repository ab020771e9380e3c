/*
 * Shows a copy of the metafile options on two pages and writes the controls back into that copy on
 * OK, where the caller fetches it. The plates can be chosen only while separation is checked;
 * OnSeparate keeps this true, at the start and after each click.
 */
#include "file_dialogs/export_wmf_dialog.h"

#include "FileDlg5Res_export_ids.h"
#include "file_dialogs/choices.h"
#include "file_dialogs/state.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/resources.h"

namespace ids = FileDlg5Res_ids;

namespace {
constexpr Choice plates[] = {{ids::PlateMagenta, 3}, {ids::PlateYellow, 4}, {ids::PlateBlack, 5}, {ids::PlateCyan, 2}};
}

CExportWmfDialog::CExportWmfDialog(HWND owner, const tagWMFEXPORTOPTIONS& record)
    : PagedDialog(ids::MetafileExport, owner, ownTexts())
    , record(record) {}

const MessageMap& CExportWmfDialog::GetMessageMap() const {
    // Built at the first call and then shared by all dialogs of this class, so it may hold nothing
    // that belongs to one of them.
    static const MessageMap map{
        PagedDialog::GetMessageMap(),
        command(ids::SeparateColors, &CExportWmfDialog::OnSeparate),
    };
    return map;
}

bool CExportWmfDialog::OnInitDialog() {
    SetDlgItemText(*this, ids::MetafilePath, displayText(record.path));
    CheckDlgButton(*this, ids::PlaceableHeader, record.isPlaceableHeader != 0);
    // Only .wmf files can have this header.
    EnableWindow(GetDlgItem(*this, ids::PlaceableHeader), path::hasExtension(record.path, ".wmf"));
    CheckDlgButton(*this, ids::SeparateColors, record.isSeparateColor != 0);
    showChoice(*this, plates, record.colorSeparate);
    // Called directly because setting the check box in code sends no click. Otherwise the plates
    // would ignore the initial state.
    OnSeparate();
    const UINT pages[] = {ids::MetafileFilePage, ids::MetafileColorsPage};
    return addPages(ids::MetafileTabs, pages, record.posTab == 1);
}

void CExportWmfDialog::OnSeparate() {
    for (const Choice& plate : plates)
        EnableWindow(GetDlgItem(*this, plate.id), IsDlgButtonChecked(*this, ids::SeparateColors));
}

// The controls are read before the base class ends the dialog.
void CExportWmfDialog::OnOK() {
    record.posTab = page;
    record.isPlaceableHeader = IsDlgButtonChecked(*this, ids::PlaceableHeader) != 0;
    record.isSeparateColor = IsDlgButtonChecked(*this, ids::SeparateColors) != 0;
    record.colorSeparate = chosenValue(*this, plates, record.colorSeparate);
    PagedDialog::OnOK();
}
