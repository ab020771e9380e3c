#include "platform/shell/transfer.h"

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

void Transfer::bring(std::span<const FileWay> given) {
    const std::vector<FileWay> ways = places.inOrder(given);
    if (moves) {
        for (const FileWay& way : ways) // files that are in their place already stay there as if they had been brought
            if (path::sameEntry(way.source, way.target)) noteArrived(way.target);
        for (const FileWay& way : ways) {
            left = std::span(&way, ways.data() + ways.size());
            bringItem(way, true);
        }
    } else {
        const auto leavesDisk = [](const FileWay& way) { return !path::sameVolume(way.source, way.target); };
        if (run.isShown() && std::ranges::any_of(ways, leavesDisk)) originals.requireSync();
        bringAll(ways, true);
    }
    originals.finish(places);
}

// Returns false if anything wasn't copied or moved. Small files are copied in advance; those that failed are tried
// again one by one.
bool Transfer::bringAll(std::span<const FileWay> ways, bool isTop) {
    constexpr size_t atOnce = 128;
    bool isWhole = true;
    while (!ways.empty() && !run.stopped()) {
        const auto next = ways.first(std::min(atOnce, ways.size()));
        auto copies = prepareSmallCopies(next, originals.needsSync());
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
    if (moves) copy.file.skipSync(originals.syncsAsWhole(way.target));
    if (!isUnchanged(copy.original, way.source) || !copy.file.commit()) return false;
    noteArrived(way.target);
    if (isTop) run.result.brought.push_back({way.source, way.target});
    if (moves) originals.add({way.source, way.target, copy.original});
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
        (void)putOrAsk(copy); // it has reported a failure
    }
    if (!possible || !putOrAsk(item)) {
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
        if (renameWithoutReplacing(place, part)) noteArrived(place = part);
    }
    if (item.moves && isWhole) originals.add({source, item.target, item.status});
    return isWhole;
}

// Copies or moves the item itself, after asking the user if the name is taken. What this operation has brought is never
// replaced, since the user's answer is about files that were there before.
bool Transfer::putOrAsk(Item& item) {
    for (;;) {
        bool isTaken = false;
        bool done = run.attempt([&]() -> Result<void> {
            auto result = put(item);
            if (!result && result.error().code == ENOENT && fileStatus(item.source))
                result = Error{ENOLINK, "the folder for it has gone"};
            isTaken = !result && result.error().code == EEXIST && !item.replaces;
            return isTaken ? Result<void>() : result;
        });
        if (done && !isTaken && !(item.replaces && item.isFolder())) noteArrived(item.target);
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

// To be called for each new item, however it has come: `places` keeps later ones from taking its name, and `originals`
// awaits its disk.
void Transfer::noteArrived(const std::string& path) {
    places.noteArrived(path);
    originals.noteArrived(path);
}

bool Transfer::bringContents(const Item& item) {
    std::vector<FileWay> ways;
    std::vector<KeptOriginals::Original> surplus; // files about the folder, if the target has its own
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
    if (moves && isWhole)
        for (const auto& each : surplus)
            originals.add(each);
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
        if (!originals.needsSync()) // the first item that leaves its disk, so now it takes long enough for a total
            for (const FileWay& way : left)
                run.count(way.source);
        originals.requireSync();
    }
    // Another program may have finished the file while a question was open.
    item.status = fileStatus(item.source).valueOr(item.status);
    return item.replaces ? copyOver(item) : copyTo(item, item.target);
}

Result<void> Transfer::rename(const Item& item) {
    return (item.replaces ? renameReplacing : renameWithoutReplacing)(item.source, item.target);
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
    const auto replaced = renameReplacing(temporary, item.target);
    if (!replaced) unlink(temporary.c_str());
    return replaced;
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
    auto copy = prepareCopy({item.source, target}, buffer, originals.needsSync(), hear);
    auto copied = copy ? Result<void>() : copy.error();
    if (copied && (item.moves || wasJustWritten(item.source))) copied = mayReplaceOriginal(item.status, item.source);
    if (copied && item.moves) copy->skipSync(originals.syncsAsWhole(target));
    if (copied) copied = copy->commit();
    if (!copied) run.progress.bytes = before;
    return copied;
}
