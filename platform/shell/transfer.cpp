#include "platform/shell/transfer.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/sysmacros.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <tuple>
#include <unordered_map>

#include "platform/base/file_attributes.h"
#include "platform/base/partial_files.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/same_content.h"
#include "platform/base/text.h"
#include "platform/shell/companions.h"
#include "platform/shell/fixed_places.h"
#include "platform/shell/folder_tree.h"
#include "platform/shell/volumes.h"

namespace {
Result<void> copyLink(const std::string& source, const struct stat& status, const std::string& target) {
    std::string text(PATH_MAX, '\0');
    ssize_t length = readlink(source.c_str(), text.data(), text.size());
    if (length < 0) return systemError("read the link", source, errno);
    text.resize(size_t(length));
    if (symlink(text.c_str(), target.c_str()) != 0) {
        const bool knowsNone = errno == EPERM || errno == EOPNOTSUPP; // EPERM: the volume doesn't support links
        return systemError("make", target, knowsNone ? ENOSYS : errno);
    }
    timespec times[] = {status.st_atim, status.st_mtim};
    utimensat(AT_FDCWD, target.c_str(), times, AT_SYMLINK_NOFOLLOW);
    return {};
}

// Copies a folder's own attributes. That comes last, because adding files changes its times.
void finishFolder(const std::string& source, const struct stat& status, const std::string& target) {
    int from = open(source.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    int to = open(target.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (from >= 0 && to >= 0) {
        copyExtendedAttributes(from, to);
        fchmod(to, status.st_mode & 0777);
        timespec times[] = {status.st_atim, status.st_mtim};
        futimens(to, times);
    }
    if (from >= 0) close(from);
    if (to >= 0) close(to);
}

bool isSameItem(const struct stat& one, const struct stat& other) {
    return one.st_ino == other.st_ino && one.st_dev == other.st_dev;
}
bool isSameItem(const struct stat& status, const std::string& other) {
    const auto found = fileStatus(other);
    return found && isSameItem(status, *found);
}

// True for file systems like FAT and exFAT, where the system may assign new inode numbers to files that it hasn't used
// for a while.
bool hasPassingNumbers(const std::string& path, dev_t device) {
    struct statfs volume;
    if (major(device) == 0 || statfs(path::parent(path).c_str(), &volume) != 0) return false;
    const auto type = uint32_t(volume.f_type);
    return type == MSDOS_SUPER_MAGIC || type == EXFAT_SUPER_MAGIC || type == FUSE_SUPER_MAGIC;
}

bool isStillThere(const struct stat& before, const std::string& path) {
    const auto now = fileStatus(path);
    return now && now->st_dev == before.st_dev &&
           (now->st_ino == before.st_ino || hasPassingNumbers(path, now->st_dev));
}

// The key for all files that a sound may belong to: its path in lower case without the extension. The slash at the end
// distinguishes it from the paths of files.
std::string soundOwners(const std::string& file) { return lowerText(path::withExtension(file, "")) + "/"; }

// Returns the picture that texts or a backup belong to, for a sound soundOwners(), and for all others the file itself.
std::string ownerOf(const std::string& file) {
    if (path::hasExtension(file, soundEnding)) return soundOwners(file);
    const bool isCompanion =
        std::ranges::any_of(companions, [&](const Companion& each) { return path::hasExtension(file, each.ending); });
    return isCompanion ? path::withExtension(file, "") : file;
}

// Sorts texts, backups and sounds right behind their picture, since its new name decides on theirs.
std::vector<FileWay> inOrder(std::span<const FileWay> ways) {
    std::unordered_map<std::string, size_t> files;
    for (size_t i = 0; i < ways.size(); ++i) {
        files[ways[i].source] = i;
        if (!path::hasExtension(ways[i].source, soundEnding)) files[soundOwners(ways[i].source)] = i;
    }
    std::vector<std::tuple<size_t, bool, size_t>> turns;
    for (size_t i = 0; i < ways.size(); ++i) {
        const auto owner = files.find(ownerOf(ways[i].source));
        const size_t turn = owner == files.end() ? i : owner->second;
        turns.emplace_back(turn, turn != i, i);
    }
    std::ranges::sort(turns);
    std::vector<FileWay> ordered;
    for (const auto& [turn, follows, i] : turns)
        ordered.push_back(ways[i]);
    return ordered;
}

// The file may have changed, because a question can be open for long.
bool isUnchanged(const struct stat& before, const std::string& path) {
    auto now = fileStatus(path);
    return now && isStillThere(before, path) && now->st_size == before.st_size &&
           now->st_mtim.tv_sec == before.st_mtim.tv_sec && now->st_mtim.tv_nsec == before.st_mtim.tv_nsec;
}
} // namespace

// Compares the name with the folder's list, because some volumes return different inodes for different spellings.
bool isOtherSpelling(const std::string& file, const std::string& target) {
    const std::string before = path::fileName(file), name = path::fileName(target), folder = path::parent(file);
    if (name == before || lowerText(name) != lowerText(before) || !path::sameFile(folder, path::parent(target)))
        return false;
    const auto one = fileStatus(file), other = fileStatus(target);
    if (one && other && one->st_nlink == 1 && one->st_ino == other->st_ino && one->st_dev == other->st_dev) return true;
    const auto names = namesIn(folder);
    return names && std::ranges::find(*names, name) == names->end();
}

bool areOneTarget(const std::string& one, const std::string& other) {
    if (one == other) return true;
    const std::string folder = path::parent(one);
    if (lowerText(one) != lowerText(other) || !path::sameFile(folder, path::parent(other))) return false;
    // Only the volume knows whether it ignores case, so this tries it.
    const auto probe = createTempFile(folder, ".case");
    if (!probe) return false;
    const bool ignoresCase = fileExists(path::join(folder, upperText(path::fileName(*probe))));
    (void)deleteFile(*probe);
    return ignoresCase;
}

void Transfer::bring(std::span<const FileWay> given) {
    const std::vector<FileWay> ways = inOrder(given);
    if (!moves) {
        bringAll(ways, true);
        return;
    }
    for (const FileWay& way : ways) {
        isCounted = false; // most files are moved by renaming, which needs no total
        moved.clear();
        bringItem(way, true);
        removeMoved();
    }
}

// Returns false if anything wasn't copied or moved. Small files are copied in advance; those that failed are tried
// again one by one.
bool Transfer::bringAll(std::span<const FileWay> ways, bool isTop) {
    constexpr size_t atOnce = 128;
    bool isWhole = true;
    while (!ways.empty() && !run.stopped()) {
        const auto next = ways.first(std::min(atOnce, ways.size()));
        auto copies = prepareSmallCopies(next);
        for (size_t i = 0; i < next.size(); ++i)
            isWhole &=
                (copies[i] && takeCopy(next[i], *copies[i], isTop)) || bringItem(next[i], isTop) == Arrived::whole;
        ways = ways.subspan(next.size());
    }
    return isWhole && ways.empty();
}

bool Transfer::takeCopy(const FileWay& way, PreparedCopy& copy, bool isTop) {
    if (targetOf(way) != way.target) return false;
    if (!run.begin(way.source) || !isUnchanged(copy.original, way.source) || !copy.file.commit()) return false;
    if (isTop) run.result.brought.push_back({way.source, way.target});
    if (moves) moved.push_back({way.source, copy.original});
    run.finishOne();
    run.addBytes(uint64_t(copy.original.st_size));
    return true;
}

Transfer::Arrived Transfer::bringItem(const FileWay& way, bool isTop) {
    const std::string& source = way.source;
    const std::optional<std::string> target = targetOf(way);
    if (!target || !run.begin(source)) return Arrived::no;
    Item item{source, {}, *target};
    bool possible = run.attempt([&]() -> Result<void> {
        auto status = fileStatus(source);
        if (!status) return status.error();
        item.status = *status;
        if (moves && item.isFolder())
            if (const auto may = isTop ? mayLeave(source) : mayTakeApart(source); !may) return may;
        // The target can be reached through a mount inside the source.
        const bool isTarget = !isTop && isSameItem(topFolder, *status);
        if (isTarget || (isTop && item.isFolder() && liesInside(path::parent(*target), *status)))
            return Error{ELOOP, displayText(path::fileName(source)) + " can't go into itself"};
        return {};
    });
    if (!possible || !findPlace(item)) {
        places[source] = "";
        return Arrived::no;
    }
    if (isTop) run.result.brought.push_back({source, item.target});
    if (!item.isFolder()) settle(item, *target, isTop);
    if (isTop && item.isFolder()) topFolder = fileStatus(item.target).valueOr({});
    run.finishOne();
    if (item.isRenamed) return Arrived::whole;
    Arrived arrived = item.isFolder() ? bringContents(item) : Arrived::whole;
    if (moves && arrived == Arrived::whole) moved.push_back({source, item.status});
    return arrived;
}

// Copies or moves the item itself, after asking the user if the name is taken.
bool Transfer::findPlace(Item& item) {
    for (;;) {
        bool isTaken = false;
        bool done = run.attempt([&]() -> Result<void> {
            auto result = put(item);
            isTaken = !result && result.error().code == EEXIST && !item.replaces;
            return isTaken ? Result<void>() : result;
        });
        if (!done || !isTaken) return done;
        switch (run.ask(item.source, item.target)) {
        case Collision::keepBoth: item.target = freeNameBeside(item.target); break;
        case Collision::replace: item.replaces = true; break;
        case Collision::skip:
        case Collision::stop: return false;
        }
    }
}

Transfer::Arrived Transfer::bringContents(const Item& item) {
    std::vector<FileWay> ways;
    bool isWhole = run.attempt([&]() -> Result<void> {
        auto names = namesIn(item.source);
        if (!names) return names.error();
        for (const std::string& name : *names)
            ways.push_back({path::join(item.source, name), path::join(item.target, name)});
        return {};
    });
    if (item.replaces) ways = inOrder(ways);
    if (moves && item.replaces) // merges two folders, where files within a volume can still be renamed one by one
        for (const FileWay& way : ways)
            isWhole &= bringItem(way, false) == Arrived::whole;
    else
        isWhole &= bringAll(ways, false);
    if (!item.replaces) finishFolder(item.source, item.status, item.target);
    return isWhole ? Arrived::whole : Arrived::partly;
}

// Texts, backups and sounds follow the new name of their picture. Returns nothing if that was skipped and the target
// has another picture of its name, which must not get these texts. Sounds aren't skipped, since other files may use
// them.
std::optional<std::string> Transfer::targetOf(const FileWay& way) const {
    const std::string owner = ownerOf(way.source);
    const auto place = owner == way.source ? places.end() : places.find(owner);
    if (place == places.end()) return way.target;
    if (!place->second.empty()) return place->second + path::extension(way.source);
    // By an earlier operation.
    const bool isCopied = !moves && haveSameContent(owner, path::withExtension(way.target, ""));
    return isCopied ? std::optional(way.target) : std::nullopt;
}

// Called when a file has arrived. Moves the texts of a replaced file to the trash, and keeps a changed name for the
// files that follow it. In folders the old backup goes as well if a new one follows, which would else ask to replace
// it.
void Transfer::settle(const Item& item, const std::string& wanted, bool isTop) {
    if (item.replaces) std::ranges::move(partFromReplaced(item.target), std::back_inserter(run.result.trashed));
    if (item.replaces && !isTop && fileStatus(item.source + cameraDataBackupEnding))
        if (auto old = putAside(item.target + cameraDataBackupEnding)) run.result.trashed.push_back(std::move(*old));
    if (item.target == wanted) return;
    places[item.source] = item.target;
    places[soundOwners(item.source)] = path::withExtension(item.target, "");
}

// Two paths may mean the same file: by a link to its folder, a folder that is mounted twice, a spelling with other
// upper and lower case letters, or a hard link. Replacing one by the other would delete the only file.
Transfer::Identity Transfer::identityOf(const Item& item) {
    if (isOtherSpelling(item.source, item.target)) return Identity::spelling;
    if (!isSameItem(item.status, item.target)) return Identity::other;
    const bool isOneEntry = path::fileName(item.source) == path::fileName(item.target) &&
                            path::sameFile(path::parent(item.source), path::parent(item.target));
    return isOneEntry || item.isFolder() ? Identity::same : Identity::secondName;
}

Result<void> Transfer::put(Item& item) {
    const Identity identity = moves ? identityOf(item) : Identity::other;
    if (identity == Identity::same || identity == Identity::spelling) {
        item.isRenamed = true;
        return identity == Identity::same ? Result<void>() : respell(item);
    }
    const bool targetIsFolder = item.replaces && isRealFolder(item.target);
    if (targetIsFolder != (item.replaces && item.isFolder())) {
        std::string name = displayText(path::fileName(item.target));
        return Error{targetIsFolder ? EISDIR : ENOTDIR, targetIsFolder
                                                            ? name + " is a folder, and a file can't take its place"
                                                            : name + " is a file, and a folder can't take its place"};
    }
    if (item.replaces && !moves && isSameItem(item.status, item.target))
        return systemError("copy onto itself", item.source, ELOOP);
    if (targetIsFolder) return {}; // both are folders, whose contents are merged
    if (item.replaces && isMarkedReadOnly(item.target)) return systemError("replace", item.target, EACCES);
    if (moves) {
        auto renamed = identity == Identity::secondName && item.replaces ? deleteFile(item.source) : rename(item);
        item.isRenamed = bool(renamed);
        // Both names had the same picture, so its companions remain valid.
        if (renamed && identity == Identity::secondName) item.replaces = false;
        if (renamed || renamed.error().code != EXDEV) return renamed;
        if (!isCounted) run.count(item.source);
        isCounted = true;
        needsSync = true;
    }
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
    if (::rename(item.source.c_str(), target.c_str()) != 0) return systemError("rename", item.source, errno);
    return {};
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
    if (S_ISREG(item.status.st_mode)) return copyFileTo(item.source, target);
    return Error{EOPNOTSUPP, displayText(path::fileName(item.source)) + " is no file that can be copied"};
}

Result<void> Transfer::copyFileTo(const std::string& source, const std::string& target) {
    const uint64_t before = run.progress.bytes;
    buffer.resize(1 << 20);
    auto copy = prepareCopy({source, target}, buffer, [&](uint64_t bytes) { return run.addBytes(bytes); });
    auto copied = copy ? copy->commit() : copy.error();
    if (!copied) run.progress.bytes = before;
    return copied;
}

// Deletes the originals after the copies have been written to the disk. This also happens after the user has cancelled:
// files that were copied completely count as moved.
void Transfer::removeMoved() {
    if (moved.empty()) return;
    const std::string& arrived = run.result.brought.back().to;
    if (needsSync && !run.complete(arrived, [&] { return syncVolumeOf(arrived); })) return;
    std::string kept; // the last original that couldn't be deleted
    for (const Original& original : moved) {
        // If a volume is mounted twice with different device numbers, this path may already be the new file.
        const bool isFolder = S_ISDIR(original.status.st_mode);
        if (!isStillThere(original.status, original.path) || (isFolder && path::isWithin(kept, original.path)))
            continue;
        const bool isGone = run.complete(original.path, [&] {
            if (isFolder) return removeFolder(original.path);
            if (isUnchanged(original.status, original.path)) return deleteFile(original.path);
            const std::string name = displayText(path::fileName(original.path));
            return Result<void>(Error{EBUSY, name + " was changed meanwhile, so it stays"});
        });
        if (!isGone) kept = original.path;
    }
}
