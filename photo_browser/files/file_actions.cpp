#include "photo_browser/files/file_actions.h"

#include <algorithm>
#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <numeric>
#include <set>

#include "KPX5Res_files_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/folders.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/favorites.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/long_wait.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/files/album_pictures.h"
#include "photo_browser/files/drag_files.h"
#include "photo_browser/files/side_files.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/text.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/drag_drop.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/file_operation.h"
#include "platform/shell/moved_files.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

namespace {
// Pauses loading in the background and rescanning of folders during an operation.
class QuietTime {
public:
    QuietTime(CAppContext& context, KpxContext core, bool pausesLoading)
        : context(context)
        , core(core)
        , pausesLoading(pausesLoading) {
        if (pausesLoading) context.PauseBackground(true);
        KpxContextFolderRescan(core, false);
    }
    ~QuietTime() {
        KpxContextFolderRescan(core, true);
        if (pausesLoading) context.PauseBackground(false);
    }
    QuietTime(const QuietTime&) = delete;
    QuietTime& operator=(const QuietTime&) = delete;

private:
    CAppContext& context;
    const KpxContext core;
    const bool pausesLoading;
};

// Sorted by what matters most. Only cancelling also prevents the steps that follow.
enum class Ending { Done, Incomplete, Cancelled };

Ending endingOf(bool isDone) { return isDone ? Ending::Done : Ending::Incomplete; }

Ending inTurn(std::initializer_list<std::function<Ending()>> steps) {
    Ending all = Ending::Done;
    for (const auto& step : steps)
        if (all != Ending::Cancelled) all = std::max(all, step());
    return all;
}

bool deletes(FileAction action) {
    constexpr FileAction deleting[] = {FileAction::Trash, FileAction::TrashLinked, FileAction::TrashPages,
                                       FileAction::DeleteForGood};
    return std::ranges::find(deleting, action) != std::end(deleting);
}

SHFILEOPSTRUCT describe(HWND owner, const std::string& target, const std::vector<std::string>& sources,
                        FileAction action) {
    SHFILEOPSTRUCT operation{.hwnd = owner, .pFrom = sources};
    if (!deletes(action)) operation.pTo = {target};
    switch (action) {
    case FileAction::Move: operation.wFunc = FO_MOVE; break;
    case FileAction::Rename: operation.wFunc = FO_RENAME; break;
    case FileAction::Trash:
    case FileAction::TrashLinked:
    case FileAction::TrashPages:
    case FileAction::DeleteForGood: operation.wFunc = FO_DELETE; break;
    default: operation.wFunc = FO_COPY; break;
    }
    if (action != FileAction::DeleteForGood) operation.fFlags |= FOF_ALLOWUNDO;
    if (action == FileAction::TrashLinked) operation.warning = GetAppText(KPX5Res_ids::NotOnlyTheLink);
    if (action == FileAction::TrashPages) operation.warning = GetAppText(KPX5Res_ids::NotOnlyThePage);
    if (action == FileAction::Copy) operation.fFlags |= FOF_RENAMEONCOLLISION;
    if (!owner) operation.fFlags |= FOF_NOERRORUI | FOF_NOCONFIRMATION | FOF_SILENT;
    return operation;
}

void showResult(KpxContext core, const std::string& target, const std::vector<std::string>& sources) {
    std::set<std::string> changed;
    for (const std::string& source : sources)
        changed.insert(path::parent(source));
    if (!target.empty()) changed.insert({target, path::parent(target)});
    for (const std::string& folder : changed)
        KpxFolderForceRescanFromPath(core, folder.c_str());
}

void follow(CAppContext& context, const std::vector<MovedFile>& moved) {
    if (moved.empty()) return;
    const MovedFiles places(moved);
    context.FollowMovedFolders(places);
    FollowInFavorites(places);
    context.GetEditorList().forEach([&](EditorPane* editor) { editor->FollowFile(places); });
    const std::vector<std::string> albums = FoldersOfAlbums(context);
    KpxUtilFollowInAlbums(&albums, &moved);
}

// Albums and favourites know files in the trash by their original paths, so restored files are added with these.
std::vector<MovedFile> placesKnownBefore(const SHFILEOPSTRUCT& done) {
    std::vector<MovedFile> moved = done.moved;
    for (const TrashedFile& thrown : done.wereThrown) {
        const auto way = std::ranges::find(done.moved, thrown.stored, &MovedFile::from);
        if (way != done.moved.end() && !isInTrash(way->to) && !fileInfo(thrown.original))
            moved.push_back({thrown.original, way->to});
    }
    return moved;
}

Ending run(CAppContext& context, SHFILEOPSTRUCT& operation, const std::string& target) {
    const KpxContext core = GetApplicationState().cache;
    Ending ending = Ending::Done;
    {
        const WorkScope modal(operation.hwnd);
        const QuietTime quiet(context, core, operation.wFunc != FO_COPY);
        ending = endingOf(RunWithSideFiles(operation) == 0 && !operation.fAnyOperationsAborted);
        if (operation.wasCancelled) ending = Ending::Cancelled;
    }
    if (operation.wFunc != FO_COPY) follow(context, placesKnownBefore(operation));
    showResult(core, target, operation.pFrom);
    if (!operation.trashed.empty()) ShowTrash();
    return ending;
}

// Moves files to the trash as a deletion does, so that their original paths are recorded and they can be restored.
// Files that are already there stay.
bool throwAway(CAppContext& context, HWND owner, std::vector<std::string> files) {
    std::erase_if(files, isInTrash);
    return files.empty() || DoFileOperation(context, owner, {}, files, FileAction::Trash);
}

Ending makeLinks(CAppContext& context, HWND owner, const std::string& folder, const std::vector<std::string>& targets) {
    if (targets.empty()) return Ending::Done;
    const KpxContext core = GetApplicationState().cache;
    const auto made = std::make_shared<std::atomic<size_t>>(0);
    bool isGivenUp = false;
    {
        const QuietTime quiet(context, core, false);
        isGivenUp = !WorkPatiently(owner,
                                   {.caption = GetAppText(KPX5Res_ids::LinksTitle),
                                    .status = GetAppText(KPX5Res_ids::MakingLinks),
                                    .percent = [&] { return int(*made * 100 / targets.size()); }},
                                   [made, folder, targets](const std::stop_token& stop) {
                                       while (*made < targets.size() && !stop.stop_requested() &&
                                              KpxUtilCreateSingleLink(nullptr, folder.c_str(), targets[*made].c_str()))
                                           ++*made;
                                   });
    }
    showResult(core, folder, {}); // also after a failure, since some links may have been made
    if (isGivenUp) return Ending::Cancelled;
    if (owner && *made < targets.size()) AppMessageBoxId(owner, KPX5Res_ids::LinksNotMade, MB_OK | MB_ICONERROR);
    return endingOf(*made == targets.size());
}

bool isLink(const std::string& file) { return path::hasExtension(file, ".lnk"); }

// Returns what a search result leads to, and other files themselves.
std::string foundFile(CAppContext& context, const std::string& file) {
    const std::string results = context.GetSearchResultsFolder(false);
    const bool isResult = isLink(file) && !results.empty() && path::isWithin(file, results);
    const auto link = isResult ? readShellLink(file) : std::nullopt;
    return link ? link->target : file;
}

// Telephones are network disks for the system, but their paths name the protocol.
bool isOnTelephone(const std::string& file) {
    constexpr std::string_view protocols[] = {"/mtp:", "/gphoto2:", "/afc:"};
    return std::ranges::any_of(protocols, [&](auto protocol) { return file.find(protocol) != file.npos; });
}

// Finds what lies on cards and telephones, except for the album's own card.
class Cards {
public:
    explicit Cards(std::string album)
        : album(std::move(album)) {}
    bool hold(const std::string& file) {
        const auto [known, isNew] = folders.try_emplace(path::parent(file));
        if (isNew) known->second = isOnCard(file);
        return known->second;
    }

private:
    bool isOnCard(const std::string& file) const {
        // If the card was taken out, copying tells that, whereas a dead link would be made without a word.
        if (isOnTelephone(file) || lacksDisk(file)) return true;
        if (!silent.empty() && leadsBelowAny(file, silent)) return false;
        const std::string folder = folderExists(file) ? file : path::parent(file); // the file may be missing
        return GetDriveType(folder) == DRIVE_REMOVABLE && !path::sameVolume(folder, album);
    }

    const std::string album;
    const std::vector<std::string> silent = silentMounts(); // any access to these would block the window
    std::map<std::string, bool> folders;                    // there can be many files on a slow disk
};

// Links to a card would lead nowhere once it is emptied. So its files are copied beside the album, which gets links to
// the copies, also if the user has cancelled the rest. A search finds folders as well as pictures in them. These are
// copied only once, with their folder.
Ending linkCopies(CAppContext& context, HWND owner, const std::string& album, const std::vector<std::string>& files) {
    if (files.empty()) return Ending::Done;
    const std::set<std::string> chosen(files.begin(), files.end());
    const auto comesWithFolder = [&](const std::string& file) {
        std::string folder = path::parent(file);
        while (!folder.empty() && !path::isRoot(folder) && !chosen.contains(folder))
            folder = path::parent(folder);
        return chosen.contains(folder);
    };
    std::vector<std::string> whole = files;
    std::erase_if(whole, comesWithFolder);
    const std::string beside = path::parent(album);
    SHFILEOPSTRUCT operation = describe(owner, beside, whole, FileAction::Copy);
    const Ending copied = run(context, operation, beside);
    const MovedFiles places(operation.brought);
    std::vector<std::string> copies;
    for (const std::string& file : files)
        if (const auto copy = places.find(file); copy && fileInfo(*copy)) copies.push_back(*copy);
    return std::max(copied, makeLinks(context, owner, album, copies));
}

Ending putIntoAlbum(CAppContext& context, HWND owner, const std::string& album,
                    const std::vector<std::string>& sources) {
    Cards cards(album);
    std::vector<std::string> copied, linked;
    for (const std::string& source : sources) {
        std::string file = foundFile(context, source);
        if (cards.hold(file) && !isOnTelephone(file)) file = resolveShellLink(file).value_or(file);
        (cards.hold(file) ? copied : linked).push_back(file);
    }
    return inTurn({[&] { return linkCopies(context, owner, album, copied); },
                   [&] { return makeLinks(context, owner, album, linked); }});
}

Ending bringEach(CAppContext& context, HWND owner, const std::vector<std::string>& sources,
                 const std::vector<std::string>& targets, FileAction action,
                 std::vector<MovedFile>* arrived = nullptr) {
    Ending ending = Ending::Done;
    std::vector<size_t> left(sources.size());
    std::iota(left.begin(), left.end(), 0);
    // An operation gives each file one place. If several links lead to a picture, the others need further operations.
    while (!left.empty() && ending != Ending::Cancelled) {
        std::set<std::string> known;
        std::vector<std::string> from, to;
        std::erase_if(left, [&](size_t i) {
            if (!known.insert(sources[i]).second) return false;
            from.push_back(sources[i]);
            to.push_back(targets[i]);
            return true;
        });
        SHFILEOPSTRUCT operation = describe(owner, {}, from, action);
        operation.pTo = to;
        operation.fFlags |= FOF_MULTIDESTFILES | FOF_RENAMEONCOLLISION;
        ending = std::max(ending, run(context, operation, path::parent(to[0])));
        if (arrived) std::ranges::copy(operation.brought, std::back_inserter(*arrived));
        const MovedFiles brought(operation.brought);
        std::erase_if(left, [&](size_t i) { return !brought.find(sources[i]); }); // the user was told of these
    }
    return ending;
}

Ending tellOfSilentDisks(HWND owner, const std::vector<std::string>& files) {
    std::vector<std::string> lines;
    for (const std::string& file : files)
        lines.push_back(displayText(path::fileName(file)));
    if (owner && !lines.empty()) AppMessageBox(owner, FailureList(GetAppText(KPX5Res_ids::FilesOutOfReach), lines));
    return endingOf(files.empty());
}

// Offers to move raw files along, since those that stay alone look like leftovers, and a filter may hide them. Many
// users keep them apart, so this asks once for each pair of folders. Returns false if the user has cancelled.
bool addRawFiles(HWND owner, const std::string& target, std::vector<std::string>& files) {
    static std::map<std::pair<std::string, std::string>, bool> answers; // by the folders that files leave and enter
    std::vector<std::string> pictures = files;
    std::erase_if(pictures, [&](const std::string& file) {
        return !IsFromCamera(file) || liesInTrash(file) || path::parent(file) == target;
    });
    const auto beside = std::make_shared<std::vector<std::string>>();
    const auto look = [beside, pictures, chosen = std::set<std::string>(files.begin(), files.end())](auto&) {
        *beside = RawFilesBeside(pictures);
        std::erase_if(*beside, [&](const std::string& file) { return chosen.contains(file); });
    };
    const LongWait wait{.caption = GetAppText(KPX5Res_ids::MoveToTitle),
                        .status = GetAppText(KPX5Res_ids::LookingBeside)};
    if (!WorkPatiently(owner, wait, look)) return false;
    std::vector<std::string> names;
    for (const std::string& file : *beside)
        if (!answers.contains({path::parent(file), target})) names.push_back(displayText(path::fileName(file)));
    const std::string question = FailureList(GetAppText(KPX5Res_ids::MoveRawFilesToo), names);
    const int answer = names.empty() ? IDNO : AppMessageBox(owner, question, MB_YESNOCANCEL | MB_ICONQUESTION);
    if (answer == IDCANCEL) return false;
    for (const std::string& file : *beside)
        if (answers.try_emplace({path::parent(file), target}, answer == IDYES).first->second) files.push_back(file);
    return true;
}

Ending perform(CAppContext& context, HWND owner, const std::string& target, const std::vector<std::string>& sources,
               FileAction action) {
    if (sources.empty() || deletes(action) != target.empty()) return Ending::Incomplete;
    if (!deletes(action) && action != FileAction::Rename && IsTrash(target))
        return endingOf(action == FileAction::Move ? throwAway(context, owner, sources)
                                                   // Shows that the trash isn't writable.
                                                   : owner && CheckFolderWritable(target, owner));
    if (action == FileAction::Link)
        return IsAlbum(target) ? putIntoAlbum(context, owner, target, sources)
                               : makeLinks(context, owner, target, sources);
    const bool brings = action == FileAction::Copy || action == FileAction::Move;
    std::vector<std::string> files = sources;
    const AlbumPictures pictures =
        brings && !IsAlbum(target) ? TakePicturesOfAlbums(context, files, target, action) : AlbumPictures();
    const auto copyPictures = [&] {
        return bringEach(context, owner, pictures.sources, pictures.targets, FileAction::Copy);
    };
    const auto doRest = [&] {
        if (files.empty()) return Ending::Done;
        if (owner && action == FileAction::Move && !addRawFiles(owner, target, files)) return Ending::Cancelled;
        SHFILEOPSTRUCT operation = describe(owner, target, files, action);
        // Users may take albums for copies, and delete the folder where they have sorted the pictures from.
        if (owner && deletes(action) && operation.warning.empty()) {
            const std::optional<UINT> warning = WarningFromAlbums(context, owner, files);
            if (!warning) return Ending::Cancelled;
            if (*warning) operation.warning = GetAppText(*warning);
        }
        return run(context, operation, target);
    };
    const auto tell = [&] { return tellOfSilentDisks(owner, pictures.outOfReach); };
    return inTurn({copyPictures, doRest, tell});
}
} // namespace

void ShowTrash() { KpxFolderForceRescanFromPath(GetApplicationState().cache, homeFolder().c_str()); }

bool DoFileOperation(CAppContext& context, HWND owner, const std::string& target,
                     const std::vector<std::string>& sources, FileAction action) {
    return perform(context, owner, target, sources, action) == Ending::Done;
}

bool BringFilesTo(CAppContext& context, HWND owner, const std::vector<std::string>& sources,
                  const std::vector<std::string>& targets, FileAction action, std::vector<MovedFile>& arrived) {
    return !sources.empty() && sources.size() == targets.size() &&
           bringEach(context, owner, sources, targets, action, &arrived) == Ending::Done;
}

void FollowMovedFiles(CAppContext& context, HWND owner, const std::vector<MovedFile>& moved,
                      const ReplacedPictures& replaced) {
    TakeSideFilesAlong(owner, FO_MOVE, moved, replaced);
    follow(context, moved);
}

std::string MakeNewFolder(HWND owner, const std::string& parent, UINT proposedNameId, KpxNewFolderMode mode) {
    std::string name;
    const std::string proposed = GetAppText(proposedNameId);
    if (!KpxUtilCreateNewFolder(GetApplicationState().cache, parent.c_str(), &name, proposed.c_str(), mode))
        AppMessageBox(owner, formatText(GetAppText(KPX5Res_ids::FolderNotMade), {displayText(path::fileName(parent))}));
    return name;
}

// ---- into a folder chosen by the user -------------------------------------------------------------------------------

namespace {
// Albums get links instead of files, as with drag and drop, since deleting an album's entries mustn't delete pictures.
// Links from other albums are copied or moved themselves, except for search results that lead to a card.
bool bringTo(CAppContext& context, HWND owner, const std::string& folder, std::vector<std::string> files,
             FileAction action) {
    Cards cards(folder);
    const auto isEntry = [&](const std::string& file) {
        const std::string found = foundFile(context, file);
        return isLink(file) && (found == file || !cards.hold(found));
    };
    const auto rest = IsAlbum(folder) ? std::ranges::stable_partition(files, isEntry).begin() : files.end();
    const std::vector<std::string> linked(rest, files.end());
    files.erase(rest, files.end());
    const auto bring = [&](const std::vector<std::string>& part, FileAction how) {
        return part.empty() ? Ending::Done : perform(context, owner, folder, part, how);
    };
    const auto bringFiles = [&] { return bring(files, action); };
    const auto bringLinks = [&] { return bring(linked, FileAction::Link); };
    return inTurn({bringFiles, bringLinks}) == Ending::Done;
}
} // namespace

// ---- the clipboard --------------------------------------------------------------------------------------------------

namespace {
bool wereCut(IDataObject& files) {
    return NumberIn(files, RegisterClipboardFormat("Preferred DropEffect")) == DROPEFFECT_MOVE;
}
} // namespace

bool CanPasteFiles(const std::string& folder, PasteAs how) {
    if (folder.empty() || !IsClipboardFormatAvailable(CF_HDROP)) return false;
    if (!IsTrash(folder)) return true;
    Holder<IDataObject> data;
    return how == PasteAs::Files && SUCCEEDED(OleGetClipboard(data.out())) && wereCut(*data);
}

bool PasteFilesToPath(CAppContext& context, HWND owner, const std::string& folder, PasteAs how) {
    Holder<IDataObject> data;
    if (folder.empty() || FAILED(OleGetClipboard(data.out()))) return false;
    const std::vector<std::string> files = FilesIn(*data);
    const bool moves = wereCut(*data) && !WantsOnlyCopies(context, folder, files);
    const FileAction action = how == PasteAs::Links ? FileAction::Link : moves ? FileAction::Move : FileAction::Copy;
    if (files.empty() || !bringTo(context, owner, folder, files, action)) return false;
    const auto isThere = [](const std::string& file) { return fileExists(file) || folderExists(file); };
    // The originals stay if an album got links to them, and albums keep their entries.
    if (action != FileAction::Move || std::ranges::any_of(files, isThere)) return true;
    PutNumber(*data, RegisterClipboardFormat("Paste Succeeded"), DROPEFFECT_MOVE);
    Holder<IDataObject> now; // another program may have changed the clipboard meanwhile
    if (SUCCEEDED(OleGetClipboard(now.out())) && FilesIn(*now) == files) OleSetClipboard(nullptr);
    return true;
}

void CopyOrMoveToChosen(CAppContext& context, HWND owner, const std::vector<std::string>& sources, std::string path,
                        FileAction action) {
    const UINT title = action == FileAction::Copy ? KPX5Res_ids::CopyToTitle : KPX5Res_ids::MoveToTitle;
    const auto thrown = sources.empty() ? std::nullopt : findInTrash(sources[0]);
    if (thrown) path = path::parent(thrown->original); // most files are restored to their original folder
    if (!sources.empty() && BrowseForFolder(owner, title, path)) bringTo(context, owner, path, sources, action);
}
