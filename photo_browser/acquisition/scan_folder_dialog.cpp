/*
 * Collects the source, folder, name prefix and format for scanning to files, and closes with OK
 * only after a test file could be written to the folder. The entries of the format list have the
 * same indices as formats, so the selection leads directly to the format and its options. Changed
 * options are kept at once, while the choice of the format is kept on OK.
 */
#include "photo_browser/acquisition/scan_folder_dialog.h"

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_preferences_ids.h"
#include "KPX5Res_scanning_ids.h"
#include "imaging/core/formats.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/filters/format_dialogs.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/base/file.h"
#include "platform/base/places.h"
#include "platform/base/text.h"
#include "platform/shell/special_folders.h"

namespace ids = KPX5Res_ids;

// firstFolder is declared after folder and copies it, so it holds the pictures folder if none was
// proposed.
CScanFolderDialog::CScanFolderDialog(HWND owner, std::vector<std::string> sources, std::string folder)
    : CDialog(ids::ScanFolderDialog, owner)
    , folder(folder.empty() ? SHGetSpecialFolderPath(CSIDL_MYPICTURES) : std::move(folder))
    , prefix(GetAppText(ids::ScanPrefix))
    , quality(LoadJpegQuality())
    , sources(std::move(sources)) {}

const MessageMap& CScanFolderDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        command(ids::BrowseScanFolder, &CScanFolderDialog::OnBrowse),
        command(ids::ScanFormatOptions, &CScanFolderDialog::OnOptions),
        notice(CBN_SELCHANGE, ids::ScanFormatList, &CScanFolderDialog::OnFormat),
    };
    return map;
}

void CScanFolderDialog::DoDataExchange(CDataExchange& data) {
    DDX_Text(data, ids::ScanFolderField, folder);
    DDX_Text(data, ids::ScanPrefixField, prefix);
    // The prefix becomes part of a file name, where a slash would lead to another folder.
    if (data.saves() && prefix.find('/') != prefix.npos) data.fail(ids::ScanPrefixField, GetAppText(ids::NameHasSlash));
}

bool CScanFolderDialog::OnInitDialog() {
    SetWindowText(GetDlgItem(*this, ids::BrowseScanFolder), GetAppText(ids::BrowseTip));
    browse.SetImages(BrowsePicture, toolPictureMask);
    browse.Attach(GetDlgItem(*this, ids::BrowseScanFolder));
    sourceList.Attach(GetDlgItem(*this, ids::ScanFolderSource));
    FillSources(sourceList, sources);

    formatList.Attach(GetDlgItem(*this, ids::ScanFormatList));
    int jpeg = 0;
    for (const SaveFormat& each : formats) {
        const int index = formatList.AddString(upperText(each.extension.substr(1)));
        if (each.id == jpegFormat) jpeg = index;
    }
    // The limits keep the index inside formats, even if there were more formats when it was
    // stored.
    formatList.SetCurSel(SettingsReadInt("Preferences", "LastFormatScan", jpeg, 0, int(formats.size()) - 1));
    // SetCurSel() sends no CBN_SELCHANGE, so the button for the options is updated here.
    OnFormat();
    return CDialog::OnInitDialog();
}

void CScanFolderDialog::OnFormat() {
    EnableWindow(GetDlgItem(*this, ids::ScanFormatOptions), formats[size_t(formatList.GetCurSel())].HasChoice());
}

void CScanFolderDialog::OnBrowse() {
    // Reads both fields first; otherwise loading them again would undo a prefix that was just
    // typed.
    UpdateData(Exchange::Save);
    if (BrowseForFolder(*this, ids::ChooseScanFolder, folder)) UpdateData(Exchange::Load);
}

void CScanFolderDialog::OnOptions() {
    // A reference, so that the new flags are still there when OnOK() copies the format.
    SaveFormat& chosen = formats[size_t(formatList.GetCurSel())];
    const ModalScope modal(*this);
    CFormatOptionsDialog dialog(*this, chosen.offered, chosen.flags, quality);
    if (dialog.DoModal() != IDOK) return;
    chosen.flags = dialog.flags;
    quality = dialog.quality;
    KeepJpegQuality(quality);
    KeepFlags(chosen);
}

// Makes the typed path absolute, creates the folder if necessary and tries to write to it. A
// problem thus shows before the first page is scanned.
bool CScanFolderDialog::checkFolder() {
    if (!folder.empty()) folder = typedPath(folder, firstFolder);
    SetDlgItemText(*this, ids::ScanFolderField, folder); // the field is read again afterwards
    if (folder.empty() || !CreateFolderPath(folder)) {
        AppMessageBoxId(*this, ids::ScanFolderNotMade);
        return false;
    }
    // The trash counts as read-only and gets no test file.
    const auto file = IsTrash(folder) ? Error{EROFS, folder} : createTempFile(folder, "KPX_test");
    if (file && deleteFile(*file)) return true;
    AppMessageBoxId(*this, ids::ScanFolderNotWritable);
    return false;
}

void CScanFolderDialog::OnOK() {
    if (!UpdateData(Exchange::Save)) return;
    source = TakeSource(sourceList);
    format = formats[size_t(formatList.GetCurSel())];
    SettingsWriteInt("Preferences", "LastFormatScan", formatList.GetCurSel());
    // If the folder can't be used, the dialog stays open with the whole path selected, ready to be
    // replaced.
    if (checkFolder()) return CDialog::OnOK();
    const HWND field = GetDlgItem(*this, ids::ScanFolderField);
    SetFocus(field);
    SendMessage(field, EM_SETSEL, 0, -1);
}
