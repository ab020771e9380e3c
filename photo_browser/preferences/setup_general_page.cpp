/*
 * Connects a page of mixed preferences, from skins to JPEG quality, with the application context.
 * The skins come from a folder: fillSkins adds a name to the list and the file name to `skinFiles`
 * at the same index, so that the selection leads back to a file. The lists must therefore be
 * filled before ReadValues calls placeOfSkin, an order that CSetupPage::OnInitDialog keeps. JPEG
 * quality and the maker note option also go directly to the imaging library when they change.
 */
#include "photo_browser/preferences/setup_general_page.h"

#include <algorithm>

#include "KPX5Res_preferences_ids.h"
#include "imaging/core/image_info.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/old_text.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/base/template_package.h"
#include "platform/base/file.h"
#include "platform/base/ini_file.h"
#include "platform/base/path.h"
#include "platform/classes/file_dialog.h"

namespace ids = KPX5Res_ids;

CSetupGeneralPage::CSetupGeneralPage(CAppContext& context)
    : CSetupPageOf(ids::GeneralSetupPage, context) {}

void CSetupGeneralPage::DoDataExchange(CDataExchange& data) {
    DDX_Control(data, ids::SkinList, skins);
    DDX_Control(data, ids::ThumbSkinList, thumbSkins);
    DDX_Control(data, ids::JpegQuality, jpegQuality);
    DDX_Control(data, ids::SkinsLink, moreSkins);
    DDX_CBIndex(data, ids::SkinList, values.skin);
    DDX_CBIndex(data, ids::ThumbSkinList, values.thumbSkin);
    DDX_NumberEdit(data, jpegQuality, values.jpegQuality);
    // Index 0, the first button, means that the preference is on. ReadValues and ApplyValues
    // therefore both invert it: a preference of 1 becomes index 0 and is written back as 1.
    DDX_Radio(data, ids::TrimWhenTurned, values.transformTrim);
    DDX_Check(data, ids::KeepMakerNote, values.keepMakerNote);
    DDX_Text(data, ids::AudioEditor, values.audioEditor);
    DDX_Check(data, ids::NoteDevices, values.noteDevices);
}

void CSetupGeneralPage::PrepareControls() {
    fillSkins();
    // The index in this list is itself the stored preference, so inserting a choice before these
    // would change the meaning of saved values.
    thumbSkins.AddString(GetAppText(ids::MountedThumbnails));
    thumbSkins.AddString(GetAppText(ids::PlainThumbnails));
    jpegQuality.SetRange(1, 100, 1);
    jpegQuality.SetFormat("%3.0f%%");
    PrepareBrowseButton(browse, ids::BrowseAudioEditor);

    const std::string address = GetAppText(ids::MoreSkinsAddress);
    moreSkins.ModifyLinkStyle(0, LinkHot | LinkPlainFocus);
    moreSkins.SetURL(address);
    // Without an address among the program's texts, the link is hidden.
    ShowWindow(moreSkins, address.empty() ? SW_HIDE : SW_SHOWNA);
}

void CSetupGeneralPage::fillSkins() {
    const std::string folder = GetSkinsFolder();
    // A folder that can't be read counts as empty, so the page still opens, without skins.
    std::vector<FileInfo> files = listFolder(folder, "*.ksk").valueOr({});
    std::ranges::sort(files, {}, &FileInfo::name);
    for (const FileInfo& file : files) {
        const CTemplatePackage package(path::join(folder, file.name));
        const std::string name = IniText(package.ReadMember("skin.ini")).value("Info", "SkinName").value_or("");
        // A package without a name in its skin.ini is listed under a substitute text and not
        // skipped, because each entry of `skinFiles` needs its list item.
        skins.AddString(name.empty() ? GetAppText(ids::UnnamedSkin) : FromOldText(name));
        skinFiles.push_back(file.name);
    }
}

// Looks for the file first, then for the default skin, so a skin that has been deleted leads to
// the default. If neither is there, the result is 0. With {"a.ksk", "b.ksk"}, "b.ksk" gives 1. The
// comparison is exact, including upper and lower case.
int CSetupGeneralPage::placeOfSkin(const std::string& file) const {
    for (const std::string& wanted : {file, std::string(defaultSkinName)})
        if (const auto found = std::ranges::find(skinFiles, wanted); found != skinFiles.end())
            return int(found - skinFiles.begin());
    return 0;
}

void CSetupGeneralPage::ReadValues() {
    values = {.skin = placeOfSkin(context.GetSkin()),
              .thumbSkin = context.GetThumbSkin(),
              .jpegQuality = context.GetDefaultJpegQuality(),
              .transformTrim = !context.GetTransformTrim(),
              .keepMakerNote = context.GetExifKeepMakerNote() != 0,
              .audioEditor = context.GetAudioEditorPath(),
              .noteDevices = context.GetDeviceChangeNotify() != 0};
}

void CSetupGeneralPage::UseDefaults() {
    // Members that aren't named here get their initial values: the first thumbnail style, no audio
    // editor and no notice of devices.
    values = {.skin = placeOfSkin(defaultSkinName), .jpegQuality = 80, .transformTrim = 1, .keepMakerNote = true};
}

void CSetupGeneralPage::OnUserChange(int control) {
    if (control != ids::BrowseAudioEditor) return;
    CFileDialog dialog(CFileDialog::Purpose::Open, GetTopLevel(*this));
    // The dialog starts from the field's current text, because OnCommand has read the controls
    // just before this call.
    dialog.path = values.audioEditor;
    dialog.filter = GetAppText(ids::ProgramFilter);
    if (dialog.DoModal() == IDOK) SetDlgItemText(*this, ids::AudioEditor, dialog.path);
}

bool CSetupGeneralPage::ApplyValues() {
    if (values.thumbSkin != shown.thumbSkin) context.SetThumbSkin(values.thumbSkin);
    // The file name is stored and not the index, which would shift when skins are added to the
    // folder.
    if (values.skin != shown.skin) context.SetSkin(skinFiles.at(size_t(values.skin)));
    if (values.audioEditor != shown.audioEditor) context.SetAudioEditorPath(values.audioEditor);
    if (values.jpegQuality != shown.jpegQuality) {
        context.SetDefaultJpegQuality(values.jpegQuality);
        KblSetDefaultJpegQuality(values.jpegQuality);
    }
    if (values.keepMakerNote != shown.keepMakerNote) {
        context.SetExifKeepMakerNote(values.keepMakerNote);
        KblExifSetKeepMakerNote(values.keepMakerNote);
    }
    if (values.transformTrim != shown.transformTrim) context.SetTransformTrim(!values.transformTrim);
    if (values.noteDevices != shown.noteDevices) context.SetDeviceChangeNotify(values.noteDevices);
    return true;
}
