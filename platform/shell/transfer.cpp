#include "platform/shell/transfer.h"

#include <linux/magic.h>
#include <sys/sysmacros.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "platform/base/file_attributes.h"
#include "platform/base/other_writers.h"
#include "platform/base/partial_files.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"
#include "platform/shell/companions.h"
#include "platform/shell/fixed_places.h"
#include "platform/shell/folder_tree.h"
#include "platform/shell/same_item.h"

namespace {
// Whether a missing file was deleted. Otherwise its disk was taken out, and still has it.
bool wasDeleted(std::string file, dev_t disk) {
    struct stat status;
    while (stat(file.c_str(), &status) != 0) {
        if (errno != ENOENT || path::isRoot(file)) return false;
        file = path::parent(file);
    }
    return status.st_dev == disk;
}
} // namespace

void Transfer::bring(std::span<const FileWay> given) {
    const std::vector<FileWay> ways = places.inOrder(given);
    if (moves) {
        for (const FileWay& way : ways) // files that are in their place already stay there as if they had been brought
            if (path::sameEntry(way.source, way.target)) remember(way.target);
        for (const FileWay& way : ways) {
            left = std::span(&way, ways.data() + ways.size());
            bringItem(way, true);
        }
    } else {
        const auto leavesDisk = [](const FileWay& way) { return !path::sameVolume(way.source, way.target); };
        needsSync = run.isShown() && std::ranges::any_of(ways, leavesDisk);
        bringAll(ways, true);
    }
    if (!needsSync || awaitDisk()) removeMoved();
}

// After a loose connection, a disk comes back without what it hadn't written yet, and nothing reports that.
bool Transfer::Disk::isStillThere() const {
    struct stat before, now;
    return !opened || fstat(dirfd(opened.get()), &before) != 0 ||
           (stat(folder.c_str(), &now) == 0 && before.st_dev == now.st_dev);
}

// Makes sure that all copies are on their disks. To be called only once: the system reports each write error only once,
// so another sync would succeed, although the files are broken.
Result<void> Transfer::sync() const {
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
bool Transfer::awaitDisk() {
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

// Returns false if anything wasn't copied or moved. Small files are copied in advance; those that failed are tried
// again one by one.
bool Transfer::bringAll(std::span<const FileWay> ways, bool isTop) {
    constexpr size_t atOnce = 128;
    bool isWhole = true;
    while (!ways.empty() && !run.stopped()) {
        const auto next = ways.first(std::min(atOnce, ways.size()));
        auto copies = prepareSmallCopies(next, needsSync);
        for (size_t i = 0; i < next.size(); ++i)
            isWhole &= (copies[i] && takeCopy(next[i], *copies[i], isTop)) || bringItem(next[i], isTop);
        ways = ways.subspan(next.size());
    }
    return isWhole && ways.empty();
}

bool Transfer::takeCopy(const FileWay& way, PreparedCopy& copy, bool isTop) {
    const NewPlaces::Place place = places.placeOf(way);
    if (place.targets != std::vector{way.target} || (moves && place.remains)) return false;
    if (!run.begin(way.source) || (moves && isBeingWritten(way.source))) return false;
    if (moves) copy.file.skipSync(diskOf(way.target).syncsAsWhole);
    if (!isUnchanged(copy.original, way.source) || !copy.file.commit()) return false;
    remember(way.target);
    if (isTop) run.result.brought.push_back({way.source, way.target});
    if (moves) moved.push_back({way.source, way.target, copy.original});
    run.finishOne();
    run.addBytes(uint64_t(copy.original.st_size));
    return true;
}

// Returns true if the item has arrived with all its contents.
bool Transfer::bringItem(const FileWay& way, bool isTop) {
    const std::string& source = way.source;
    const auto [targets, remains] = places.placeOf(way);
    if (targets.empty() || !run.begin(source)) return false;
    const std::string& target = targets[0];
    Item item{.source = source, .status = {}, .target = target, .moves = moves && !remains};
    bool possible = run.attempt([&]() -> Result<void> {
        auto status = fileStatus(source);
        if (!status) return status.error();
        item.status = *status;
        if (moves && item.isFolder())
            if (const auto may = isTop ? mayLeave(source) : mayTakeApart(source); !may) return may;
        // The target can be reached through a mount inside the source.
        const std::string place = isTop ? path::parent(target) : run.result.brought.back().to;
        const bool isInside = isTop ? liesInside(place, *status) : isSameItem(topFolder, *status);
        if (item.isFolder() && (isInside || isSeenAbove(source, *status, place)))
            return Error{ELOOP, displayText(path::fileName(source)) + " can't go into itself"};
        return {};
    });
    for (size_t i = 1; possible && i < targets.size(); ++i) {
        Item copy{.source = source, .status = item.status, .target = targets[i]};
        (void)findPlace(copy); // it has reported a failure
    }
    if (!possible || !findPlace(item)) {
        places.noteStays(source);
        return false;
    }
    if (isTop) run.result.brought.push_back({source, item.target});
    if (item.hasLeft) run.result.moved.push_back({source, item.target});
    if (!item.isFolder()) settle(item, target, isTop);
    if (isTop && item.isFolder()) topFolder = fileStatus(item.target).valueOr({});
    run.finishOne();
    if (item.isRenamed) return true;
    const bool isWhole = !item.isFolder() || bringContents(item);
    // A part that looked complete would let users delete the original. Lists cut off the end of long names.
    if (isTop && !isWhole && run.stopped() && !item.replaces) {
        std::string& place = run.result.brought.back().to;
        const std::string name = "(incomplete) " + path::fileName(place);
        const std::string part = freeNameBeside(path::join(path::parent(place), name));
        if (renameWithoutReplacing(place, part)) remember(place = part);
    }
    if (item.moves && isWhole) moved.push_back({source, item.target, item.status});
    return isWhole;
}

// Copies or moves the item itself, after asking the user if the name is taken. What this operation has brought is never
// replaced, since the user's answer is about files that were there before.
bool Transfer::findPlace(Item& item) {
    for (;;) {
        bool isTaken = false;
        bool done = run.attempt([&]() -> Result<void> {
            auto result = put(item);
            isTaken = !result && result.error().code == EEXIST && !item.replaces;
            return isTaken ? Result<void>() : result;
        });
        if (done && !isTaken && !(item.replaces && item.isFolder())) remember(item.target);
        if (!done || !isTaken) return done;
        if (!areFolders(item.source, item.target) && places.hasBrought(item.target)) {
            item.target = places.freePlaceOf(item.source, item.target);
            continue;
        }
        switch (run.ask(item.source, item.target)) {
        case Collision::keepBoth: item.target = places.freePlaceOf(item.source, item.target); break;
        case Collision::replace: item.replaces = true; break;
        case Collision::skip:
        case Collision::stop: return false;
        }
    }
}

// The disk that a copy goes to.
Transfer::Disk& Transfer::diskOf(const std::string& copy) {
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

void Transfer::remember(const std::string& path) {
    places.noteArrived(path);
    if (needsSync) diskOf(path).copy = path;
}

bool Transfer::bringContents(const Item& item) {
    std::vector<FileWay> ways;
    std::vector<Original> surplus; // files about the folder, if the target has its own
    bool isWhole = run.attempt([&]() -> Result<void> {
        auto names = namesIn(item.source);
        if (!names) return names.error();
        for (const std::string& name : *names) {
            const FileWay way = {path::join(item.source, name), path::join(item.target, name)};
            const auto own = item.replaces && describesFolder(name) ? fileStatus(way.source) : Error{};
            if (own && fileStatus(way.target))
                surplus.push_back({way.source, way.target, *own});
            else
                ways.push_back(way);
        }
        return {};
    });
    if (moves || item.replaces) ways = places.inOrder(ways);
    if (moves && item.replaces) // merges two folders, where files within a volume can still be renamed one by one
        for (const FileWay& way : ways)
            isWhole &= bringItem(way, false);
    else
        isWhole &= bringAll(ways, false);
    if (moves && isWhole) moved.insert(moved.end(), surplus.begin(), surplus.end());
    if (!item.replaces) finishFolder(item.source, item.status, item.target);
    return isWhole;
}

// Called when a file has arrived. Moves the texts of a replaced file to the trash, and keeps a changed name for the
// files that follow it. In folders those that would stay go as well if new ones follow, which would else ask to
// replace them.
void Transfer::settle(const Item& item, const std::string& wanted, bool isTop) {
    if (item.replaces) std::ranges::move(partFromReplaced(item.target), std::back_inserter(run.result.trashed));
    for (const Companion& each : companions)
        if (each.staysForSuccessor && item.replaces && !isTop && fileStatus(item.source + each.ending))
            if (auto old = putAside(item.target + each.ending)) run.result.trashed.push_back(std::move(*old));
    if (item.target != wanted) places.noteRenamed(item.source, item.target);
}

// Two paths may mean the same file: by a link to its folder, a folder that is mounted twice, a spelling with other
// upper and lower case letters, or a hard link. Replacing one by the other would delete the only file.
Transfer::Identity Transfer::identityOf(const Item& item) {
    if (isOtherSpelling(item.source, item.target)) return Identity::spelling;
    if (isSeenTwice(item.source, item.status, item.target)) return Identity::same;
    if (!isSameItem(item.status, item.target)) return Identity::other;
    return item.isFolder() || path::sameEntry(item.source, item.target) ? Identity::same : Identity::secondName;
}

Result<void> Transfer::put(Item& item) {
    const Identity identity = item.moves || item.replaces ? identityOf(item) : Identity::other;
    if (item.moves && (identity == Identity::same || identity == Identity::spelling)) {
        item.isRenamed = true;
        item.hasLeft = identity == Identity::spelling;
        return item.hasLeft ? respell(item) : Result<void>();
    }
    const bool targetIsFolder = item.replaces && isRealFolder(item.target);
    if (targetIsFolder != (item.replaces && item.isFolder())) {
        std::string name = displayText(path::fileName(item.target));
        return Error{targetIsFolder ? EISDIR : ENOTDIR, targetIsFolder
                                                            ? name + " is a folder, and a file can't take its place"
                                                            : name + " is a file, and a folder can't take its place"};
    }
    if (!item.moves && identity != Identity::other) return systemError("copy onto itself", item.source, ELOOP);
    if (targetIsFolder) return {}; // both are folders, whose contents are merged
    if (item.replaces && isMarkedReadOnly(item.target)) return systemError("replace", item.target, EACCES);
    if (item.moves) {
        auto renamed = identity == Identity::secondName && item.replaces ? deleteFile(item.source) : rename(item);
        item.isRenamed = item.hasLeft = bool(renamed);
        // Both names had the same picture, so its companions remain valid.
        if (renamed && identity == Identity::secondName) item.replaces = false;
        if (renamed || renamed.error().code != EXDEV) return renamed;
        if (!std::exchange(needsSync, true)) // the first item that leaves its disk: now the total matters
            for (const FileWay& way : left)
                run.count(way.source);
    }
    // Another program may have finished the file while a question was open.
    item.status = fileStatus(item.source).valueOr(item.status);
    return item.replaces ? copyOver(item) : copyTo(item, item.target);
}

Result<void> Transfer::rename(const Item& item) {
    if (!item.replaces) return renameWithoutReplacing(item.source, item.target);
    if (::rename(item.source.c_str(), item.target.c_str()) != 0) return systemError("move", item.source, errno);
    return {};
}

// Renames within the source's folder, because the target may name that folder by another path.
Result<void> Transfer::respell(const Item& item) {
    const std::string target = path::join(path::parent(item.source), path::fileName(item.target));
    const int failed = ::rename(item.source.c_str(), target.c_str()) == 0 ? 0 : errno;
    const auto names = fileStatus(item.source) ? namesIn(path::parent(item.source)) : Error{};
    if (!names || std::ranges::find(*names, path::fileName(item.source)) == names->end())
        return failed ? systemError("rename", item.source, failed) : Result<void>();
    // Volumes that take both spellings for one file ignore the call, and some servers refuse it. The name in between
    // can be seen, so that nothing seems lost if the disk is taken out now.
    const std::string between = freeNameBeside(item.source);
    if (auto renamed = renameWithoutReplacing(item.source, between); !renamed) return renamed;
    auto renamed = renameWithoutReplacing(between, target);
    if (!renamed) (void)renameWithoutReplacing(between, item.source);
    return renamed;
}

// Copies under a temporary name first, so that the old file remains until the new one is complete. If the old file is a
// link, the link is replaced, not its target.
Result<void> Transfer::copyOver(const Item& item) {
    std::string temporary = partialName(item.target);
    if (auto copied = copyTo(item, temporary); !copied) return copied;
    if (::rename(temporary.c_str(), item.target.c_str()) == 0) return {};
    int code = errno;
    unlink(temporary.c_str());
    return systemError("replace", item.target, code);
}

Result<void> Transfer::copyTo(const Item& item, const std::string& target) {
    if (item.isFolder()) return createFolder(target);
    if (S_ISLNK(item.status.st_mode)) return copyLink(item.source, item.status, target);
    if (S_ISREG(item.status.st_mode)) return copyFileTo(item, target);
    return Error{EOPNOTSUPP, displayText(path::fileName(item.source)) + " is no file that can be copied"};
}

// A file that another program changes meanwhile gets no copy: that may lack a part, and would replace an older file or
// be taken for the whole one.
Result<void> Transfer::copyFileTo(const Item& item, const std::string& target) {
    const uint64_t before = run.progress.bytes;
    buffer.resize(1 << 20);
    const auto hear = [&](uint64_t bytes) { return run.addBytes(bytes); };
    auto copy = prepareCopy({item.source, target}, buffer, needsSync, hear);
    auto copied = copy ? Result<void>() : copy.error();
    if (copied && (item.moves || wasJustWritten(item.source))) copied = mayReplaceOriginal(item.status, item.source);
    if (copied && item.moves) copy->skipSync(diskOf(target).syncsAsWhole);
    if (copied) copied = copy->commit();
    if (!copied) run.progress.bytes = before;
    return copied;
}

// Deletes the originals, after all copies have been written to their disks. Users delete the copies of what they have
// cancelled, so until here, cancelling keeps all originals. Afterwards it would leave a part of them, so it is ignored.
void Transfer::removeMoved() {
    if (moved.empty() || (needsSync && !run.begin(moved[0].path))) return;
    std::string last; // the last original that couldn't be deleted
    std::set<std::string> kept;
    const auto isKept = [&](const std::string& file) { return kept.contains(file); };
    for (const Original& original : moved) {
        const bool isFolder = S_ISDIR(original.status.st_mode);
        if (std::ranges::any_of(places.ownersOf(original.path), isKept) ||
            (isFolder && path::isWithin(last, original.path)))
            continue;
        const auto now = fileStatus(original.path), copy = fileStatus(original.copy);
        // The volume is mounted twice with different device numbers, and this path is already the new file.
        if (now && copy && now->st_ino != original.status.st_ino && isWrittenAlike(*now, *copy) &&
            isOneFolder(path::parent(original.path), path::parent(original.copy))) {
            kept.insert(original.path);
            continue;
        }
        run.progress.hasArrived = bool(copy); // users delete originals themselves if they read that these were copied
        if (run.complete(original.path, [&] { return remove(original); })) {
            run.result.moved.push_back({original.path, original.copy});
            continue;
        }
        last = original.path;
        kept.insert(last);
    }
    run.progress.hasArrived = false;
}

// Copying many files takes long, and meanwhile other programs may change both places.
Result<void> Transfer::remove(const Original& original) const {
    if (!fileStatus(original.copy)) {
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
