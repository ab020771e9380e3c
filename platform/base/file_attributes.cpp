#include "platform/base/file_attributes.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <memory>

#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

namespace {
constexpr const char* attributeName = "user.kavex.attributes";
constexpr DWORD storable = FILE_ATTRIBUTE_READONLY | FILE_ATTRIBUTE_HIDDEN | FILE_ATTRIBUTE_SYSTEM;

FILETIME fileTime(const statx_timestamp& time) { return fromTimespec({time.tv_sec, long(time.tv_nsec)}); }

DWORD attributesOf(const std::string& path, std::string_view name, const struct statx& status) {
    DWORD attributes = storedAttributes(path);
    if (name.starts_with('.')) attributes |= FILE_ATTRIBUTE_HIDDEN;
    if (S_ISDIR(status.stx_mode))
        attributes |= FILE_ATTRIBUTE_DIRECTORY;
    else if ((status.stx_mode & 0222) == 0)
        attributes |= FILE_ATTRIBUTE_READONLY;
    return attributes;
}

// Cards count from 1 January 1980, local time. Cameras that don't store when a file was created leave that, or a date
// without a month, which the system takes for one in 1979.
bool isCreationKnown(const struct statx& status) {
    constexpr int64_t secondOfJanuary = 315'619'200;
    return status.stx_mask & STATX_BTIME && status.stx_btime.tv_sec > secondOfJanuary;
}

Result<FileInfo> infoOf(const std::string& path, std::string name) {
    constexpr unsigned wanted = STATX_BASIC_STATS | STATX_BTIME;
    struct statx status, link;
    if (statx(AT_FDCWD, path.c_str(), AT_SYMLINK_NOFOLLOW, wanted, &link) != 0) return systemError("find", path, errno);
    bool isLink = S_ISLNK(link.stx_mode);
    // For a symbolic link without a target, describe the link itself.
    if (!isLink || statx(AT_FDCWD, path.c_str(), 0, wanted, &status) != 0) status = link;

    FileInfo info;
    info.attributes = attributesOf(path, name, status) | (isLink ? FILE_ATTRIBUTE_REPARSE_POINT : 0);
    if (info.attributes == 0) info.attributes = FILE_ATTRIBUTE_NORMAL;
    info.name = std::move(name);
    info.size = S_ISDIR(status.stx_mode) ? 0 : status.stx_size;
    info.written = fileTime(status.stx_mtime);
    info.accessed = fileTime(status.stx_atime);
    info.created = isCreationKnown(status) ? fileTime(status.stx_btime) : info.written;
    return info;
}

struct CloseFolder {
    void operator()(DIR* folder) const { closedir(folder); }
};
} // namespace

DWORD storedAttributes(const std::string& path) {
    uint8_t value = 0;
    return getxattr(path.c_str(), attributeName, &value, 1) == 1 ? value & storable : 0;
}

bool isMarkedReadOnly(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0 || S_ISDIR(status.st_mode)) return false;
    // Checked here, since the system lets the administrator write in any case.
    const bool isClosed = (status.st_mode & 0222) == 0;
    return isClosed || storedAttributes(path) & FILE_ATTRIBUTE_READONLY;
}

std::string desktopMount(int file) {
    constexpr std::string_view folder = "gvfs/"; // which holds "smb-share:server=nas,share=photos"
    char path[PATH_MAX];
    const ssize_t length = readlink(("/proc/self/fd/" + std::to_string(file)).c_str(), path, sizeof path);
    const std::string_view place(path, length > 0 ? size_t(length) : 0);
    const size_t start = place.find(folder);
    if (start == place.npos) return {};
    const std::string_view mount = place.substr(start + folder.size());
    return std::string(mount.substr(0, mount.find(':')));
}

void copyExtendedAttributes(int from, int to) {
    if (flistxattr(from, nullptr, 0) <= 0) return;            // most files have none
    std::string names(64 << 10, '\0'), value(64 << 10, '\0'); // the kernel's limits for names and values
    ssize_t length = flistxattr(from, names.data(), names.size());
    for (ssize_t at = 0; at < length;) {
        const char* name = names.data() + at;
        ssize_t size = fgetxattr(from, name, value.data(), value.size());
        if (size >= 0) fsetxattr(to, name, value.data(), size_t(size), 0);
        at += ssize_t(std::string_view(name).size()) + 1;
    }
}

bool hasPermissions(int file, unsigned mode) {
    if (mode & 077) return true;
    const std::string mount = desktopMount(file);
    return mount != "afc" && !mount.starts_with("dav") && mount != "gphoto2" && mount != "mtp" && mount != "smb-share";
}

void copyPermissions(int from, int to) {
    struct stat status, copy;
    struct statvfs disk;
    if (fstat(from, &status) != 0 || !hasPermissions(from, status.st_mode)) return;
    const bool isClosed = (status.st_mode & S_IWUSR) == 0;
    const bool isByDisk = isClosed && fstatvfs(from, &disk) == 0 && disk.f_flag & ST_RDONLY;
    // A new folder has S_ISGID from the one above it. With that, what others put there belongs to the same group.
    const bool isShared = S_ISDIR(status.st_mode) && fstat(to, &copy) == 0 && copy.st_mode & S_ISGID;
    fchmod(to, (status.st_mode & 0777) | (isShared ? S_ISGID : 0) | (isByDisk ? S_IWUSR : 0));
}

Result<FileInfo> fileInfo(const std::string& path) { return infoOf(path, path::fileName(path)); }

bool fileExists(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && !S_ISDIR(status.st_mode);
}

bool folderExists(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

Result<std::vector<FileInfo>> listFolder(const std::string& folder, std::string_view masks) {
    std::unique_ptr<DIR, CloseFolder> entries(opendir(folder.c_str()));
    if (!entries) return systemError("read the folder", folder, errno);
    std::vector<std::pair<std::string, std::string>> names; // with their sort keys
    errno = 0;
    while (dirent* entry = readdir(entries.get())) {
        std::string_view name = entry->d_name;
        if (name != "." && name != ".." && path::matches(name, masks)) names.emplace_back(upperText(name), name);
        errno = 0;
    }
    if (errno) return systemError("read the folder", folder, errno);
    std::sort(names.begin(), names.end());

    std::vector<FileInfo> files;
    files.reserve(names.size());
    std::string start = path::withSeparator(folder);
    for (auto& [key, name] : names)
        if (auto info = infoOf(start + name, name)) files.push_back(std::move(*info)); // else it was deleted meanwhile
    return files;
}

Result<void> setFileAttributes(const std::string& path, DWORD attributes) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return systemError("find", path, errno);
    // A file without write permission counts as read-only whatever its attribute says, so clearing the attribute has to
    // restore the permission. This comes first: without it, only the administrator may change attributes.
    bool closed = !S_ISDIR(status.st_mode) && (status.st_mode & 0222) == 0;
    if (closed && !(attributes & FILE_ATTRIBUTE_READONLY) && chmod(path.c_str(), (status.st_mode & 07777) | 0200) != 0)
        return systemError("change the attributes of", path, errno);
    uint8_t value = uint8_t(attributes & storable);
    int failed = value ? setxattr(path.c_str(), attributeName, &value, 1, 0) : removexattr(path.c_str(), attributeName);
    bool wasUnmarked = failed && !value && (errno == ENODATA || errno == ENOTSUP);
    if (failed && !wasUnmarked) return systemError("change the attributes of", path, errno);
    return {};
}

Result<void> setFileTimes(const std::string& path, FILETIME written, FILETIME accessed) {
    // Both times are always given, since older programs that serve a disk ignore calls with UTIME_OMIT.
    const timespec times[] = {toTimespec(accessed.ticks ? accessed : currentFileTime()), toTimespec(written)};
    if (utimensat(AT_FDCWD, path.c_str(), times, 0) != 0) return systemError("change the times of", path, errno);
    return {};
}
