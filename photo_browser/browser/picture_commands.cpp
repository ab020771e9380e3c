// Commands for rotating pictures, and for their texts and audio notes.
#include <algorithm>
#include <set>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_files_ids.h"
#include "browser_core/previews.h"
#include "imaging/core/images.h"
#include "imaging/metadata/imaging_dialogs.h"
#include "imaging/metadata/transforms.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/file_helpers.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/missing_parts.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/files/picture_work.h"
#include "photo_browser/shell/keywords.h"

namespace ids = KPX5Res_ids;

namespace {
// ---- rotating -------------------------------------------------------------------------------------------------------

enum TurnCode { TopToBottom = 1, LeftToRight = 2, ToTheRight = 3, ToTheLeft = 5 };

// Builds the command for one direction. The code is copied into the function, so it outlives this
// call.
WindowCommand<CBrowserWnd> turn(UINT id, TurnCode code) {
    return {.id = id,
            .run =
                [code](CBrowserWnd& browser) {
                    // The setting says whether edges may be trimmed, while the parameter asks for
                    // the opposite.
                    const int exact = !browser.GetContext().GetTransformTrim();
                    std::set<std::string> turned, failed;
                    // Sorts each file into one of two sets, from which the selection is made at
                    // the end. Files that a cancel leaves untouched are in neither.
                    const auto step = [&](const std::string& file) {
                        const bool isTurned = KblTransformShown(file.c_str(), code, exact);
                        (isTurned ? turned : failed).insert(file);
                        return isTurned;
                    };
                    // Collected before the work, since turning files can change the folder and
                    // with it the selection.
                    const std::vector<std::string> leftOut = OtherSelectedFiles(browser, IsBitmap);
                    // If 1 of 10 pictures fails, just that one stays selected, ready for another
                    // try. After a cancel following 3 turned ones, those 3 are selected. If all
                    // succeed, the selection is left alone.
                    const bool isComplete = WorkOnPictures(browser, ids::TurningTitle, SelectedBitmaps(browser), step);
                    if (isComplete) TellLeftOut(browser, leftOut);
                    // After a cancel, the opposite command turns back what was turned.
                    if (!isComplete || !failed.empty()) KeepSelected(browser, isComplete ? failed : turned);
                },
            .canRun = HasSelectedBitmap};
}

void turnByCamera(CBrowserWnd& browser) {
    // Both lists are made before the question, so the work covers what was selected when the
    // command was given.
    const std::vector<std::string> files = SelectedBitmaps(browser), leftOut = OtherSelectedFiles(browser, IsBitmap);
    if (!ConfirmForPictures(browser, ids::TurnByCameraQuestion, ids::TurnByCameraTitle)) return;
    // Source and target are the same file, so it is turned in place. Files of other formats count
    // as done and aren't reported as failures.
    const auto step = [](const std::string& file) {
        // Other formats don't contain the orientation.
        return !IsJpegOrTiffFile(file) || KblTransformByFlag(file.c_str(), file.c_str());
    };
    // After a cancel, nothing is said about the files left out.
    if (WorkOnPictures(browser, ids::TurnByCameraTitle, files, step)) TellLeftOut(browser, leftOut);
}

// ---- texts ----------------------------------------------------------------------------------------------------------

bool hasDialogs() {
    // Looked up once and then kept, as canRun asks for it each time the state of a command is
    // needed. Dialogs installed later are found after the next start.
    static const bool found = IsInstalled("KXLDlgs");
    return found;
}

// The pointers lead into the strings of files, which must neither change nor go away while they
// are in use. At the calls below, the vector itself lives until the end of the full expression,
// and so for the whole dialog.
std::vector<const char*> pointersTo(const std::vector<std::string>& files) {
    std::vector<const char*> pointers;
    for (const std::string& file : files)
        pointers.push_back(file.c_str());
    return pointers;
}

void showPictureProperties(CBrowserWnd& browser, int page) {
    // With nothing selected, this takes all suitable pictures of the folder; assignTexts takes the
    // selection only.
    const std::vector<std::string> files = TextPictures(browser, PicturesOf::SelectionOrAll);
    if (files.empty()) return void(AppMessageBoxId(browser, ids::NoPropertiesHere, MB_OK | MB_ICONINFORMATION));
    TellLeftOut(browser, OtherThanTextPictures(browser, Unused::Files));
    std::vector<HIMAGE> previews;
    const bool goesOn = WorkOnPictures(browser, ids::CameraDataTitle, files, [&](const std::string& file) {
        // Added even if there is none, so that previews and files keep the same length and the
        // same index means the same picture.
        previews.push_back(KpxGetFilePreview(GetApplicationState().cache, file.c_str()));
        return true; // pictures without a preview are shown, too
    });
    // After a cancel the dialog is left out, but the previews loaded so far are still deleted
    // below. This function owns them, also while the dialog shows them.
    if (goesOn) {
        const ModalScope modal(browser);
        KxlImageProperties(browser, int(files.size()), pointersTo(files).data(), previews.data(),
                           browser.GetContext().GetAudioEditorPath().c_str(), GetApplicationState().keywords, page);
        SaveKeywords();
    }
    std::ranges::for_each(previews, KBLDeleteImage);
}

WindowCommand<CBrowserWnd> properties(UINT id, int page) {
    return {
        .id = id,
        .run = [page](CBrowserWnd& browser) { showPictureProperties(browser, page); },
        .canRun =
            [](CBrowserWnd& browser) { return hasDialogs() && HasTextPicture(browser, PicturesOf::SelectionOrAll); }};
}

void assignTexts(CBrowserWnd& browser) {
    const std::vector<std::string> files = TextPictures(browser, PicturesOf::Selection);
    if (files.empty()) return void(AppMessageBoxId(browser, ids::NoPropertiesHere, MB_OK | MB_ICONINFORMATION));
    // Before the dialog, so that the user knows it when writing.
    TellLeftOut(browser, OtherThanTextPictures(browser, Unused::All));
    const WorkScope modal(browser);
    // A variable of its own, because the dialog gets a pointer to its text and needs it until it
    // closes.
    const std::string section = GetSettingsRootPath() + "\\Dialogs\\AssignText";
    KblImageAssignText(browser, pointersTo(files).data(), int(files.size()), GetApplicationState().keywords,
                       section.c_str());
    // The dialog works with the program's shared keywords, so they are stored as soon as it has
    // closed.
    SaveKeywords();
}

// ---- audio notes ----------------------------------------------------------------------------------------------------

std::string pictureWithNote(const CBrowserWnd& browser) {
    KpxItemInfo info;
    const KpxItem item = browser.GetNewestSelected();
    if (!item || browser.CountItems().selected != 1) return {};
    // hasAudio is among the indicators, which have to be requested; icons aren't needed and are
    // skipped.
    const bool isKnown = KpxFolderGetItemInfo(browser.GetFolder(), item, &info, KpxSkipIcons | KpxReadIndicators);
    return isKnown && info.hasAudio ? info.targetPath : "";
}

void playNote(CBrowserWnd& browser) {
    // Set before Play, so that it is in place whenever the playing breaks off. It refers to the
    // browser that owns audioNote, and so it doesn't outlive it.
    browser.audioNote.brokeOff = [&browser] { AppMessageBoxId(browser, ids::NoteNotPlayed); };
    // A note that doesn't even start gives the same message as one that breaks off later.
    if (!browser.audioNote.Play(browser, pictureWithNote(browser))) browser.audioNote.brokeOff();
}

// Each entry joins a command with the test that enables it. The two pages of the properties
// dialog, 0 and 1, share one function, and so do the four turns.
const CommandFamily<CBrowserWnd> pictureCommands{
    turn(ids::MirrorUpright, TopToBottom),
    turn(ids::MirrorSideways, LeftToRight),
    turn(ids::RotateRight, ToTheRight),
    turn(ids::RotateLeft, ToTheLeft),
    {.id = ids::TurnByCamera, .run = turnByCamera, .canRun = HasSelectedBitmap},
    properties(ids::EditDescription, 0),
    properties(ids::ShowCameraData, 1),
    {.id = ids::AssignTexts,
     .run = assignTexts,
     .canRun = [](CBrowserWnd& browser) { return hasDialogs() && HasSelectedBitmap(browser); }},
    {.id = ids::PlayAudioNote,
     .run = playNote,
     .canRun = [](CBrowserWnd& browser) { return !pictureWithNote(browser).empty(); }},
    {.id = ids::StopAudioNote,
     .run = [](CBrowserWnd& browser) { browser.audioNote.Stop(); },
     .canRun = [](CBrowserWnd& browser) { return browser.audioNote.IsPlaying(); }},
};
} // namespace
