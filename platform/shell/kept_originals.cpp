#include "platform/shell/kept_originals.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/sysmacros.h>
#include <sys/vfs.h>

#include <algorithm>
#include <cerrno>
#include <set>

#include "platform/base/file.h"
#include "platform/base/file_attributes.h"
#include "platform/base/other_writers.h"
#include "platform/base/path.h"
#include "platform/shell/companions.h"
#include "platform/shell/folder_tree.h"
#include "platform/shell/new_places.h"
#include "platform/shell/same_item.h"

// Whether a missing file was deleted. Otherwise its disk was taken out, and still has it.
static bool wasDeleted(std::string file, dev_t disk) {
    struct stat status;
    while (stat(file.c_str(), &status) != 0) {
        if (errno != ENOENT || path::isRoot(file)) return false;
        file = path::parent(file);
    }
    return status.st_dev == disk;
}

// False if another file has taken the copy's place: two computers can move files to one name of a server in the same
// moment, and each hears that its own has arrived. Files about folders are merged, so theirs may differ.
static bool hasCopy(const KeptOriginals::Original& original) {
    const auto copy = fileStatus(original.copy);
    const bool mayDiffer = !S_ISREG(original.status.st_mode) || describesFolder(path::fileName(original.path));
    return copy && (mayDiffer || copy->st_size == original.status.st_size);
}

void KeptOriginals::noteArrived(const std::string& path) {
    if (isSyncRequired) diskOf(path).copy = path;
}

void KeptOriginals::finish(const NewPlaces& places) {
    if (!isSyncRequired || awaitDisks()) removeAll(places);
}

KeptOriginals::Disk& KeptOriginals::diskOf(const std::string& copy) {
    const std::string folder = path::parent(copy);
    if (lastDisk && folder == lastFolder) return *lastDisk;
    struct stat status = {};
    (void)stat(folder.c_str(), &status); // if the disk is gone, sync() won't find the copy
    const auto [disk, isNew] = disks.try_emplace(status.st_dev);
    if (isNew) {
        struct statfs volume; // asked only once, since servers take long to answer
        const bool isProgram = major(status.st_dev) == 0 && statfs(folder.c_str(), &volume) == 0 &&
                               uint32_t(volume.f_type) == FUSE_SUPER_MAGIC;
        disk->second = {folder, {opendir(folder.c_str()), closedir}, {}, !isProgram};
    }
    lastFolder = folder;
    lastDisk = &disk->second;
    return *lastDisk;
}

// After a loose connection, a disk comes back without what it hadn't written yet, and nothing reports that.
bool KeptOriginals::Disk::isStillThere() const {
    struct stat before, now;
    return !opened || fstat(dirfd(opened.get()), &before) != 0 ||
           (stat(folder.c_str(), &now) == 0 && before.st_dev == now.st_dev);
}

// Makes sure that all copies are on their disks. To be called only once: the system reports each write error only once,
// so another sync would succeed, although the files are broken.
Result<void> KeptOriginals::sync() const {
    Result<void> all;
    for (const auto& [number, disk] : disks) {
        if (disk.copy.empty()) continue;
        Result<void> done = syncVolumeOf(disk.copy);
        if (done && !disk.isStillThere()) done = systemError("write to the volume of", disk.copy, ENODEV);
        if (!done) all = done;
    }
    return all;
}

// The disk may be taken out as soon as the window has closed. If it reports an error, nobody knows which copies are
// whole, so all are listed. Returns false then.
bool KeptOriginals::awaitDisks() {
    const Result<void> done = sync();
    if (done) return true;
    std::set<std::string> renamed; // within a disk, so they aren't copies
    for (const MovedFile& file : run.result.moved)
        renamed.insert(file.from);
    for (const MovedFile& copy : run.result.brought) {
        if (renamed.contains(copy.from)) continue;
        run.progress.current = copy.from;
        run.fail(done.error());
    }
    return false;
}

// Deletes the originals, after all copies have been written to their disks. Users delete the copies of what they have
// cancelled, so until here, cancelling keeps all originals. Afterwards it would leave a part of them, so it is ignored.
void KeptOriginals::removeAll(const NewPlaces& places) {
    if (originals.empty() || (isSyncRequired && !run.begin(originals[0].path))) return;
    std::string last; // the last original that couldn't be deleted
    std::set<std::string> kept;
    const auto isKept = [&](const std::string& file) { return kept.contains(file); };
    for (const Original& original : originals) {
        const bool isFolder = S_ISDIR(original.status.st_mode);
        if (std::ranges::any_of(places.ownersOf(original.path), isKept) ||
            (isFolder && path::isWithin(last, original.path)))
            continue;
        struct statx asked; // otherwise, the desktop's mounts repeat for a second what they have heard of the copy
        (void)statx(AT_FDCWD, original.copy.c_str(), AT_SYMLINK_NOFOLLOW | AT_STATX_FORCE_SYNC, STATX_SIZE, &asked);
        const auto now = fileStatus(original.path), copy = fileStatus(original.copy);
        // The volume is mounted twice with different device numbers, and this path is already the new file.
        if (now && copy && now->st_ino != original.status.st_ino && isWrittenAlike(*now, *copy) &&
            isOneFolder(path::parent(original.path), path::parent(original.copy))) {
            kept.insert(original.path);
            continue;
        }
        // Users delete originals themselves if they read that these were copied.
        run.progress.hasArrived = hasCopy(original);
        if (run.complete(original.path, [&] { return remove(original); })) {
            run.result.moved.push_back({original.path, original.copy});
            continue;
        }
        if (!run.progress.hasArrived) // its texts stay with it
            std::erase_if(run.result.brought, [&](const MovedFile& file) { return file.from == original.path; });
        last = original.path;
        kept.insert(last);
    }
    run.progress.hasArrived = false;
}

// Copying many files takes long, and meanwhile other programs may change both places.
Result<void> KeptOriginals::remove(const Original& original) const {
    if (!hasCopy(original)) {
        const bool hasDisk = std::ranges::all_of(disks, [](const auto& each) { return each.second.isStillThere(); });
        return hasDisk ? changedMeanwhile(original.copy) : systemError("find", original.copy, ENODEV);
    }
    if (const auto now = fileStatus(original.path); !now)
        return wasDeleted(original.path, original.status.st_dev) ? Result<void>()
                                                                 : systemError("delete", original.path, ENODEV);
    if (S_ISDIR(original.status.st_mode) && isStillThere(original.status, original.path))
        return removeFolder(original.path);
    const auto may = mayReplaceOriginal(original.status, original.path);
    return may ? deleteFile(original.path) : may;
}
