/*
 * Turns paths into a flat list of upload entries with unique names on the server. Collector::add
 * decides what each path is; for a folder it goes through addFolder and addContent back to itself,
 * so the list grows in depth-first order. All entries of one collection share the set of taken
 * names. A stop request ends the reading of folders early and leaves a partial list.
 */
#include "photo_browser/transfer/upload_list.h"

#include <fmt/format.h>

#include <algorithm>
#include <cerrno>
#include <set>

#include "browser_core/folders.h"
#include "platform/base/file.h"
#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/companions.h"
#include "platform/shell/trash.h"

namespace {
// Files from several folders can have the same name and would replace each other on the server, so a number is added.
std::string freeName(const std::string& name, std::set<std::string>& taken) {
    // insert() fails for a name that is already taken. A second "a.jpg" becomes "a (2).jpg" and a
    // third "a (3).jpg".
    std::string free = name;
    for (int number = 2; !taken.insert(free).second; ++number)
        free = fmt::format("{} ({}){}", name.substr(0, name.size() - path::extension(name).size()), number,
                           path::extension(name));
    return free;
}

// Only what the browser shows: phones keep deleted pictures under hidden names, and the suite's own files still name
// deleted pictures. Web servers need files such as ".htaccess", which protect folders. Backups contain camera data that
// the user may have removed from pictures for privacy.
bool isSent(std::string_view name) {
    const bool isUnseen = isNeverShown(name) && !name.starts_with(".ht");
    return !isUnseen && !path::hasExtension(name, cameraDataBackupEnding);
}

// Serves a single collection. It keeps references to the links and the stop token, so both must
// outlive it.
class Collector {
public:
    Collector(FolderContent content, const FollowedLinks& links, const std::stop_token& stop)
        : content(content)
        , links(links)
        , stop(stop) {}
    std::vector<FtpUploadEntry> entries;

    void addOwn(const std::string& path, const std::string& remoteName) {
        add(path, remoteName, links.own == FollowedLinks::Chosen || areFollowedIn(path::parent(path)));
    }

    // Returns false if the folder can't be read.
    bool addContent(const std::string& folder, const std::string& remoteName) {
        std::vector<std::string> names;
        const auto listed = forEachEntry(folder, [&](const char* name, EntryKind kind) {
            if (kind != EntryKind::Other && isSent(name)) names.emplace_back(name);
        });
        // Sorting makes the order independent of the file system, and with it which of two equal
        // names gets the number.
        std::ranges::sort(names, [](const auto& a, const auto& b) { return compareNoCase(a, b) < 0; });
        const bool areFollowed = areFollowedIn(folder);
        for (const std::string& name : names) {
            if (stop.stop_requested()) break;
            const std::string path = path::join(folder, name);
            if (isTrashFolder(path)) continue;
            // Links to folders aren't followed, since they may lead to a parent.
            add(path, remoteName + "/" + name, areFollowed && !folderExists(path));
        }
        return bool(listed);
    }

private:
    // Both sides are normalized, so different spellings of a path match. With "C:/Albums" among
    // the folders, "C:/Albums/2024" matches as well; among the albums, only "C:/Albums" itself
    // does.
    bool areFollowedIn(const std::string& folder) const {
        const std::string place = path::normalized(folder);
        const auto isPlace = [&](const std::string& each) { return path::normalized(each) == place; };
        return std::ranges::any_of(links.albums, isPlace) ||
               std::ranges::any_of(links.folders, [&](const std::string& each) {
                   return !each.empty() && path::isWithin(place, path::normalized(each));
               });
    }
    // The order of the tests matters. Links that aren't followed come first, or a link to a folder
    // would be treated as a folder and its content listed. An unfollowed shortcut goes to addLink
    // only if its target is missing, and is otherwise sent as a plain file. A path that no longer
    // exists is left out.
    void add(const std::string& path, const std::string& remoteName, bool isFollowed) {
        const auto info = fileInfo(path);
        if (info && !isFollowed && info->attributes & FILE_ATTRIBUTE_REPARSE_POINT)
            entries.push_back({FtpUploadEntry::UnsentLink, path, remoteName, 0});
        else if (info && info->isFolder())
            addFolder(path, remoteName);
        else if (info && isLinkFile(path) && (isFollowed || !FileSentForLink(path)))
            addLink(path, remoteName);
        else if (info || info.error().code != ENOENT) // for files that can't be read, the upload asks the user
            entries.push_back({FtpUploadEntry::File, path, freeName(remoteName, taken), info ? info->size : 0});
    }
    void addLink(const std::string& path, const std::string& remoteName) {
        // The target is sent with the link's name.
        const auto target = FileSentForLink(path);
        // Nothing will be sent, so the name isn't reserved and stays free for another file.
        if (!target) return void(entries.push_back({FtpUploadEntry::UnsentLink, path, remoteName, 0}));
        const std::string name = path::join(path::parent(remoteName), nameForCopy(path, *target));
        // The size is the target's, not the link's. It is 0 if the target is a folder or can't be
        // examined.
        const auto sent = fileInfo(*target);
        entries.push_back(
            {FtpUploadEntry::Link, path, freeName(name, taken), sent && !sent->isFolder() ? sent->size : 0});
    }
    void addFolder(const std::string& path, const std::string& wantedName) {
        // An index, since addContent appends to the same vector and may move its elements, which
        // would invalidate a reference.
        const size_t at = entries.size();
        // The content is listed below the free name: if "Trip" is taken, its files go to "Trip
        // (2)/".
        const std::string remoteName = freeName(wantedName, taken);
        entries.push_back({FtpUploadEntry::Folder, path::withSeparator(path), remoteName, 0});
        if (content == FolderContent::With && !addContent(path, remoteName))
            entries[at].kind = FtpUploadEntry::ClosedFolder;
    }

    const FolderContent content;
    const FollowedLinks& links;
    const std::stop_token& stop;
    std::set<std::string> taken; // names on the server
};

std::string remoteNameOf(const std::string& path, const std::string& baseFolder) {
    // With the base "C:/p", "C:/p/sub/a.jpg" becomes "sub/a.jpg". The base folder itself must be
    // excluded: it is shorter than its form with a separator, so substr would throw.
    const bool isInside = !baseFolder.empty() && path != baseFolder && path::isWithin(path, baseFolder);
    return isInside ? path.substr(path::withSeparator(baseFolder).size()) : path::fileName(path);
}

} // namespace

std::optional<std::string> FileSentForLink(const std::string& link) {
    // If there is no target, readShellLink tells the two cases apart: a readable shortcut has lost
    // its target, and anything else is sent as the file itself.
    if (auto target = resolveShellLink(link)) return target;
    return readShellLink(link) ? std::nullopt : std::optional(link);
}

std::vector<FtpUploadEntry> CollectUpload(const std::vector<std::string>& paths, const std::string& baseFolder,
                                          FolderContent content, const FollowedLinks& links,
                                          const std::stop_token& stop) {
    const std::string base = baseFolder.empty() ? "" : path::normalized(baseFolder);
    Collector collector(content, links, stop);
    for (const std::string& each : paths) {
        const std::string path = path::normalized(each);
        collector.addOwn(path, remoteNameOf(path, base));
    }
    // A member isn't moved automatically on return; without std::move the list would be copied.
    return std::move(collector.entries);
}

std::optional<std::vector<FtpUploadEntry>> CollectClosedFolder(const FtpUploadEntry& folder, const FollowedLinks& links,
                                                               const std::stop_token& stop) {
    // Starts with no taken names, so the folder keeps the remote name that the first collection
    // gave it. The result holds only the content, not an entry for the folder.
    Collector collector(FolderContent::With, links, stop);
    if (!collector.addContent(folder.path, folder.remoteName)) return {};
    return std::move(collector.entries);
}
