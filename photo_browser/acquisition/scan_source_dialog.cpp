/*
 * Both helpers work on a plain combo box and share one stored setting: the name TakeSource returns
 * is the one FillSources looks for next time. The dialog fills its list when it opens and reads it
 * when OK is pressed.
 */
#include "photo_browser/acquisition/scan_source_dialog.h"

#include <algorithm>

#include "KPX5Res_scanning_ids.h"
#include "photo_browser/base/settings.h"

namespace {
constexpr const char *section = "Preferences", *lastSource = "LastSource";
}

void FillSources(CComboBox& list, const std::vector<std::string>& sources) {
    const std::string last = SettingsReadString(section, lastSource);
    for (const std::string& each : sources)
        list.AddString(each);
    const auto known = std::ranges::find(sources, last);
    // The index in sources serves as the index in the list, so the list must keep the order of
    // insertion. With {"A", "B"} and "B" stored, entry 1 is selected.
    list.SetCurSel(known == sources.end() ? 0 : int(known - sources.begin()));
}

std::string TakeSource(const CComboBox& list) {
    // Without a selection, the stored name stays as it was.
    if (list.GetCurSel() < 0) return {};
    std::string source = list.GetText(list.GetCurSel());
    SettingsWriteString(section, lastSource, source);
    return source;
}

CTwainSourceDialog::CTwainSourceDialog(HWND owner, std::vector<std::string> sources)
    : CDialog(KPX5Res_ids::ScanSourceDialog, owner)
    , sources(std::move(sources)) {}

bool CTwainSourceDialog::OnInitDialog() {
    list.Attach(GetDlgItem(*this, KPX5Res_ids::ScannerChoice));
    FillSources(list, sources);
    return CDialog::OnInitDialog();
}

void CTwainSourceDialog::OnOK() {
    source = TakeSource(list);
    CDialog::OnOK();
}
