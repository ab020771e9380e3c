#include "platform/shell/fixed_places.h"

#include <algorithm>
#include <cerrno>

#include "platform/base/file_attributes.h"
#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/shell/folder_tree.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/trash.h"
#include "platform/shell/volumes.h"

namespace {
bool holdsWhatIsNeeded(const struct stat& folder) {
    const std::string home = homeFolder(), trash = SHGetSpecialFolderPath(CSIDL_BITBUCKET);
    // Links may lead there, and both the links and their targets are needed.
    const std::string needed[] = {home, realPath(home), trash, realPath(trash)};
    return std::ranges::any_of(needed, [&](const std::string& place) { return liesInside(place, folder); });
}

// By the table of mounts: parts of one disk may have numbers of their own, and those can well be moved.
bool isMounted(const std::string& folder) {
    const std::string real = path::join(realPath(path::parent(folder)), path::fileName(folder));
    return std::ranges::any_of(mounts(), [&](const Mount& mount) { return mount.path == real; });
}

bool isTrashOfDisk(const std::string& folder) {
    const std::string disk = diskOfTrash(folder);
    return !disk.empty() && folder == trashOfDisk(disk);
}
} // namespace

Result<void> mayLeave(const std::string& path) {
    const std::string folder = path::normalized(path);
    const auto status = fileStatus(folder);
    if (!status || !S_ISDIR(status->st_mode)) return {}; // of links only themselves go
    const bool hasToStay = holdsWhatIsNeeded(*status) || isMounted(folder) || isTrashOfDisk(folder);
    return hasToStay ? systemError("take away", folder, EBUSY) : Result<void>();
}
