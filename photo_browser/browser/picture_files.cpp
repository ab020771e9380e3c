/*
 * Turns the items of the browser's folder into file lists for commands, and asks or tells the user
 * about files that a command leaves out. A caller passes a PictureTest and says whether an empty
 * selection stands for the whole folder. The listing functions walk the items through visit() and
 * copy paths out of the item info, while HasPictureFile() asks the browser directly if something
 * is selected. OtherSelectedFiles() builds the complement of PictureFiles(), minus the files that
 * merely accompany a picture that passed. After a command, KeepSelected() narrows the selection to
 * given targets.
 */
#include "photo_browser/browser/picture_files.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "KPX5Res_convert_ids.h"
#include "KPX5Res_gallery_wizard_ids.h"
#include "KPX5Res_hand_over_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/files/side_files.h"
#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/base/text.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/companions.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

namespace {
// Calls the visitor for each item until it returns true. Returns whether it did.
bool visit(const CBrowserWnd& browser, PicturesOf which,
           const std::function<bool(KpxItem item, const KpxItemInfo& info)>& visitor) {
    const KpxFolder folder = browser.GetFolder();
    // Decided once before the walk, so a visitor that changes the selection can't switch it from
    // one kind of iteration to the other halfway.
    const bool takesAll = which == PicturesOf::SelectionOrAll && !browser.GetNewestSelected();
    const auto next = [&](KpxItem item) {
        return takesAll ? KpxFolderGetNextItem(folder, item) : browser.GetNextSelected(item);
    };
    // One record serves the whole walk, so visitors have to copy the paths they want to keep.
    KpxItemInfo info;
    for (KpxItem item = nullptr; (item = next(item));)
        if (KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && visitor(item, info)) return true;
    return false;
}

bool takesTexts(KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
    // The path is tested first, so the folder is asked for the image type only if the ending fits.
    return IsJpegOrTiffFile(info.targetPath) && IsBitmap(folder, item, info);
}

// Returns a test for texts, backups and sounds of these pictures. wholeShots: also for other files of their shots.
std::function<bool(const std::string& file)> belongsTo(const std::vector<std::string>& pictures, bool wholeShots) {
    // Owners keep the full path as it is written, shots the lower-case path without its ending:
    // "/x/P11.JPG" gives the shot "/x/p11".
    std::unordered_set<std::string> owners(pictures.begin(), pictures.end()), shots;
    for (const std::string& picture : pictures)
        shots.insert(lowerText(path::withExtension(picture, "")));
    return [=, owners = std::move(owners), shots = std::move(shots)](const std::string& file) {
        // Cuts off just the last ending. "p11.jpg.xmp" leads to "p11.jpg", which must be among the
        // owners. "p11.xmp" leads to "p11", which is a shot but no owner, so it only belongs to
        // the picture if wholeShots is set. A sound is compared by shot in both cases.
        const std::string owner = path::withExtension(file, "");
        const auto isEnding = [&](const Companion& each) { return path::hasExtension(file, each.ending); };
        return wholeShots || path::hasExtension(file, soundEnding)
                   ? shots.contains(lowerText(owner))
                   : owners.contains(owner) && std::ranges::any_of(companions, isEnding);
    };
}
} // namespace

bool IsBitmap(KpxFolder folder, KpxItem item, const KpxItemInfo&) {
    return KpxFolderGetImageType(folder, item) == KpxBitmap;
}

PictureTest OnSilentDisk() {
    // The mounts are looked up once, when the test is created, and then only compared with the
    // path of each item. A test that is kept for long doesn't notice later changes.
    return [silent = silentMounts()](KpxFolder, KpxItem, const KpxItemInfo& info) {
        return !silent.empty() && leadsBelowAny(info.targetPath, silent);
    };
}

std::vector<std::string> PictureFiles(const CBrowserWnd& browser, PicturesOf which, const PictureTest& test) {
    std::vector<std::string> files;
    // A picture and a link to it mustn't be processed twice, for example rotated. The target of a link isn't a link
    // itself, so only its folder can have other paths. Servers take long to answer for each file.
    std::unordered_set<std::string> known;
    std::unordered_map<std::string, std::string> folders; // their real paths
    visit(browser, which, [&](KpxItem item, const KpxItemInfo& info) {
        if (!test(browser.GetFolder(), item, info)) return false;
        // try_emplace() adds an empty entry only for a folder that isn't known yet, so the slow
        // realPath() runs once per folder and not once per file.
        const auto [folder, isNew] = folders.try_emplace(path::parent(info.targetPath));
        if (isNew) folder->second = realPath(folder->first);
        // If "/b" is a link to "/a", then "/a/p.jpg" and "/b/p.jpg" both get the key "/a/p.jpg",
        // and only the first is added. The list gets the target path as the item has it, not the
        // key.
        if (known.insert(path::join(folder->second, path::fileName(info.targetPath))).second)
            files.emplace_back(info.targetPath);
        return false;
    });
    return files;
}

std::vector<std::string> OwnPaths(const CBrowserWnd& browser, PicturesOf which, const PictureTest& test) {
    std::vector<std::string> paths;
    visit(browser, which, [&](KpxItem item, const KpxItemInfo& info) {
        // Items without a path of their own are skipped. Nothing is merged here: a picture and a
        // link to it are two entries.
        if (*info.path && test(browser.GetFolder(), item, info)) paths.emplace_back(info.path);
        return false;
    });
    return paths;
}

PictureTest WithoutBackups(const CBrowserWnd& browser) {
    const auto isOther = [](KpxFolder, KpxItem, const KpxItemInfo& info) {
        return !path::hasExtension(info.targetPath, cameraDataBackupEnding);
    };
    // Settled when the test is created, so it must be created again after the selection has
    // changed. With "p11.jpg" and "p11.jpg.exifbak" selected, the picture passes isOther and the
    // backup is left out. Without a selection, backups are left out as well.
    const bool areWanted = browser.GetNewestSelected() && !HasPictureFile(browser, PicturesOf::Selection, isOther);
    return [=](KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
        return areWanted || isOther(folder, item, info);
    };
}

std::vector<std::string> OtherSelectedFiles(const CBrowserWnd& browser, const PictureTest& test, Unused which) {
    const bool areChosen = browser.GetNewestSelected();
    // Without a selection, the user hasn't pointed at anything, so only photographs and films are
    // worth naming, not each text or folder that happens to be there.
    const auto isNamed = [&](const KpxItemInfo& info) {
        if (!areChosen) return IsFromCamera(info.targetPath);
        // "Computer" has no path.
        return *info.targetPath && (which == Unused::All || info.kind != KpxItemInfo::folder);
    };
    std::vector<std::string> taken, others;
    // For Unused::Files without a selection, this visits nothing, and the result is empty.
    const PicturesOf place = which == Unused::All ? PicturesOf::SelectionOrAll : PicturesOf::Selection;
    visit(browser, place, [&](KpxItem item, const KpxItemInfo& info) {
        const bool isTaken = test(browser.GetFolder(), item, info);
        // Files that pass the test are collected even if isNamed() rejects them, because
        // belongsTo() needs them to recognize their companions.
        if (isTaken || isNamed(info)) (isTaken ? taken : others).emplace_back(info.targetPath);
        return false;
    });
    // Has to wait until the walk is complete, since a companion can come before its picture in the
    // folder.
    std::erase_if(others, belongsTo(taken, !areChosen));
    std::ranges::stable_partition(others, IsFromCamera); // messages name only the first ones
    return others;
}

bool MayLeaveCameraFiles(HWND owner, const std::vector<std::string>& files) {
    const std::string question = formatText(GetAppText(KPX5Res_ids::CameraFilesStay), {FirstNames(files)});
    // An empty list counts as consent, and no box is opened.
    return files.empty() || AppMessageBox(owner, question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

std::string FirstNames(const std::vector<std::string>& files, size_t mostNames) {
    std::string text;
    // With mostNames = 10, ten files are listed in full, and the eleventh only adds the dots.
    for (size_t i = 0; i < std::min(files.size(), mostNames); ++i)
        text += (i ? ", " : "") + displayText(path::fileName(files[i]));
    if (files.size() > mostNames) text += ", ...";
    return text;
}

std::string LeftOutText(const std::vector<std::string>& files, size_t mostNames) {
    return formatText(GetAppText(KPX5Res_ids::FilesLeftOut), {FirstNames(files, mostNames)});
}

void TellLeftOut(HWND owner, const std::vector<std::string>& files) {
    if (!files.empty()) AppMessageBox(owner, LeftOutText(files, mostNames));
}

bool MayGoWithoutChanges(const CBrowserWnd& browser, const std::vector<std::string>& files) {
    bool mayGo = true;
    browser.GetContext().GetEditorList().forEach([&](const EditorPane* editor) {
        const std::string name = editor->GetFileName();
        // A "No" ends the questions: forEach() goes on, but the remaining editors return here.
        // Files out of reach are dropped before realPath() would have to access them.
        if (!mayGo || !editor->HasChanges() || name.empty() || isOutOfReach(name)) return;
        // Both sides are made real paths, since the list may hold links and folders: an edited
        // "/a/p.jpg" is found if the list has "/a", the picture itself or a shell link to either.
        const auto holdsIt = [edited = realPath(name)](const std::string& file) {
            return path::isWithin(edited, realPath(resolveShellLink(file).value_or(file)));
        };
        if (std::ranges::none_of(files, holdsIt)) return;
        const std::string question =
            formatText(GetAppText(KPX5Res_ids::ChangesNotSaved), {displayText(path::fileName(name))});
        mayGo = AppMessageBox(browser, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
    });
    return mayGo;
}

// Called for the commands after each event, so it doesn't search the folder for the selected items.
bool HasPictureFile(const CBrowserWnd& browser, PicturesOf which, const PictureTest& test) {
    const KpxFolder folder = browser.GetFolder();
    const auto passes = [&](KpxItem item, const KpxItemInfo& info) { return test(folder, item, info); };
    // visit() stops at the first item that passes. For PicturesOf::Selection, it finds nothing
    // here, as nothing is selected.
    if (!browser.GetNewestSelected()) return visit(browser, which, passes);
    return browser.IsAnySelected([&](KpxItem item) {
        KpxItemInfo info;
        return KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && passes(item, info);
    });
}

std::vector<std::string> SelectedBitmaps(const CBrowserWnd& browser) {
    return PictureFiles(browser, PicturesOf::Selection, IsBitmap);
}
bool HasSelectedBitmap(const CBrowserWnd& browser) { return HasPictureFile(browser, PicturesOf::Selection, IsBitmap); }
std::vector<std::string> TextPictures(const CBrowserWnd& browser, PicturesOf which) {
    return PictureFiles(browser, which, takesTexts);
}
std::vector<std::string> OtherThanTextPictures(const CBrowserWnd& browser, Unused which) {
    return OtherSelectedFiles(browser, takesTexts, which);
}
bool HasTextPicture(const CBrowserWnd& browser, PicturesOf which) { return HasPictureFile(browser, which, takesTexts); }

void KeepSelected(CBrowserWnd& browser, const std::set<std::string>& files) {
    browser.BeginUpdate();
    KpxItemInfo info;
    // Compares the targets, so a link stays selected if the file it leads to is in the set. Items
    // whose info can't be read are deselected, too.
    for (const KpxItem item : browser.GetSelection())
        if (!KpxFolderGetItemInfo(browser.GetFolder(), item, &info, KpxSkipIcons) || !files.contains(info.targetPath))
            browser.DeselectItem(item, true);
    // If nothing is left, the focus stays where it is.
    if (const KpxItem first = browser.GetNextSelected(nullptr))
        browser.SetFocusItem(first, MoveFocus | ReportSelection);
    browser.EndUpdate();
}

bool ConfirmForPictures(HWND owner, UINT questionId, UINT titleId, UINT usual) {
    return AppMessageBoxId(owner, questionId, MB_YESNO | MB_ICONQUESTION | usual, int(titleId)) == IDYES;
}
