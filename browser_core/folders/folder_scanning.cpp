// How a folder follows its place.
#include <condition_variable>
#include <set>

#include "browser_core/folders/folder.h"
#include "browser_core/folders/folder_merge.h"
#include "platform/base/path.h"
#include "platform/shell/volumes.h"

WorkQueue& scanner() {
    // Several, so that a slow disk doesn't hold up the others.
    static WorkQueue* queue = new WorkQueue("scanner", 4, WorkQueue::Delivery::whenAsked);
    return *queue;
}

// While a folder keeps changing, looking at it takes a quarter of the time, not all of it.
class ScanJob final : public Job {
public:
    ScanJob(const Folder& folder, Folder::Clock::time_point start)
        : folder(folder.handle)
        , place(folder.place)
        , filter(folder.shown)
        , known(folder.knownFiles())
        , start(start) {}
    void work() override {
        std::mutex lock;
        std::unique_lock guard(lock);
        std::condition_variable_any().wait_until(guard, cancellation.get_token(), start, [] { return false; });
        if (cancellation.stop_requested()) return;
        const auto began = Folder::Clock::now();
        found = scanFolder(place, filter, known);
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

KnownFiles Folder::knownFiles() const {
    KnownFiles known;
    known.reserve(order.size());
    for (const auto& item : order)
        if (!item->data.isFolder && !item->data.isShortcut())
            known[path::fileName(item->data.path)] = {item->data.stamp(), item->data.imageType, !filterChanged};
    return known;
}

void Folder::poll() {
    if (scan || merging) return;
    const bool changed = watching.takeChanges() || waiting.changed; // listens again before the disk is looked at
    const bool forced = std::exchange(isForced, false) || waiting.forced;
    waiting = {};
    if (scanning == KpxScanReport && changed && !forced) {
        tell(KpxFolderChanged);
    } else if (forced || (scanning == KpxScanRescan && changed)) {
        const Reasons reasons{forced, changed && !forced};
        // The first time somebody looks at an empty window. But looking into files takes its time on a far disk.
        if (isFilled || (shown.wantsFiles() && isFar(path))) return startScan(reasons);
        filterChanged = false;
        merge(scanFolder(place, shown), reasons);
    }
}

void Folder::startScan(Reasons reasons) {
    const auto start = reasons.forced ? Clock::now() : restsUntil;
    scan = scanner().add(std::make_unique<ScanJob>(*this, start), WorkQueue::Lane::loose);
    filterChanged = false;
    (scan ? scanReasons : waiting) = reasons;
}

// What it was to tell is still owed.
void Folder::dropScan() {
    if (scanner().cancel(std::exchange(scan, 0))) waiting = scanReasons;
}

void Folder::finishScan(ScanResult found) {
    scan = 0;
    // What was seen before the filter changed, or while files were being moved, may be wrong by now.
    if (filterChanged || context()->suspensions != 0)
        waiting = scanReasons;
    else
        merge(std::move(found), scanReasons);
}

void Folder::merge(ScanResult found, Reasons reasons) {
    const auto self = shared_from_this();
    // A disk that doesn't answer has lost nothing.
    if (found.isThere || !isOutOfReach(path)) FolderMerge(*this, reasons.forced).run(std::move(found));
    if (closed) return;
    isFilled = true;
    if (reasons.forced) tell(KpxFolderRescanned);
    if (reasons.changed && !closed) tell(KpxFolderChanged);
}

bool Folder::rescan() {
    if (merging || closed || isOutOfReach(path)) return false;
    dropScan(); // an older look at the disk must not come after this one
    ScanResult found = scanFolder(place, shown, knownFiles());
    filterChanged = false;
    merge(std::move(found), {});
    return true;
}

void Folder::expectRenaming(Renaming expected) {
    dropScan(); // it may have seen the old name, and its merge would take that for the answer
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
    if (isOutOfReach(path)) return; // it goes on listening as before
    if (watching.takeChanges() && scanning == KpxScanRescan) isForced = true;
    watching.watch(path, shown.classMask);
}

// Places without a path are known by what is in them; links by what they lead to.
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
