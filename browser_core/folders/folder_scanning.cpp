// Scanning of folders and following changes.
#include <algorithm>
#include <condition_variable>
#include <set>

#include "browser_core/folders/folder.h"
#include "browser_core/folders/folder_merge.h"
#include "platform/base/path.h"
#include "platform/shell/volumes.h"

WorkQueue& scanner() {
    // Several workers, so that a slow disk doesn't block the others.
    static WorkQueue* queue = new WorkQueue("scanner", 4, WorkQueue::Delivery::whenAsked);
    return *queue;
}

// While a folder keeps changing, scans are followed by a pause of three times their duration (at most 1 s).
class ScanJob final : public Job {
public:
    ScanJob(const Folder& folder, Folder::Reasons reasons, Folder::Clock::time_point start)
        : folder(folder.handle)
        , place(folder.place)
        , filter(folder.shown)
        , known(folder.knownFiles(reasons))
        , start(start) {}
    void work() override {
        std::mutex lock;
        std::unique_lock guard(lock);
        std::condition_variable_any().wait_until(guard, cancellation.get_token(), start, [] { return false; });
        if (cancellation.stop_requested()) return;
        const auto began = Folder::Clock::now();
        found = scanFolder(place, filter, known, NewPictures::Opened, cancellation.get_token());
        rest = std::min<Folder::Clock::duration>(3 * (Folder::Clock::now() - began), std::chrono::seconds(1));
    }
    void deliver() override {
        const auto asked = Folder::find(folder);
        if (!asked) return;
        asked->restsUntil = Folder::Clock::now() + rest;
        asked->finishScan(std::move(found));
    }

private:
    const KpxFolder folder;
    const ItemIdList place;
    const ItemFilter filter;
    const KnownFiles known;
    const Folder::Clock::time_point start;
    Folder::Clock::duration rest{};
    ScanResult found;
};

// A forced scan looks again into files of unknown type: they may be readable now, with the same size and time.
// Each scan opens only a few of the pictures that are known by their names, so that it soon finds what else has
// changed. If the filter hides more pictures, it opens as many as these, since every scan opens the hidden ones again.
KnownFiles Folder::knownFiles(Reasons reasons) const {
    KnownFiles known;
    known.reserve(order.size());
    constexpr size_t few = 20; // a server takes about a second to open them
    size_t toOpen = std::max(few, hidden.size());
    for (const auto& item : order)
        if (item->data.isTypeByName && toOpen > 0)
            --toOpen;
        else if (!item->data.isFolder && !(reasons.forced && item->data.imageType == KpxNoImage))
            known[path::fileName(item->data.path)] = {item->data.stamp(), item->data.imageType,
                                                      !filterChanged && !reasons.filters, item->data.linkTarget,
                                                      item->data.isTypeByName};
    return known;
}

void Folder::poll() {
    if (scan || merging) return;
    // Restarts the watches before the scan, so that no change is missed.
    const bool changed = watching.takeChanges() || waiting.changed;
    const bool forced = std::exchange(isForced, false) || waiting.forced;
    const bool filters = filterChanged || waiting.filters;
    waiting = {};
    if (scanning == KpxScanReport && changed && !forced) {
        tell(KpxFolderChanged);
    } else if (forced || (scanning == KpxScanRescan && changed)) {
        const Reasons reasons{forced, changed && !forced, filters};
        // The first scan runs immediately, since the user is waiting for a window to fill; but not on network disks,
        // where opening files is slow, nor if an album's pictures are there.
        if (isFilled || (shown.wantsFiles() && isFar(path, isAlbum))) return startScan(reasons);
        filterChanged = false;
        merge(scanFolder(place, shown), reasons);
    }
}

void Folder::startScan(Reasons reasons) {
    const auto start = reasons.forced ? Clock::now() : restsUntil;
    scan = scanner().add(std::make_unique<ScanJob>(*this, reasons, start), WorkQueue::Lane::loose);
    filterChanged = false;
    (scan ? scanReasons : waiting) = reasons;
}

// Cancels the running scan. The next one sends the notifications that it owes.
void Folder::dropScan() {
    if (scanner().cancel(std::exchange(scan, 0))) waiting = scanReasons;
}

void Folder::finishScan(ScanResult found) {
    scan = 0;
    // The result may be wrong if the filter has changed, or if files were being moved, since the scan began.
    if (filterChanged || context()->suspensions != 0)
        waiting = scanReasons;
    else
        merge(std::move(found), scanReasons);
}

void Folder::merge(ScanResult found, Reasons reasons) {
    const auto self = shared_from_this();
    hidden = std::move(found.hidden);
    waiting.changed |= std::ranges::any_of(found.items, &ItemData::isTypeByName); // the next scan opens more of them
    // If the disk doesn't respond, the items stay.
    if (found.isThere || !isOutOfReach(path)) FolderMerge(*this, reasons.forced).run(std::move(found));
    if (closed) return;
    isFilled = true;
    if (reasons.forced) tell(KpxFolderRescanned);
    if (reasons.changed && !closed) tell(KpxFolderChanged);
}

bool Folder::rescan() {
    if (merging || closed || isOutOfReach(path)) return false;
    dropScan(); // the older result of a running scan must not be merged after this one
    KnownFiles known = knownFiles({});
    // Only if poll() follows, which lets a worker open the new pictures.
    const bool isByName = scanning == KpxScanRescan && isFar(path, isAlbum);
    if (isByName) known.insert(hidden.begin(), hidden.end()); // else the filter would let them pass by their names
    ScanResult found = scanFolder(place, shown, known, isByName ? NewPictures::Named : NewPictures::Opened);
    filterChanged = false;
    merge(std::move(found), {});
    return true;
}

void Folder::expectRenaming(Renaming expected) {
    dropScan(); // a running scan may have seen the old name, and its merge would use up the renaming
    renaming = std::move(expected);
}

void Folder::setFilter(ItemFilter filter) {
    shown = std::move(filter);
    filterChanged = isForced = true;
    armWatch();
}

void Folder::setScanning(int32_t mode) {
    if (mode == scanning) return;
    scanning = mode;
    isForced = mode == KpxScanRescan || (isForced && mode != KpxScanOff);
    armWatch();
}

void Folder::armWatch() {
    if (scanning == KpxScanOff) return watching.stop();
    if (isOutOfReach(path)) return; // keeps the existing watch
    if (watching.takeChanges() && scanning == KpxScanRescan) isForced = true;
    watching.watch(path, shown.classMask);
}

// Folders without a path are watched at the parent of an item; targets of links at their parents.
void Folder::armOtherWatches() {
    if (scanning == KpxScanOff) return;
    const auto parentOf = [](const std::string& path) { return path.empty() ? path : path::parent(path); };
    std::set<std::string> places;
    if (!watching.watchesItself())
        for (const auto& item : order)
            if (const std::string parent = parentOf(item->data.path); !parent.empty() && !path::isRoot(parent)) {
                places.insert(parent);
                break;
            }
    for (const auto& item : order)
        if (item->data.isShortcut())
            if (const std::string parent = parentOf(item->data.linkTarget); !path::isRoot(parent))
                places.insert(parent);
    watching.watchOthers(places);
}
