// Commands for camera data in picture files: backing up, restoring, repairing and removing them.
#include <algorithm>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_files_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/marker_backup.h"
#include "imaging/metadata/text_description.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/files/picture_work.h"
#include "photo_browser/files/side_files.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
// ---- selecting files ------------------------------------------------------------------------------------------------

bool isPhotograph(KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
    // Some extensions of JPEG files, such as ".jfif", aren't in the list of those that the browser shows.
    if (KpxFolderGetImageType(folder, item) != KpxBitmap && !IsJpegFile(info.targetPath)) return false;
    // The browser's type only lets a file through to this check. The format reported for the file
    // decides, so a picture that the browser shows but that is neither JPEG nor TIFF is rejected.
    const int format = KblGetFileFormat(info.targetPath, 0);
    return format == jpegFormat || format == tiffFormat;
}
// The format is checked first, so KblHasRemovableData() is only asked about JPEG and TIFF files.
bool hasData(KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
    return isPhotograph(folder, item, info) && KblHasRemovableData(info.targetPath);
}
// Looks only for the backup, not at the picture's format or whether the picture itself exists.
// Restoring and deleting backups both select their files with this test.
bool hasBackup(KpxFolder, KpxItem, const KpxItemInfo& info) { return fileExists(CameraDataBackupOf(info.targetPath)); }
bool isJpegWithBackup(KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
    return IsJpegFile(info.targetPath) && hasBackup(folder, item, info);
}
bool isJpeg(KpxFolder, KpxItem, const KpxItemInfo& info) {
    return IsJpegFile(info.targetPath) && fileExists(info.targetPath);
}
bool takesPreview(KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
    return KpxFolderGetImageType(folder, item) == KpxBitmap && KblSupportsExifPreview(info.targetPath);
}

// Called each time the menu opens. The tests read files, so behind the first ones the command is offered untested.
// Those on disks that don't answer are left out.
bool mayFind(const CBrowserWnd& browser, const PictureTest& test) {
    // An album counts here as well as the folder's path, as both are passed to isFar().
    const bool isSlow = isFar(browser.GetFolderPath(), KpxFolderIsAlbum(browser.GetFolder(), nullptr));
    const int enough = isSlow ? 1 : 100;
    // Counts across all calls of the lambda below, which therefore captures it by reference.
    int tested = 0;
    const PictureTest isSilent = OnSilentDisk();
    // Files on silent disks are rejected before the counter changes, so they use up none of the
    // tests. In a far folder the first remaining file is tested and a second one is accepted as it
    // is; elsewhere this happens from the 101st on. A true result therefore doesn't prove that a
    // file passes the test, and each command must select its files again when it runs.
    return HasPictureFile(browser, PicturesOf::Selection, [&](KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
        return !isSilent(folder, item, info) && (tested++ >= enough || test(folder, item, info));
    });
}

// ---- operations on a file -------------------------------------------------------------------------------------------

bool backUp(const std::string& file) { return KxlJPGMarkerBackup(file.c_str(), CameraDataBackupOf(file).c_str()); }
// Finds the backup through the same CameraDataBackupOf() as backUp(), so the two must go on
// deriving the path in the same way. Passes true as the last argument, where restoreParts() passes
// false.
bool restore(const std::string& file) {
    return KxlJPGMarkerRestore(file.c_str(), CameraDataBackupOf(file).c_str(), true);
}
bool deleteBackup(const std::string& file) { return bool(deleteFile(CameraDataBackupOf(file))); }
bool renewPreview(const std::string& file) { return KblJPGUpdateExifPreview(file.c_str()); }
bool repairOrder(const std::string& file) { return KxlExifJPGMarkerPositionFix(file.c_str()); }

// A text of 0 means that the command starts without asking. The title is used even then, for the
// work on the files.
struct Question {
    UINT text = 0, title = ids::CameraDataTitle, usual = MB_DEFBUTTON1;
};

// Named: lists the selected files that the command doesn't support. Commands that skip files without data or without a
// backup ignore them.
enum class Others { Ignored, Named };

// Builds a command that applies one step to each selected file that passes the test. The lambdas
// copy their captures because they run long after this function has returned; capturing by
// reference would leave them with dangling parameters.
WindowCommand<CBrowserWnd> forEach(UINT id, const PictureTest& test, bool (*step)(const std::string&),
                                   Question question = {}, Others others = Others::Ignored) {
    return {.id = id,
            .run =
                [=](CBrowserWnd& browser) {
                    const std::vector<std::string> files = PictureFiles(browser, PicturesOf::Selection, test);
                    std::vector<std::string> leftOut;
                    // Collected before the step changes any file, so the list describes the
                    // selection as the user made it.
                    if (others == Others::Named) leftOut = OtherSelectedFiles(browser, test);
                    if (files.empty()) return TellLeftOut(browser, leftOut); // as mayFind() hasn't tested all
                    if (question.text && !ConfirmForPictures(browser, question.text, question.title, question.usual))
                        return;
                    if (WorkOnPictures(browser, question.title, files, step)) TellLeftOut(browser, leftOut);
                },
            .canRun = [=](CBrowserWnd& browser) { return mayFind(browser, test); }};
}

// Names the file if there is just one, otherwise gives the number. An empty list would get the
// text for many with 0, so callers return before that.
std::string questionFor(const std::vector<std::string>& files, UINT one, UINT many) {
    return files.size() == 1 ? formatText(GetAppText(one), {displayText(path::fileName(files[0]))})
                             : formatText(GetAppText(many), {int(files.size())});
}

// After "Remove camera data" and a new title, for example, only the old backup contains the camera data.
bool mayNeedOldBackup(const std::string& file) {
    // Stays 0 if the detection doesn't set it. The file then counts as having no camera data,
    // which leads to a question instead of an overwritten backup.
    int hasCameraData = 0;
    KblDetectImageExtensions(file.c_str(), nullptr, &hasCameraData, nullptr, nullptr);
    return !hasCameraData && fileExists(CameraDataBackupOf(file));
}

// Works in two passes. The first backs up the files whose old backup isn't needed and collects the
// others; the second replaces those backups after a confirmation. With five files of which two are
// unsure, three are backed up at once and the question is about two.
void backUpSelected(CBrowserWnd& browser) {
    std::vector<std::string> unsure;
    const auto backUpIfNothingIsLost = [&](const std::string& file) {
        if (!mayNeedOldBackup(file)) return backUp(file);
        unsure.push_back(file);
        // A postponed file is reported as a success, so that it doesn't count as a failure in the
        // first pass.
        return true;
    };
    const std::vector<std::string> files = PictureFiles(browser, PicturesOf::Selection, hasData);
    // If the first pass returns false, the question isn't asked and the unsure files keep their
    // old backups.
    if (!WorkOnPictures(browser, ids::CameraDataTitle, files, backUpIfNothingIsLost) || unsure.empty()) return;
    const std::string question = questionFor(unsure, ids::ReplaceBackupOfOne, ids::ReplaceBackupsOfMany);
    if (AppMessageBox(browser, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES)
        WorkOnPictures(browser, ids::CameraDataTitle, unsure, backUp);
}

// Calls WorkOnPictures() for each file separately, so that no progress window covers the dialogs.
void restoreParts(CBrowserWnd& browser) {
    for (const std::string& file : PictureFiles(browser, PicturesOf::Selection, isJpegWithBackup)) {
        // Lasts for one file and ends before the next one starts. The result of the work isn't
        // checked, so a failure with one file doesn't keep the following ones from their turn.
        const ModalScope modal(browser);
        WorkOnPictures(browser, ids::CameraDataTitle, {file}, [](const std::string& path) {
            return KxlJPGMarkerRestore(path.c_str(), CameraDataBackupOf(path).c_str(), false) != 0;
        });
    }
}

void removeCameraData(CBrowserWnd& browser) {
    // Selects by isPhotograph, not hasData, so the number in the question can include pictures
    // that have nothing to remove.
    const std::vector<std::string> files = PictureFiles(browser, PicturesOf::Selection, isPhotograph);
    const std::vector<std::string> leftOut = OtherSelectedFiles(browser, isPhotograph, Unused::All);
    if (files.empty()) return TellLeftOut(browser, leftOut);
    std::string question = questionFor(files, ids::RemoveDataOfOne, ids::RemoveDataOfMany);
    const auto isBackedUp = [](const std::string& file) { return fileExists(CameraDataBackupOf(file)); };
    if (std::ranges::any_of(files, isBackedUp)) {
        question += " " + GetAppText(ids::BackupsKeepData);
        // Counts only files that would lose data for good. Of five files, two with a backup and
        // one of the rest without removable data, the question mentions two. Without any backup in
        // the selection, neither sentence is added.
        const auto others = std::ranges::count_if(
            files, [&](const std::string& file) { return !isBackedUp(file) && KblHasRemovableData(file.c_str()); });
        if (others > 0) question += " " + formatText(GetAppText(ids::FilesWithoutBackup), {int(others)});
    }
    if (AppMessageBox(browser, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES) return;
    const auto remove = [](const std::string& file) { return KxlExifRemove(file.c_str()) != 0; };
    if (WorkOnPictures(browser, ids::CameraDataTitle, files, remove)) TellLeftOut(browser, leftOut);
}

// Each command must use the same test for canRun and for selecting its files in run, since
// mayFind() can offer it without a match.
const CommandFamily<CBrowserWnd> cameraDataCommands{
    {.id = ids::BackUpCameraData,
     .run = backUpSelected,
     .canRun = [](CBrowserWnd& browser) { return mayFind(browser, hasData); }},
    forEach(ids::RestoreCameraData, hasBackup, restore),
    {.id = ids::RestoreCameraDataParts,
     .run = restoreParts,
     .canRun = [](CBrowserWnd& browser) { return mayFind(browser, isJpegWithBackup); }},
    forEach(ids::DeleteCameraDataBackup, hasBackup, deleteBackup,
            {ids::DeleteBackupsQuestion, ids::DeleteBackupsTitle, MB_DEFBUTTON2}),
    {.id = ids::RemoveCameraData,
     .run = removeCameraData,
     .canRun = [](CBrowserWnd& browser) { return mayFind(browser, isPhotograph); }},
    forEach(ids::RenewSmallPicture, takesPreview, renewPreview, {ids::RenewPreviewQuestion, ids::RenewPreviewTitle},
            Others::Named),
    forEach(ids::RepairCameraData, isJpeg, repairOrder, {ids::RepairOrderQuestion, ids::RepairOrderTitle},
            Others::Named),
};
} // namespace
