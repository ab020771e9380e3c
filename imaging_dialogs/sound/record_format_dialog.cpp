/*
 * Shows the public fields format and isPacked in the controls and writes them back only in OnOK(),
 * so a cancelled dialog leaves them alone. Callers set them before the dialog opens and read them
 * afterwards. The sample rates come from the resource texts, for the list as well as for the
 * stored number.
 */
#include "imaging_dialogs/sound/record_format_dialog.h"

#include <algorithm>
#include <cstdlib>

#include "KXL5Res_sound_ids.h"
#include "platform/classes/choice_controls.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr UINT rates[] = {ids::RateMusic, ids::RateSpeech, ids::RateNarrow, ids::RateTelephone};
// std::atoi() stops at the first character that isn't a digit, so these texts mustn't group
// digits: "44,100" would give 44.
int rateOf(UINT text) { return std::atoi(ownText(text).c_str()); } // the texts begin with the sample rate
} // namespace

CRecordFormatDlg::CRecordFormatDlg(HWND owner, std::string title)
    : CImagingDialog(ids::RecordFormat, owner)
    , title(std::move(title)) {}

void CRecordFormatDlg::PrepareTemplate(DialogTemplate& description) {
    if (!title.empty()) description.title = title;
}

bool CRecordFormatDlg::OnInitDialog() {
    CComboBox list;
    list.Attach(GetDlgItem(*this, ids::SampleRate));
    for (const UINT rate : rates)
        list.AddString(ownText(rate));
    const auto* const found =
        std::ranges::find_if(rates, [&](UINT rate) { return rateOf(rate) == format.samplesPerSecond; });
    // The index in rates serves as the position in the list, so the list must keep the order of
    // insertion. An unlisted rate selects the first entry, which OK then stores.
    list.SetCurSel(found == std::end(rates) ? 0 : int(found - rates));
    CheckDlgButton(*this, format.bitsPerSample == 8 ? ids::CoarseSteps : ids::FineSteps, true);
    CheckDlgButton(*this, format.channels == 1 ? ids::OneChannel : ids::TwoChannels, true);
    CheckDlgButton(*this, ids::PackNote, isPacked);
    return true;
}

void CRecordFormatDlg::OnOK() {
    format.samplesPerSecond = std::atoi(GetDlgItemText(*this, ids::SampleRate).c_str());
    format.bitsPerSample = IsDlgButtonChecked(*this, ids::FineSteps) ? 16 : 8;
    format.channels = IsDlgButtonChecked(*this, ids::OneChannel) ? 1 : 2;
    isPacked = IsDlgButtonChecked(*this, ids::PackNote);
    CImagingDialog::OnOK();
}
