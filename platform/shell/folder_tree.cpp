/*
 * Reads the state of files and folders and finds how they nest, without changing anything on disk.
 * Other functions here build on fileStatus, which describes a link itself and not its target, so
 * links to folders don't count as folders. walkTree combines it with namesIn to go down a tree,
 * while liesInside climbs from a folder to the root.
 */
#include "platform/shell/folder_tree.h"

#include <dirent.h>
#include <fcntl.h>

#include <algorithm>
#include <cerrno>
#include <memory>

#include "platform/base/file_attributes.h"
#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/shell/volumes.h"

Result<struct stat> fileStatus(const std::string& path) {
    struct stat status;
    if (lstat(path.c_str(), &status) != 0) return systemError("find", path, errno);
    return status;
}

Result<std::vector<std::string>> namesIn(const std::string& folder) {
    std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.c_str()), closedir);
    if (!entries) return systemError("read the folder", folder, errno);
    std::vector<std::string> names;
    // readdir returns null both at the end and on failure, so only an errno cleared before each
    // call tells them apart.
    errno = 0;
    while (dirent* entry = readdir(entries.get())) {
        std::string_view name = entry->d_name;
        if (name != "." && name != "..") names.emplace_back(name);
        errno = 0;
    }
    if (errno) return systemError("read the folder", folder, errno);
    return names;
}

bool isRealFolder(const std::string& path) {
    const auto status = fileStatus(path);
    return status && S_ISDIR(status->st_mode);
}

bool areFolders(const std::string& source, const std::string& target) {
    return isRealFolder(source) && isRealFolder(target);
}

static bool isInMountTable(const std::string& folder) {
    // Resolves links in the parent only; a link as the last part stays unresolved, as with
    // AT_SYMLINK_NOFOLLOW below.
    const std::string real = path::join(realPath(path::parent(folder)), path::fileName(folder));
    return std::ranges::any_of(mounts(), [&](const Mount& mount) { return mount.path == real; });
}

bool isMountPoint(const std::string& folder) {
    struct statx status;
    // Without the mask, a clear attribute bit could also mean that the mount state is unknown.
    const bool isKnown = statx(AT_FDCWD, folder.c_str(), AT_SYMLINK_NOFOLLOW | AT_NO_AUTOMOUNT, 0, &status) == 0 &&
                         status.stx_attributes_mask & STATX_ATTR_MOUNT_ROOT;
    return isKnown ? status.stx_attributes & STATX_ATTR_MOUNT_ROOT : isInMountTable(folder); // for kernels before 5.8
}

// Compares device and inode, not paths. A folder lies inside itself: for /a/b, it checks /a/b, /a
// and /.
bool liesInside(const std::string& folder, const struct stat& other) {
    for (std::string above = realPath(folder);; above = path::parent(above)) { // links may lead back into the folder
        struct stat status;
        if (stat(above.c_str(), &status) == 0 && status.st_dev == other.st_dev && status.st_ino == other.st_ino)
            return true;
        if (path::isRoot(above)) return false;
    }
}

// Visits a folder before its contents. False means that `visit` stopped the walk; missing files
// and unreadable folders are passed over, so true doesn't prove that everything was seen.
bool walkTree(const std::string& top, const std::function<bool(const struct stat& status)>& visit) {
    auto status = fileStatus(top);
    if (!status) return true;
    if (!visit(*status)) return false;
    if (!S_ISDIR(status->st_mode)) return true;
    for (const std::string& name : namesIn(top).valueOr({}))
        if (!walkTree(path::join(top, name), visit)) return false;
    return true;
}
