/*
 * Collects what servers tell about whole folders, so that many files need one question for each
 * folder rather than one each. The first constructor makes sure that a question only reaches the
 * desktop's service for places below the desktop's mounts, and leaves the work to the second. That
 * one lists the folder itself or, if this yields nothing, the folders its links lead into. info()
 * and target() look into the resulting maps and turn to the file system for the rest, so an empty
 * list costs time but changes no answer.
 */
#include "platform/shell/server_list.h"

#include <algorithm>
#include <set>

#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/base/time.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/desktop_service.h"
#include "platform/shell/volumes.h"

namespace {
std::vector<std::string> mountsOfDesktop() {
    std::vector<std::string> places;
    for (const Mount& mount : mounts())
        if (mount.fileSystem == "fuse.gvfsd-fuse") places.push_back(mount.path);
    return places;
}

// As fileInfo() describes the same file. These mounts have no extended attributes, and no times of creation.
FileInfo infoOf(const ServerEntry& entry) {
    FileInfo info;
    info.name = entry.name;
    if (entry.name.starts_with('.')) info.attributes |= FILE_ATTRIBUTE_HIDDEN;
    if (entry.isFolder) info.attributes |= FILE_ATTRIBUTE_DIRECTORY;
    // A folder without write permission isn't marked, only files are.
    if (entry.isReadOnly && !entry.isFolder) info.attributes |= FILE_ATTRIBUTE_READONLY;
    if (info.attributes == 0) info.attributes = FILE_ATTRIBUTE_NORMAL;
    info.size = entry.isFolder ? 0 : entry.size;
    info.written = info.created = fromUnixTime(entry.written);
    info.accessed = fromUnixTime(entry.accessed);
    return info;
}
} // namespace

ServerList::ServerList(const std::string& folder) {
    const std::vector<std::string> places = mountsOfDesktop();
    if (folder.empty() || places.empty()) return; // empty: the computer
    *this = ServerList(folder, [&](const std::string& asked) {
        const std::string place = realPath(asked); // users make links at home, since these mounts lie in a hidden place
        DesktopService* const service = isBelowAny(place, places) ? openDesktopService() : nullptr;
        return service ? service->listServer(place) : std::vector<ServerEntry>();
    });
}

ServerList::ServerList(const std::string& folder, const AskServer& ask) {
    add(folder, ask(folder));
    // A server folder that is really empty also gets here, but has no links to follow.
    if (entries.empty()) addTargets(folder, ask);
}

void ServerList::add(const std::string& folder, const std::vector<ServerEntry>& listed) {
    for (const ServerEntry& entry : listed)
        entries.emplace(path::join(folder, entry.name), infoOf(entry));
}

void ServerList::addTargets(const std::string& album, const AskServer& ask) {
    std::vector<std::string> links;
    (void)forEachEntry(album, [&](const char* name, AskedKind) {
        if (isLinkFile(name)) links.push_back(path::join(album, name));
    });
    if (links.size() <= mostQuestions) return;
    // 11 links allow 5,500 entries. The limit is checked before each question, so the last folder
    // listed may exceed it.
    const size_t mostEntries = 500 * links.size(); // after these, asking for each picture is faster
    const std::vector<std::string> silent = silentMounts();
    std::set<std::string> asked; // most links lead into a few folders
    for (const std::string& link : links) {
        const auto read = readShellLink(link);
        if (!read) continue;
        const std::string folder = path::parent(read->target);
        // The folder is noted before the check for silent mounts, so that is done once for each
        // folder, however many links lead there.
        if (entries.size() < mostEntries && asked.insert(folder).second && !leadsBelowAny(folder, silent))
            add(folder, ask(folder));
        // Has to follow add(), which may just have listed the target. A target that is a link
        // itself is left to resolveShellLink() in target().
        if (contains(read->target) && !isLinkFile(read->target)) targets.emplace(link, read->target);
    }
}

Result<FileInfo> ServerList::info(const std::string& path) const {
    const auto found = entries.find(path);
    return found == entries.end() ? fileInfo(path) : Result<FileInfo>(found->second);
}

std::optional<std::string> ServerList::target(const std::string& link) const {
    const auto found = targets.find(link);
    return found == targets.end() ? resolveShellLink(link) : found->second;
}
