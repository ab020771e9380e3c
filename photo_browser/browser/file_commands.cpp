// Commands for selected files, and for new folders.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_files_ids.h"
#include "KPX5Res_folders_ids.h"
#include "browser_core/previews.h"
#include "browser_core/shell_commands.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/long_wait.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/browser/folder_for_new_pictures.h"
#include "photo_browser/browser/name_dialog.h"
#include "photo_browser/browser/renaming.h"
#include "photo_browser/files/album_pictures.h"
#include "photo_browser/files/drag_files.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/files/read_picture.h"
#include "platform/base/file.h"
#include "platform/base/file_stamp.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/classes/wait_cursor.h"
#include "platform/objects/clipboard.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/server_list.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
bool hasSelection(CBrowserWnd& browser) { return browser.GetNewestSelected(); }
bool canTakeSelection(CBrowserWnd& browser) { return CanTakeAway(browser.GetFolder(), browser.GetSelection()); }
std::vector<std::string> selectedPaths(const CBrowserWnd& browser) {
    return PathsOf(browser.GetFolder(), browser.GetSelection());
}

// ---- the clipboard --------------------------------------------------------------------------------------------------

WindowCommand<CBrowserWnd> toClipboard(UINT id, ClipboardUse use) {
    return {.id = id,
            .run = [use](CBrowserWnd& browser) { PutOnClipboard(browser.GetFolder(), browser.GetSelection(), use); },
            .canRun = use == ClipboardUse::Cut ? canTakeSelection : hasSelection};
}

// Pictures from elsewhere go into the only selected album, which usually has just been made for them.
void openAlbumForPasted(CBrowserWnd& browser) {
    Holder<IDataObject> data;
    if (FAILED(OleGetClipboard(data.out())) ||
        !WantsOnlyCopies(browser.GetContext(), browser.GetFolderPath(), FilesIn(*data)))
        return;
    browser.ShowChanges(); // the browser may not know the album's new name yet
    const std::vector<std::string> selected = selectedPaths(browser);
    if (selected.size() == 1 && IsAlbum(selected[0])) browser.OpenPath(selected[0], {}, true);
}

WindowCommand<CBrowserWnd> paste(UINT id, PasteAs how) {
    return {.id = id,
            .run =
                [how](CBrowserWnd& browser) {
                    openAlbumForPasted(browser);
                    browser.SelectWhatComes(
                        [&] { PasteFilesToPath(browser.GetContext(), browser, browser.GetFolderPath(), how); });
                },
            .canRun = [how](CBrowserWnd& browser) { return CanPasteFiles(browser.GetFolderPath(), how); }};
}

bool canCopyPicture(CBrowserWnd& browser) {
    const KpxItem item = browser.GetNewestSelected();
    if (!item || browser.CountItems().selected != 1) return false;
    const int type = KpxFolderGetImageType(browser.GetFolder(), item);
    return type == KpxBitmap || type == KpxDrawing;
}

void copyPicture(CBrowserWnd& browser) {
    KpxItemInfo info;
    if (!KpxFolderGetItemInfo(browser.GetFolder(), browser.GetNewestSelected(), &info, KpxSkipIcons)) return;
    const std::string name = info.displayName; // a copy, since the item may be removed while the picture is read
    const ReadPicture picture(browser, info.targetPath, ids::CopyPictureTitle);
    if (picture.IsGivenUp()) return;
    const CWaitCursor busy;
    if (!KpxCopyToClipboard(&picture.Get()))
        AppMessageBox(browser, formatText(GetAppText(ids::PictureNotCopied), {name}));
}

// ---- files ----------------------------------------------------------------------------------------------------------

bool isFolderSelected(const CBrowserWnd& browser) {
    return browser.IsAnySelected([&](KpxItem item) {
        KpxItemInfo info;
        return KpxFolderGetItemInfo(browser.GetFolder(), item, &info, KpxSkipIcons) && info.kind == KpxItemInfo::folder;
    });
}

// Compares sizes, and times in whole seconds, since the list of a server has no fractions. Files of the last ten
// minutes are what the user has just rotated or saved: rotating hundreds takes minutes, and the browser reads them
// afterwards.
bool isAnother(const FileInfo& now, const FileStamp& shown) {
    constexpr int64_t justNow = 600;
    const int64_t written = toUnixTime(now.written);
    const bool isSame = written == toUnixTime(shown.written) && now.size == shown.size;
    return !isSame && written < toUnixTime(currentFileTime()) - justNow;
}

// Servers don't report what other computers have renamed there, so the name of a shown picture may now be that of
// another one. Tells the user of such files and leaves them out. Returns false if the user has cancelled.
bool keepChangedFiles(CBrowserWnd& browser, std::vector<std::string>& files) {
    if (!isFar(browser.GetFolderPath())) return true;
    std::vector<std::pair<std::string, FileStamp>> shown;
    KpxItemInfo info;
    for (KpxItem item = nullptr; (item = browser.GetNextSelected(item, &info));)
        if (info.kind == KpxItemInfo::file && !info.isShortcut) // of links, only the targets' times are known
            shown.push_back({info.path, {info.size, info.written}});
    const auto changed = std::make_shared<std::vector<std::string>>();
    const auto compare = [changed, shown](const std::stop_token& stop) {
        const bool areMany = shown.size() > ServerList::mostQuestions;
        const ServerList listed = areMany ? ServerList(path::parent(shown[0].first)) : ServerList();
        for (const auto& [file, stamp] : shown) {
            if (stop.stop_requested()) return;
            if (const auto now = listed.info(file); now && isAnother(*now, stamp)) changed->push_back(file);
        }
    };
    const LongWait wait{.caption = GetAppText(ids::DeletingTitle), .status = GetAppText(ids::LookingForChanges)};
    if (!WorkPatiently(browser, wait, compare)) return false;
    if (changed->empty()) return true;
    browser.ShowChanges(); // so that the next Delete is about what the user sees
    std::vector<std::string> names;
    for (const std::string& file : *changed) {
        std::erase(files, file);
        names.push_back(displayText(path::fileName(file)));
    }
    AppMessageBox(browser, names.size() == 1 ? formatText(GetAppText(ids::ChangedFileStays), {names[0]})
                                             : FailureList(GetAppText(ids::ChangedFilesStay), names));
    return true;
}

WindowCommand<CBrowserWnd> remove(UINT id, FileAction action) {
    return {.id = id,
            .run =
                [action](CBrowserWnd& browser) {
                    const bool takesFolders = isFolderSelected(browser);
                    std::vector<std::string> files = selectedPaths(browser);
                    if (!keepChangedFiles(browser, files)) return;
                    if (!DoFileOperation(browser.GetContext(), browser, {}, files, action)) return;
                    browser.SelectAfterMove();
                    // After the last picture, the next Delete would take the folder beside it.
                    if (!takesFolders && isFolderSelected(browser)) browser.DeselectAll();
                },
            .canRun = canTakeSelection};
}

// Only albums can take an album's links; other folders get copies of the pictures. So moving begins in the album, with
// the others beside it. Search results are deleted when the user leaves them.
std::string firstFolderFor(const CBrowserWnd& browser, FileAction action) {
    const std::string shown = browser.GetFolderPath();
    const std::string results = browser.GetContext().GetSearchResultsFolder(false);
    const bool isResult = !results.empty() && path::isWithin(shown, results);
    return action == FileAction::Move && !isResult ? shown : FolderForNewPictures(browser);
}

WindowCommand<CBrowserWnd> toFolder(UINT id, FileAction action) {
    return {.id = id,
            .run =
                [action](CBrowserWnd& browser) {
                    CopyOrMoveToChosen(browser.GetContext(), browser, selectedPaths(browser),
                                       firstFolderFor(browser, action), action);
                    if (action == FileAction::Move) browser.SelectAfterMove();
                },
            .canRun = action == FileAction::Move ? canTakeSelection : hasSelection};
}

void showProperties(CBrowserWnd& browser) { browser.InvokeVerb(KpxProperties); }

// ---- new folders ----------------------------------------------------------------------------------------------------

std::string albumsFolder(CBrowserWnd& browser) { return browser.GetContext().GetAlbumsFolder(false); }

// Used if a filter hides the new folder, so that it can't be renamed in place. If the user cancels, the folder is
// deleted.
void nameHiddenFolder(CBrowserWnd& browser, const std::string& folder) {
    std::string name = path::fileName(folder);
    do {
        const ModalScope modal(browser);
        CNameDialog dialog(browser, ids::NewFolderTitle, name);
        dialog.isFile = false;
        if (dialog.DoModal() != IDOK) {
            if (!removeFolder(folder)) // fails for albums, which contain files
                DoFileOperation(browser.GetContext(), nullptr, {}, {folder}, FileAction::Trash);
            return browser.ShowChanges();
        }
        name = dialog.name;
    } while (!RenameNewFolder(browser, folder, name));
    browser.ShowChanges();
}

void makeFolder(CBrowserWnd& browser, const std::string& parent, UINT nameId, KpxNewFolderMode mode) {
    if (parent.empty()) return;
    const std::string name = MakeNewFolder(browser, parent, nameId, mode);
    if (name.empty()) return;
    if (mode == KpxAlbum) browser.OpenPath(parent, {}, true);
    browser.ShowChanges();
    const KpxItem item = browser.FindItemByDisplayName(name);
    if (!item) return nameHiddenFolder(browser, path::join(parent, name));
    browser.SetFocusItem(item, MoveFocus | SelectFocused | ClearSelection | ReportSelection);
    browser.TakeKeys();
    browser.BeginRename();
}

const CommandFamily<CBrowserWnd> fileCommands{
    toClipboard(ids::CutItems, ClipboardUse::Cut),
    toClipboard(ids::CopyItems, ClipboardUse::Copy),
    paste(ids::PasteItems, PasteAs::Files),
    paste(ids::PasteLinks, PasteAs::Links),
    {.id = ids::CopyPictureItself, .run = copyPicture, .canRun = canCopyPicture},
    remove(ids::DeleteItems, FileAction::Trash),
    remove(ids::DeleteForGood, FileAction::DeleteForGood),
    toFolder(ids::CopyToFolder, FileAction::Copy),
    toFolder(ids::MoveToFolder, FileAction::Move),
    {.id = ids::ShowProperties, .run = showProperties},
    {.id = ids::MakeFolder,
     .run =
         [](CBrowserWnd& browser) { makeFolder(browser, browser.GetFolderPath(), ids::NewFolderName, KpxPlainFolder); },
     .canRun =
         [](CBrowserWnd& browser) {
             const std::string path = browser.GetFolderPath();
             return !path.empty() && !IsTrash(path);
         }},
    {.id = ids::MakeAlbum,
     .run =
         [](CBrowserWnd& browser) {
             browser.TakeKeys(); // from the viewer, which would get the messages of GetAlbumsFolder()
             makeFolder(browser, browser.GetContext().GetAlbumsFolder(true), ids::NewAlbumName, KpxAlbum);
         },
     .canRun = [](CBrowserWnd& browser) { return !albumsFolder(browser).empty(); }},
};
} // namespace
