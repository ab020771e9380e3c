// The preferences in CAppContext. Their setters record what the panes must be notified of.
#include <algorithm>

#include "KPX5Res_import_ids.h"
#include "KPX5Res_program_ids.h"
#include "browser_core/utilities.h"
#include "imaging/core/image_info.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

// Discards values that were set but not saved, and records no changes for the panes. The copy in
// `stored` is what SavePreferences() later compares with.
void CAppContext::LoadPreferences() {
    values.Load();
    stored = values;
    KblSetDefaultJpegQuality(values.DefaultJPEGQuality);
    KblExifSetKeepMakerNote(values.ExifKeepMakerNote);
}

void CAppContext::SavePreferences() {
    if (values.SaveWhatDiffers(stored)) stored = values; // after a failure, the next call writes the same values again
}

// The flag stays set even if the value is later set back: going from 1 to 2 and back to 1 still
// reports a change.
void CAppContext::change(int Preferences::*member, int value, uint32_t bit) {
    if (values.*member != value) changes |= bit;
    values.*member = value;
}

// For settings where only zero or nonzero matters. Going from 1 to 2 sets no flag, but the 2 is
// still kept; going from 2 to 0 sets it.
void CAppContext::changeTruth(int Preferences::*member, int value, uint32_t bit) {
    if (!(values.*member) != !value) changes |= bit;
    values.*member = value;
}

void CAppContext::SetEnableHilite(int value) { changeTruth(&Preferences::EnableHilite, value, ChangedHilite); }
// Compared as a number, since 1 and 2 are both nonzero but show different files.
void CAppContext::SetDisplayAllFiles(int value) { change(&Preferences::DisplayAllFiles, value, ChangedFormats); }
void CAppContext::SetDisplayFolders(int value) { changeTruth(&Preferences::DisplayFolders, value, ChangedFormats); }
void CAppContext::SetThumbSkin(int value) { change(&Preferences::ThumbSkin, value, ChangedThumbSkin); }
void CAppContext::SetEditorImageMode(int value) {
    change(&Preferences::EditorImageMode, value, ChangedEditorImageMode);
}
void CAppContext::SetEditorBkColor(COLORREF color) {
    change(&Preferences::EditorBkColor, int(color), ChangedEditorBkColor);
}

// Classes 1 to 4 are kept at indexes 0 to 3, so number 2 changes displayOptions[1]. Other numbers
// are ignored, which keeps the index inside the array.
void CAppContext::SetDisplayOption(int number, int value) {
    if (number < 1 || number > 4) return;
    int& option = values.displayOptions[number - 1];
    if (!option != !value) changes |= ChangedFormats;
    option = value;
}

// Unlike changeTruth(), keeps the old number if the truth is the same, so setting 2 over 1 leaves
// 1. No flag is recorded for the panes.
void CAppContext::SetEditorSaveAsPreferRegPath(int value) {
    if (!values.EditorSaveAsPreferRegPath != !value) values.EditorSaveAsPreferRegPath = value;
}

// Reports a change even if the name is the same as before, unlike the setters that use change().
void CAppContext::SetSkin(const std::string& name) {
    values.Skin = name;
    changes |= ChangedSkin;
}

// The result tells whether the format exists, not whether anything changed: showing a format that
// is already shown returns 1 without setting a flag.
int CAppContext::SetFormatShown(const std::string& name, int shown) {
    const auto found = std::ranges::find(values.formats, name, &FormatChoice::name);
    if (found == values.formats.end()) return 0;
    if (found->shown != shown) changes |= ChangedFormats;
    found->shown = shown;
    return 1;
}

int CAppContext::IsFormatShown(const std::string& name) const {
    if (values.formats.empty()) return -1;
    const auto found = std::ranges::find(values.formats, name, &FormatChoice::name);
    return found == values.formats.end() ? 0 : found->shown;
}

// ---- folders --------------------------------------------------------------------------------------------------------

namespace {
// The command that needs the folder runs in the window with the keys, which mustn't be closed under the message.
void tell(const std::string& text) {
    // GetFocus() returns null if no window of this thread has the keyboard focus; the main frame
    // is then used, if there is one.
    const HWND keys = GetFocus(), frame = GetMainFrame() ? GetMainFrame()->FrameWindow() : nullptr;
    AppMessageBox(keys ? keys : frame, text);
}
} // namespace

// Handles all three folders, whichever one was asked for, so that the user gets one message
// instead of one for each. Folders that can't be created are left out of it; checkedFolder()
// reports the one it needs.
void CAppContext::recreateFolders() {
    std::vector<std::string> made;
    for (const std::string& folder : {values.MyPicturesFolder, values.AlbumsFolder, values.SearchResultsFolder})
        // A folder on the mount point of a missing disk would be hidden when the disk is back.
        if (isMissing(folder) && !lacksDisk(folder) &&
            KpxUtilCreateDirectoryRecursive(GetApplicationState().cache, folder.c_str()))
            made.push_back(displayText(folder));
    if (!made.empty()) tell(FailureList(GetAppText(KPX5Res_ids::FoldersMadeAgain), made));
}

// Without the check, the path is returned as stored and may not exist. With it, two messages can
// appear: if the pictures folder is missing and the disk of the albums is unplugged, asking for
// the albums first reports the pictures as made again, then the albums as missing, and returns "".
std::string CAppContext::checkedFolder(std::string Preferences::*folder, bool check) {
    std::string path = values.*folder;
    if (!check || !isMissing(path)) return path;
    recreateFolders();
    // Looks at the disk again, because recreateFolders() doesn't return which folders it made.
    if (folderExists(path)) return path;
    tell(formatText(GetAppText(KPX5Res_ids::SourceMissing), {displayText(path)}));
    return {};
}

std::string CAppContext::GetAlbumsFolder(bool check) { return checkedFolder(&Preferences::AlbumsFolder, check); }
std::string CAppContext::GetMyPicturesFolder(bool check) {
    return checkedFolder(&Preferences::MyPicturesFolder, check);
}
std::string CAppContext::GetSearchResultsFolder(bool check) {
    return checkedFolder(&Preferences::SearchResultsFolder, check);
}

// Like the two setters below, reports a change even for the same path and doesn't create the
// folder.
void CAppContext::SetAlbumsFolder(const std::string& path) {
    values.AlbumsFolder = path;
    changes |= ChangedAlbumsFolder;
}
void CAppContext::SetMyPicturesFolder(const std::string& path) {
    values.MyPicturesFolder = path;
    changes |= ChangedMyPicturesFolder;
}
void CAppContext::SetSearchResultsFolder(const std::string& path) {
    values.SearchResultsFolder = path;
    changes |= ChangedSearchResultsFolder;
}

// Otherwise the moved folders would be recreated, empty, at their old paths.
void CAppContext::FollowMovedFolders(const MovedFiles& moved) {
    // Pairs each folder with its own flag, so that only those that moved are added to the changes.
    const std::pair<std::string Preferences::*, uint32_t> folders[] = {
        {&Preferences::AlbumsFolder, ChangedAlbumsFolder},
        {&Preferences::MyPicturesFolder, ChangedMyPicturesFolder},
        {&Preferences::SearchResultsFolder, ChangedSearchResultsFolder}};
    bool anyMoved = false;
    for (const auto& [folder, change] : folders) {
        const std::string before = values.*folder;
        // An empty preference names no folder, so it is never looked up. The others are normalized
        // for the search only; a folder that hasn't moved keeps its path as it was written.
        const auto now = before.empty() ? std::nullopt : moved.find(path::normalized(before));
        if (!now) continue;
        values.*folder = *now;
        changes |= change;
        anyMoved = true;
    }
    // Without a moved folder, changes recorded by other setters stay pending and nothing is saved.
    if (!anyMoved) return;
    // This also delivers changes that were still pending from other setters. Saving at once keeps
    // the next LoadPreferences() from bringing back the old paths.
    ApplyChanges();
    SavePreferences();
}
