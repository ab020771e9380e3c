// Copying, moving and deleting; folders and volumes.
#include <dirent.h>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <sys/statvfs.h>
#include <sys/sysmacros.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <filesystem>
#include <memory>
#include <mutex>
#include <random>

#include "platform/base/file_attributes.h"
#include "platform/base/file_stamp.h"
#include "platform/base/other_writers.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/temp_folder.h"
#include "platform/base/text.h"
#include "platform/base/watched_copy.h"

namespace {
bool always() { return true; }

Result<void> copyContent(File& from, ReplaceFile& to, const std::function<bool()>& goesOn) {
    std::vector<char> buffer(1 << 20);
    for (;;) {
        auto count = from.read(buffer.data(), buffer.size());
        if (!count) return count.error();
        if (auto written = to.write(buffer.data(), *count); !written) return written;
        if (*count < buffer.size()) return {};
        if (!goesOn()) return systemError("copy", from.path(), ECANCELED);
    }
}

// Copying a file to a symbolic link that leads to it is allowed, since only the link is replaced.
bool wouldReplaceItself(const std::string& from, const std::string& to) {
    struct stat source, target;
    if (!path::sameFile(from, to)) return false;
    const bool areKnown = lstat(from.c_str(), &source) == 0 && lstat(to.c_str(), &target) == 0;
    return !areKnown || !S_ISLNK(target.st_mode) || (source.st_ino == target.st_ino && source.st_dev == target.st_dev);
}

Result<void> copyWhole(const std::string& from, const std::string& to, Existing existing, bool sourceStays,
                       const std::function<bool()>& goesOn = always) {
    struct stat status;
    auto source = File::open(from);
    if (!source) return source.error();
    if (stat(from.c_str(), &status) != 0) return systemError("read", from, errno);
    if (!S_ISREG(status.st_mode)) return systemError("copy", from, EINVAL);
    if (wouldReplaceItself(from, to)) return systemError("copy onto itself", from, EEXIST);
    auto target = ReplaceFile::openCopy(*source, to, existing);
    if (!target) return target.error();
    if (existing == Existing::keep) target->skipSync();
    if (auto copied = copyContent(*source, *target, goesOn); !copied) return copied;
    target->keepOf(*source);
    // Not by commit(), which would sync the folder as well, before syncFile() does.
    if (auto synced = sourceStays ? Result<void>() : target->file().sync(); !synced) return synced;
    return target->commit();
}

enum class Synced { File, Volume };

// On NTFS disks, fsync() of a folder leaves new names in memory. Behind FUSE, the disk's own program may do nothing for
// fsync(), or writes the whole disk as syncfs() does.
bool needsSyncOfVolume(int file) {
    constexpr long ntfs = 0x7366746e; // the kernel's own driver; <linux/magic.h> lacks it
    struct stat status;
    struct statfs volume;
    return fstat(file, &status) == 0 && major(status.st_dev) != 0 && fstatfs(file, &volume) == 0 &&
           (long(volume.f_type) == FUSE_SUPER_MAGIC || long(volume.f_type) == ntfs);
}

// Returns the error code, or 0. Many volumes can't sync folders, so other errors mean nothing.
int syncError(int descriptor) {
    return fsync(descriptor) != 0 && (errno == EIO || errno == EROFS || errno == ENOSPC) ? errno : 0;
}

Result<void> sync(const std::string& file, Synced what) {
    int descriptor = ::open(file.c_str(), O_RDONLY | O_NONBLOCK | O_NOFOLLOW | O_CLOEXEC);
    if (descriptor < 0) descriptor = ::open(path::parent(file).c_str(), O_RDONLY | O_CLOEXEC); // for links
    int failed = descriptor < 0 ? errno : 0;
    if (!failed && (what == Synced::Volume || needsSyncOfVolume(descriptor)) && syncfs(descriptor) != 0) failed = errno;
    struct stat status;
    if (!failed && fstat(descriptor, &status) == 0) {
        // If its journal has failed, ext4 tells that only after a further change. Both times are given, since servers
        // take UTIME_OMIT for a date in 1970.
        const timespec times[] = {status.st_atim, status.st_mtim};
        (void)futimens(descriptor, times);
        failed = syncError(descriptor);
    }
    if (descriptor >= 0) close(descriptor);
    // After a disk was removed, its empty mount point may remain. Then the sync succeeds, but the file is missing.
    // ENOENT would sound as if the original were gone, too.
    if (lstat(file.c_str(), &status) != 0) failed = ENODEV;
    return failed ? systemError("write to the volume of", file, failed) : Result<void>();
}

// Waits for a new file and its folders, which may be new, too, while syncVolumeOf() also waits for all that other
// programs write there. No folder may have been synced since the file got its name: the kernel tells only once that a
// name couldn't be written.
Result<void> syncFile(const std::string& file) {
    struct stat status;
    std::optional<dev_t> volume;
    for (std::string place = file; !path::isRoot(place);) {
        place = path::parent(place);
        const std::unique_ptr<DIR, int (*)(DIR*)> folder(opendir(place.c_str()), closedir);
        if (!folder || fstat(dirfd(folder.get()), &status) != 0 || status.st_dev != volume.value_or(status.st_dev))
            break;
        volume = status.st_dev;
        if (const int failed = syncError(dirfd(folder.get())))
            return systemError("write to the volume of", file, failed);
    }
    return sync(file, Synced::File);
}

// The copy of a file lacks a part if another program is still writing to it, perhaps after a pause. Size and time are
// compared last, because that program may have finished just before the first check.
Result<void> mayDeleteOriginal(const std::string& file, const std::optional<FileStamp>& before) {
    if (isBeingWritten(file)) return stillBeingWritten(file);
    const auto now = FileStamp::of(file);
    return now && now != before ? changedMeanwhile(file) : Result<void>();
}

// Moves a symbolic link as a link: reading through it would leave a copy of its target.
Result<void> moveToOtherVolume(const std::string& from, const std::string& to) {
    struct stat status;
    const auto before = FileStamp::of(from);
    if (lstat(from.c_str(), &status) != 0) return systemError("move", from, errno);
    if (S_ISLNK(status.st_mode)) {
        char target[PATH_MAX];
        ssize_t length = readlink(from.c_str(), target, sizeof target);
        if (length < 0 || symlink(std::string(target, size_t(length)).c_str(), to.c_str()) != 0)
            return systemError("move", from, errno);
    } else if (!S_ISREG(status.st_mode)) {
        return systemError("move", from, EXDEV);
    } else if (auto copied = copyWhole(from, to, Existing::keep, false); !copied) {
        return copied;
    }
    auto may = syncFile(to);
    if (may && S_ISREG(status.st_mode)) may = mayDeleteOriginal(from, before);
    if (may) return removeMoved(from, to);
    unlink(to.c_str());
    return may;
}

std::string deviceOf(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return {};
    return "/sys/dev/block/" + std::to_string(major(status.st_dev)) + ":" + std::to_string(minor(status.st_dev));
}

// In /sys, the folder of a partition lies inside that of its disk.
std::string diskOf(const std::string& device) {
    std::error_code missing;
    const bool isPart = fileExists(device + "/partition");
    return std::filesystem::canonical(isPart ? device + "/.." : device, missing).string();
}
} // namespace

// The kernel calls a drive removable if the drive stays when its medium is taken out. Memory cards in a slot aren't:
// they appear and vanish together with their device.
bool isRemovableDevice(const std::string& device, const std::string& ofSystem) {
    const std::string disk = diskOf(device);
    const auto says = [&](const char* file, std::string_view text) {
        return readTextFile(disk + file).valueOr({}).starts_with(text);
    };
    return !disk.empty() && (says("/removable", "1") || (says("/device/type", "SD") && disk != diskOf(ofSystem)));
}

Result<void> copyFile(const std::string& from, const std::string& to, Existing existing) {
    return copyWhole(from, to, existing, true);
}

Result<void> copyFileWhile(const std::function<bool()>& goesOn, const std::string& from, const std::string& to,
                           Existing existing) {
    return copyWhole(from, to, existing, true, goesOn);
}

Result<void> moveFile(const std::string& from, const std::string& to) {
    auto renamed = renameWithoutReplacing(from, to);
    return renamed || renamed.error().code != EXDEV ? renamed : moveToOtherVolume(from, to);
}

Result<void> syncVolumeOf(const std::string& file) { return sync(file, Synced::Volume); }

Result<void> deleteFile(const std::string& path) {
    if (unlink(path.c_str()) != 0) return systemError("delete", path, errno);
    return {};
}

Result<void> createFolder(const std::string& path) {
    if (mkdir(path.c_str(), 0777) != 0) return systemError("make the folder", path, errno);
    return {};
}

Result<void> createFolders(const std::string& path) {
    if (path.empty() || folderExists(path)) return {};
    if (auto above = createFolders(path::parent(path)); !above) return above;
    auto made = createFolder(path);
    if (!made && folderExists(path)) return {}; // another process has created it meanwhile
    return made;
}

Result<void> removeFolder(const std::string& path) {
    if (rmdir(path.c_str()) != 0) return systemError("delete the folder", path, errno);
    return {};
}

Result<std::string> createTempFile(const std::string& folder, std::string_view prefix, std::string_view extension) {
    static thread_local std::mt19937 random{std::random_device()()};
    size_t end = 0;
    for (int letters = 0; letters < 3 && end < prefix.size(); ++letters)
        end = nextBorder(prefix, end);
    std::string start = path::join(folder.empty() ? tempPath() : folder, prefix.substr(0, end));
    for (;;) {
        std::string name = start + std::to_string(random()).append(extension);
        int descriptor = ::open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
        if (descriptor < 0 && errno == EEXIST) continue;
        if (descriptor < 0) return systemError("make", name, errno);
        close(descriptor);
        return name;
    }
}

namespace {
struct TempFolders {
    std::mutex lock;
    std::vector<std::string> paths;
};
TempFolders& tempFolders() {
    // Never destroyed, since the destructors of other static objects still delete their folders after main().
    static auto* const made = new TempFolders;
    return *made;
}
} // namespace

Result<std::string> createTempFolder(std::string_view prefix) {
    std::string folder = tempPath().append(prefix) + "XXXXXX";
    if (!mkdtemp(folder.data())) return systemError("make a folder in", tempPath(), errno);
    const std::lock_guard guard(tempFolders().lock);
    return tempFolders().paths.emplace_back(folder);
}

void deleteTempFolders() {
    constexpr int mostTries = 100; // since other threads may still be writing into them
    const std::lock_guard guard(tempFolders().lock);
    for (const std::string& folder : std::exchange(tempFolders().paths, {})) {
        std::error_code problem;
        for (int i = 0; i < mostTries && (i == 0 || problem); ++i)
            std::filesystem::remove_all(folder, problem);
    }
}

Result<DiskSpace> diskSpace(const std::string& path) {
    struct statvfs status;
    if (statvfs(path.c_str(), &status) != 0) return systemError("find", path, errno);
    return DiskSpace{status.f_bavail * status.f_frsize, status.f_blocks * status.f_frsize};
}

DriveType GetDriveType(const std::string& path) {
    static constexpr struct {
        long magic;
        DriveType type;
    } kinds[] = {
        {NFS_SUPER_MAGIC, DRIVE_REMOTE},  {SMB_SUPER_MAGIC, DRIVE_REMOTE},  {CIFS_SUPER_MAGIC, DRIVE_REMOTE},
        {SMB2_SUPER_MAGIC, DRIVE_REMOTE}, {FUSE_SUPER_MAGIC, DRIVE_REMOTE}, {ISOFS_SUPER_MAGIC, DRIVE_CDROM},
        {UDF_SUPER_MAGIC, DRIVE_CDROM},   {TMPFS_MAGIC, DRIVE_RAMDISK},     {RAMFS_MAGIC, DRIVE_RAMDISK},
    };
    struct statfs status;
    if (statfs(path.c_str(), &status) != 0) return DRIVE_NO_ROOT_DIR;
    const std::string device = deviceOf(path);
    // FUSE is also used for disks with the file systems of other operating systems; those have a block device.
    const bool isLocal = long(status.f_type) == FUSE_SUPER_MAGIC && folderExists(device);
    for (const auto& kind : kinds)
        if (kind.magic == long(status.f_type) && !isLocal) return kind.type;
    return isRemovableDevice(device, deviceOf("/")) ? DRIVE_REMOVABLE : DRIVE_FIXED;
}
