/*
 * Compares files by inode and device number, and where these can't decide, by the folder's list or
 * by a temporary file that is created in one place and looked for in another. Callers take a
 * `struct stat` before a long operation and pass it here later to be compared with the present
 * state. The probes write to the folders concerned, so the cheaper tests come first.
 */
#include "platform/shell/same_item.h"

#include <linux/magic.h>
#include <sys/vfs.h>

#include <algorithm>

#include "platform/base/file.h"
#include "platform/base/other_writers.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"
#include "platform/shell/folder_tree.h"

// Compares the name with the folder's list, because some volumes return different inodes for different spellings.
bool isOtherSpelling(const std::string& file, const std::string& target) {
    const std::string before = path::fileName(file), name = path::fileName(target), folder = path::parent(file);
    // "Photo.JPG" and "photo.jpg" in one folder go on to the next tests. Equal names, or names
    // that differ in more than case, end here.
    if (name == before || lowerText(name) != lowerText(before) || !path::sameFile(folder, path::parent(target)))
        return false;
    const auto one = fileStatus(file), other = fileStatus(target);
    // With more than one link, both spellings could be separate hard links to one inode, so equal
    // numbers would prove nothing. The folder's list decides then.
    if (one && other && one->st_nlink == 1 && one->st_ino == other->st_ino && one->st_dev == other->st_dev) return true;
    const auto names = namesIn(folder);
    // If the new spelling is in the list itself, it belongs to an entry of its own.
    return names && std::ranges::find(*names, name) == names->end();
}

bool areOneTarget(const std::string& one, const std::string& other) {
    if (one == other) return true;
    const std::string folder = path::parent(one);
    if (lowerText(one) != lowerText(other) || !path::sameFile(folder, path::parent(other))) return false;
    // Only the volume knows whether it ignores case, so this tries it.
    const auto probe = createTempFile(folder, ".case");
    if (!probe) return false;
    // The letters of ".case" make the upper-case name differ from the probe's, so it is found only
    // if the volume ignores case. The probe must still exist at this point.
    const bool ignoresCase = fileExists(path::join(folder, upperText(path::fileName(*probe))));
    (void)deleteFile(*probe);
    return ignoresCase;
}

// The second test creates a file in `other` and looks for its name in `one`, so it doesn't depend
// on device numbers. If the file can't be created, the folders count as different.
bool isOneFolder(const std::string& one, const std::string& other) {
    if (path::sameFile(one, other)) return true;
    const auto probe = ReplaceFile::open(path::join(other, ".probe")); // deletes its temporary file
    return probe && fileExists(path::join(one, path::fileName(probe->temporaryPath())));
}

bool isSameItem(const struct stat& one, const struct stat& other) {
    return one.st_ino == other.st_ino && one.st_dev == other.st_dev;
}
bool isSameItem(const struct stat& status, const std::string& other) {
    const auto found = fileStatus(other);
    return found && isSameItem(status, *found);
}

bool isSeenTwice(const std::string& path, const struct stat& status, const std::string& other) {
    const auto there = path::fileName(path) == path::fileName(other) ? fileStatus(other) : Error{};
    // Items on the same device are left to isSameItem(). This is only about different device
    // numbers.
    if (!there || there->st_dev == status.st_dev || S_ISDIR(there->st_mode) != S_ISDIR(status.st_mode)) return false;
    // Files must agree in size and in whole seconds before the folders are probed. Folders go
    // straight to the probe.
    const bool isAlike = there->st_size == status.st_size && there->st_mtim.tv_sec == status.st_mtim.tv_sec;
    return (isAlike || S_ISDIR(status.st_mode)) && isOneFolder(path::parent(path), path::parent(other));
}

bool isSeenAbove(const std::string& folder, const struct stat& status, std::string other) {
    // For the folder /a/x and `other` /b/x/y, this tries /b/x/y and then /b/x, where the names
    // match and the probe can decide. The root itself is not tested.
    while (!path::isRoot(other) && !isSeenTwice(folder, status, other))
        other = path::parent(other);
    return !path::isRoot(other);
}

// True for file systems like FAT and exFAT, and for many servers and phones, where the system may assign new inode
// numbers to files that it hasn't used for a while.
static bool hasPassingNumbers(const std::string& path) {
    struct statfs volume;
    if (statfs(path::parent(path).c_str(), &volume) != 0) return false;
    // The field is signed, and its width depends on the platform. As 32 unsigned bits, it also
    // equals constants with the top bit set, like CIFS_SUPER_MAGIC.
    const auto type = uint32_t(volume.f_type);
    return type == MSDOS_SUPER_MAGIC || type == EXFAT_SUPER_MAGIC || type == FUSE_SUPER_MAGIC ||
           type == CIFS_SUPER_MAGIC || type == SMB2_SUPER_MAGIC;
}

bool isStillThere(const struct stat& before, const std::string& path) {
    const auto now = fileStatus(path);
    // The device must be the same in any case. A new inode number is accepted only on volumes that
    // assign them anew.
    return now && now->st_dev == before.st_dev && (now->st_ino == before.st_ino || hasPassingNumbers(path));
}

bool isWrittenAlike(const struct stat& one, const struct stat& other) {
    return one.st_size == other.st_size && one.st_mtim.tv_sec == other.st_mtim.tv_sec &&
           one.st_mtim.tv_nsec == other.st_mtim.tv_nsec;
}

bool isUnchanged(const struct stat& before, const std::string& path) {
    const auto now = fileStatus(path);
    return now && isStillThere(before, path) && isWrittenAlike(*now, before);
}

Result<void> mayReplaceOriginal(const struct stat& before, const std::string& original) {
    // Checked before size and time, which the other program may change until it has finished.
    if (S_ISREG(before.st_mode) && isBeingWritten(original)) return stillBeingWritten(original);
    // An original whose status can't be read, for example because it was deleted meanwhile,
    // doesn't prevent the replacement.
    return isUnchanged(before, original) || !fileStatus(original) ? Result<void>() : changedMeanwhile(original);
}
