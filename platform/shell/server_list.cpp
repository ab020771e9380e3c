#include "platform/shell/server_list.h"

#include <algorithm>

#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/base/time.h"
#include "platform/shell/desktop_service.h"
#include "platform/shell/volumes.h"

namespace {
bool isMountedByDesktop(const std::string& folder) {
    return std::ranges::any_of(mounts(), [&](const Mount& mount) {
        return mount.fileSystem == "fuse.gvfsd-fuse" && path::isWithin(folder, mount.path);
    });
}

std::vector<ServerEntry> askServer(const std::string& folder) {
    if (folder.empty()) return {};              // the computer
    const std::string place = realPath(folder); // users make links at home, since these mounts lie in a hidden place
    DesktopService* const service = isMountedByDesktop(place) ? openDesktopService() : nullptr;
    return service ? service->listServer(place) : std::vector<ServerEntry>();
}

// As fileInfo() describes the same file. These mounts have no extended attributes, and no times of creation.
FileInfo infoOf(const ServerEntry& entry) {
    FileInfo info;
    info.name = entry.name;
    if (entry.name.starts_with('.')) info.attributes |= FILE_ATTRIBUTE_HIDDEN;
    if (entry.isFolder) info.attributes |= FILE_ATTRIBUTE_DIRECTORY;
    if (entry.isReadOnly && !entry.isFolder) info.attributes |= FILE_ATTRIBUTE_READONLY;
    if (info.attributes == 0) info.attributes = FILE_ATTRIBUTE_NORMAL;
    info.size = entry.isFolder ? 0 : entry.size;
    info.written = info.created = fromUnixTime(entry.written);
    info.accessed = fromUnixTime(entry.accessed);
    return info;
}
} // namespace

ServerList::ServerList(const std::string& folder)
    : ServerList(folder, askServer(folder)) {}

ServerList::ServerList(const std::string& folder, const std::vector<ServerEntry>& listed) {
    for (const ServerEntry& entry : listed)
        entries.emplace(path::join(folder, entry.name), infoOf(entry));
}

Result<FileInfo> ServerList::info(const std::string& path) const {
    const auto found = entries.find(path);
    return found == entries.end() ? fileInfo(path) : Result<FileInfo>(found->second);
}
