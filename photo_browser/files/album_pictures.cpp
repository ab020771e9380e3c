/*
 * Decides what happens to links and pictures when files are copied, moved or deleted around
 * albums. Before a transfer, the list of files is gone through once: entries and folders that need
 * special treatment are taken out, and a Collector gathers source and target paths for them, while
 * the rest stays for the ordinary operation. Before a deletion, the albums are searched under a
 * wait that the user can cancel, and the result is a text to show.
 */
#include "photo_browser/files/album_pictures.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <memory>
#include <set>

#include "KPX5Res_files_ids.h"
#include "browser_core/folders.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/long_wait.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/files/side_files.h"
#include "platform/base/file.h"
#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/file_operation.h"
#include "platform/shell/moved_files.h"
#include "platform/shell/server_list.h"
#include "platform/shell/volumes.h"

namespace {
bool isLink(const std::string& file) { return path::hasExtension(file, ".lnk"); }

// A link that can't be resolved counts as not leading to a file.
bool leadsToFile(const std::string& link) {
    const auto target = resolveShellLink(link);
    return target && !folderExists(*target);
}

// Whether the albums have links to these files or into these folders, except for albums that lie there themselves.
bool showAny(const std::string& albums, const MovedFiles& files, const std::stop_token& stop) {
    bool isFound = false;
    (void)forEachEntry(albums, [&](const char* name, EntryKind kind) {
        const std::string file = path::join(albums, name);
        // The callback has no way to end the enumeration, so the remaining entries are passed
        // over.
        if (isFound || stop.stop_requested()) return;
        // An album that is itself among the files isn't searched, since its links go with it.
        if (kind == EntryKind::Folder) isFound = !files.find(file) && showAny(file, files, stop);
        const auto link = isLink(file) ? readShellLink(file) : std::nullopt;
        isFound |= link && files.find(link->target);
    });
    return isFound;
}

bool holdsPictures(const std::string& folder, const std::stop_token& stop) {
    bool isFound = false;
    (void)forEachEntry(folder, [&](const char* name, EntryKind kind) {
        if (isFound || stop.stop_requested() || isSideFile(name)) return; // each album has an icon
        if (kind == EntryKind::Folder) isFound = holdsPictures(path::join(folder, name), stop);
        isFound |= kind == EntryKind::File && IsPictureOrFilm(name);
    });
    return isFound;
}

class Collector {
public:
    AlbumPictures pictures;

    // Any access to such a file would block the window.
    bool isOutOfReach(const std::string& file) {
        // Compares paths with the list of silent disks. Callers must ask this before they resolve
        // a link or list a folder.
        if (silent.empty() || !leadsBelowAny(file, silent)) return false;
        pictures.outOfReach.push_back(isLink(file) ? path::withExtension(file, "") : file);
        return true;
    }
    void addPicture(const std::string& entry, const std::string& folder) {
        // The picture is the resolved target, else the target given here, else the entry itself.
        const auto link = readShellLink(entry);
        // If the picture is missing, the operation reports that.
        const std::string picture = resolveShellLink(entry).value_or(link ? link->target : entry);
        // Both lists grow together: sources[i] is copied to targets[i].
        pictures.sources.push_back(picture);
        pictures.targets.push_back(path::join(folder, nameForCopy(entry, picture)));
    }
    // Rebuilds the tree under `folder`, calling itself for each folder inside. Links are replaced
    // by their pictures, and other files keep their names.
    void addAlbum(const std::string& album, const std::string& folder) {
        (void)createFolders(folder); // if this fails, so does copying the pictures, which reports it
        // Ordinary folders among albums keep their own order.
        const bool hasLinks = IsAlbum(album);
        (void)forEachEntry(album, [&](const char* name, EntryKind kind) {
            const std::string file = path::join(album, name);
            // The reach is checked before the next lines, which would resolve the link and so
            // touch its disk.
            if ((hasLinks && isSideFile(name)) || isOutOfReach(file)) return;
            if (kind == EntryKind::Folder) return addAlbum(file, path::join(folder, name));
            // A .lnk file is always treated as a picture's entry, but a symbolic link only if it
            // leads to a file. Otherwise it is added below like an ordinary file.
            if (isLink(file) || (kind == EntryKind::Link && leadsToFile(file))) return addPicture(file, folder);
            pictures.sources.push_back(file);
            pictures.targets.push_back(path::join(folder, name));
        });
    }

private:
    // Listed once for each Collector, so that one operation judges all its files alike.
    const std::vector<std::string> silent = silentMounts();
};
} // namespace

bool IsAlbum(const std::string& path) {
    const KpxFolder folder = KpxFolderOpenFromPath(GetApplicationState().cache, path.c_str());
    const bool result = KpxFolderIsAlbum(folder, nullptr);
    KpxFolderClose(folder, false);
    return result;
}

// The extension is tested first, so that the folder is only opened for links.
bool IsAlbumEntry(const std::string& file) { return isLink(file) && IsAlbum(path::parent(file)); }

std::vector<std::string> FoldersOfAlbums(CAppContext& context) {
    return {context.GetAlbumsFolder(false), context.GetSearchResultsFolder(false)};
}

bool HoldsAlbums(CAppContext& context, const std::string& folder) {
    const auto holds = [&](const std::string& own) {
        // The suite's folder can be an empty path, which must not be compared. Normalizing both
        // sides lets different spellings of a path match.
        return !own.empty() && path::isWithin(path::normalized(folder), path::normalized(own));
    };
    return std::ranges::any_of(FoldersOfAlbums(context), holds) || IsAlbum(folder);
}

std::optional<UINT> WarningFromAlbums(CAppContext& context, HWND owner, const std::vector<std::string>& files) {
    // The search owns what it uses: it shares this result and has copies of the list and the path.
    // Nothing is left dangling if it outlasts this call.
    const auto warning = std::make_shared<std::atomic<UINT>>(0);
    const auto search = [warning, files, albums = context.GetAlbumsFolder(false)](const std::stop_token& stop) {
        if (albums.empty() || isOutOfReach(albums)) return;
        const std::string folder = path::normalized(albums);
        std::vector<MovedFile> searched;
        for (const std::string& file : files) {
            if (stop.stop_requested()) return;
            // Deleting a link leaves its picture alone, so links need no warning.
            if (isLink(file) || isInTrash(file)) continue;
            const bool liesAmongAlbums = path::isWithin(file, folder);
            // This warning takes precedence: it ends the search at once, before the albums are
            // searched for links.
            if (liesAmongAlbums && holdsPictures(file, stop)) {
                *warning = KPX5Res_ids::NotOnlyLinks;
                return;
            }
            // A single picture outside the albums' folder leaves `searched` empty, so the slow
            // search is skipped. Two pictures, or one folder, are searched for. Each path is
            // entered as moved to itself, because only the lookup in MovedFiles is needed.
            if (files.size() > 1 || liesAmongAlbums || folderExists(file)) searched.push_back({file, file});
        }
        if (!searched.empty() && showAny(albums, MovedFiles(searched), stop)) *warning = KPX5Res_ids::ShownInAlbums;
    };
    const LongWait wait{.caption = GetAppText(KPX5Res_ids::LinksTitle),
                        .status = GetAppText(KPX5Res_ids::LookingInAlbums)};
    return WorkPatiently(owner, wait, search) ? std::optional<UINT>(*warning) : std::nullopt;
}

bool WantsOnlyCopies(CAppContext& context, const std::string& folder, const std::vector<std::string>& files) {
    const std::string albums = context.GetAlbumsFolder(false), target = path::normalized(folder);
    const auto isFromElsewhere = [&](const std::string& file) {
        // isOutOfReach(): any access to such a file would block the window.
        return path::parent(file) != target && !isOutOfReach(file) && !isInTrash(file) && !folderExists(file);
    };
    // The files are examined last, and only if the target is the albums' folder itself. An album
    // inside it doesn't count.
    return !albums.empty() && target == path::normalized(albums) && std::ranges::any_of(files, isFromElsewhere);
}

AlbumPictures TakePicturesOfAlbums(CAppContext& context, std::vector<std::string>& files, const std::string& folder,
                                   FileAction action) {
    Collector collector;
    // If copies leave the albums, folders of albums are turned into folders of pictures even on
    // the same disk.
    const bool isCopied = action == FileAction::Copy, leavesAlbums = isCopied && !HoldsAlbums(context, folder);
    // Each source folder is examined once, since it can contain many of the files and be on a slow disk.
    struct Source {
        bool isAlbum;
        std::set<std::string> folders; // if albums among them become folders of pictures
        std::set<std::string> links;   // symbolic ones, if they are copied
    };
    std::map<std::string, Source> sources;
    // Only these names matter when a source folder is listed; it may contain thousands of others.
    std::set<std::string> names;
    for (const std::string& file : files)
        names.insert(path::fileName(file));
    // Examines a folder on the first call for it and afterwards answers from the map. Adding to a
    // std::map doesn't move its elements, so the returned reference stays valid.
    const auto sourceOf = [&](const std::string& file) -> const Source& {
        const std::string place = path::parent(file);
        const auto [known, isNew] = sources.try_emplace(place);
        Source& source = known->second;
        if (isNew) source.isAlbum = IsAlbum(place);
        // Copying within one folder doesn't count as elsewhere, so a duplicated folder of albums
        // keeps its links. `isNew` comes first to spare known folders further access.
        const bool isElsewhere =
            isNew && (!path::sameVolume(place, folder) || (leavesAlbums && !path::sameFile(place, folder)));
        if (isElsewhere || (isNew && isCopied)) {
            // With more names than ServerList::mostQuestions, one listing replaces single
            // questions. Otherwise the list stays empty and each kind is found through `asked`.
            const ServerList listed = names.size() > ServerList::mostQuestions ? ServerList(place) : ServerList();
            (void)forEachEntry(place, [&](const char* name, AskedKind asked) {
                if (!names.contains(name)) return; // a server would be asked about every picture
                const std::string path = path::join(place, name);
                const bool isFile = listed.contains(path) && !listed.info(path)->isFolder();
                const EntryKind kind = isFile ? EntryKind::File : EntryKind(asked);
                if (isElsewhere && kind == EntryKind::Folder) source.folders.insert(name);
                if (isCopied && kind == EntryKind::Link) source.links.insert(name);
            });
        }
        return source;
    };
    // True removes the file from the list. The reach must be tested first, since sourceOf() reads
    // the folder the file is in.
    std::erase_if(files, [&](const std::string& file) {
        if (collector.isOutOfReach(file)) return true;
        const std::string name = path::fileName(file);
        const Source& source = sourceOf(file);
        // Entries of albums are replaced by their pictures whatever the action and the target disk
        // are. The sets in `source` only matter for folders and symbolic links.
        const bool isEntry = source.isAlbum && isLink(file);
        const bool isPicture = isEntry || (source.links.contains(name) && leadsToFile(file));
        // Copying a folder into itself would never end. The ordinary operation refuses it.
        const bool isAlbum = source.folders.contains(name) && HoldsAlbums(context, file) &&
                             !path::isWithin(realPath(folder), realPath(file));
        if (isPicture) collector.addPicture(file, folder);
        // A free name keeps the album from being merged into an existing folder of the same name.
        if (isAlbum) collector.addAlbum(file, freeNameBeside(path::join(folder, name)));
        return isPicture || isAlbum;
    });
    // A member isn't moved by a plain return; the lists would be copied.
    return std::move(collector.pictures);
}
