// An opened folder with its items. To be used on the owner's thread only.
//
// Workers read the disk (scan.h). FolderMerge then applies the result in one step and notifies the host of each
// difference. Every notification may close the folder, so isClosed() must be checked after each one.
#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <unordered_map>

#include "browser_core/folders/folder_watching.h"
#include "browser_core/folders/item_filter.h"
#include "browser_core/folders/scan.h"
#include "browser_core/thumbnails/notify.h"
#include "platform/base/guarded_list.h"
#include "platform/base/work_queue.h"

class Folder : public std::enable_shared_from_this<Folder> {
public:
    static std::shared_ptr<Folder> open(std::shared_ptr<Context> context, ItemIdList place);
    static std::shared_ptr<Folder> find(KpxFolder handle);
    static CFlagList<std::shared_ptr<Folder>>& all(); // in the order in which they were opened
    Folder(std::shared_ptr<Context> context, ItemIdList place);
    ~Folder();

    // Opens the same place, or an item that is a folder, once more. Returns null if the target doesn't exist.
    // copySettings: copies the order, filter, scanning mode and notify object; duplicate() copies the items, too.
    std::shared_ptr<Folder> duplicate(bool copySettings);
    std::shared_ptr<Folder> openItem(const Item* item, bool copySettings) const;
    // Rescans all folders of the context that show this path and follow changes.
    static void forceRescans(KpxContext context, const std::string& path);
    // To be called when a disk was mounted or removed at the path. Rescans the parent folder, and folders without a
    // path, such as the computer.
    static void followVolume(const std::string& path);
    void close(bool reportRemovals);
    bool isClosed() const { return closed; }

    const ItemIdList place;
    const std::string path; // empty for the computer
    const bool isAlbum;
    KpxFolder handle = nullptr;
    const std::shared_ptr<Context>& context() const { return owner.get(); }
    std::optional<ItemData> self; // describes the folder itself; set by KpxFolderGetItemInfo()

    // ---- notifications
    std::shared_ptr<Notify> advise; // the notify object of the host or of the TreeNode
    void tell(KpxCode code);        // notifies of a change of the folder itself
    void tell(KpxCode code, KpxItem item, bool isRenamed = false);

    // ---- items
    Item* item(KpxItem handle) const; // null if the item doesn't belong to this folder
    const std::vector<std::unique_ptr<Item>>& items() const { return order; }
    // The next visible item in the direction of `step`; null: the first or last one.
    Item* next(const Item* item, int step) const;
    Item* findItem(const ItemIdList& id) const;

    // ---- order
    void setSortKeys(std::vector<int> keys);
    void sort(); // sends no notification
    // Returns false if the order couldn't be stored.
    bool moveItemsAfter(const std::vector<Item*>& moved, Item* anchor);
    void forgetUserOrder();
    bool isAlwaysSorted = false; // renamed and changed items don't keep their positions

    // ---- filter and scanning
    const ItemFilter& filter() const { return shown; }
    void setFilter(ItemFilter filter);
    void setScanning(int32_t mode);
    bool followsChanges() const { return scanning != KpxScanOff; }
    bool rescan(); // immediately; false if a merge is running or the disk doesn't respond
    void forceRescan() { isForced = true; }
    void refresh() { isForced = isSortDue = true; } // also sorts items that have kept their positions
    void poll();                                    // called by KpxCheckForEvents()
    bool isMerging() const { return merging; }
    uint32_t changes = 0; // KpxChangeMask of the last merge or sort

    // ---- previews of visible items
    void setVisible(Item& item, bool visible, bool cacheOnly);
    void readIndicators(Item& item); // in the background, followed by KpxItemPreview
    void readIndicatorsAgain(Item& item);

    // The item that the next merge keeps in its position under its new path.
    struct Renaming {
        std::string newPath;
        KpxItem item = nullptr;
    };
    void expectRenaming(Renaming expected);

private:
    friend class FolderMerge;
    friend class ScanJob;
    using Clock = std::chrono::steady_clock;
    struct PreviewRequest {
        KpxItem item;
        bool isCacheOnly;
    };
    struct Reasons { // the reasons of a scan, which select the notifications after its merge
        bool forced = false, changed = false;
        bool filters = false; // applies a new filter, also to known files
    };

    std::shared_ptr<Folder> openLike(ItemIdList place, bool copySettings) const;
    void copyItems(const Folder& from);
    void startScan(Reasons reasons);
    void dropScan();
    void finishScan(ScanResult found);
    void merge(ScanResult found, Reasons reasons);
    KnownFiles knownFiles(Reasons reasons) const;
    void armWatch();
    void armOtherWatches();
    void numberItems();
    bool isByUser() const;
    bool readUserOrder(); // returns false if no order is stored
    void takeUserOrder();
    bool takeNewerOrder(); // true if another window or program has arranged the folder
    std::vector<const Item*> arranged() const;
    void writeUserOrder();
    void tellOrder();
    void request(Item& item, bool cacheOnly);
    void takePreview(KpxRequest request, HIMAGE image);
    static int32_t notified(void* folder, KpxContext, int32_t code, uintptr_t first, uintptr_t second);

    ContextReference owner;
    std::shared_ptr<Notify> previewNotify;
    std::unordered_map<KpxRequest, PreviewRequest> requests;
    std::vector<std::unique_ptr<Item>> order;

    std::vector<int> sortKeys;
    bool userOrderKnown = false, userOrderChanged = false; // changed: not stored yet
    std::optional<FileStamp> storedOrder;                  // of the file when it was read or written last
    // Positions of missing files in the user's order, in case that they are restored from the trash or pasted back.
    std::unordered_map<std::string, int32_t> leftPlaces;

    ItemFilter shown;
    bool filterChanged = false; // true until the next scan begins
    KnownFiles hidden;          // from the last ScanResult

    int32_t scanning = KpxScanOff;
    FolderWatching watching;
    WorkQueue::Ticket scan = 0;
    Clock::time_point restsUntil; // earliest start of the next scan that isn't forced
    Reasons scanReasons;
    Renaming renaming;
    Reasons waiting; // reasons of scans that were cancelled or whose results were outdated
    bool isForced = false, isFilled = false, merging = false, closed = false;
    bool isSortDue = false; // the next merge sorts all
};

WorkQueue& scanner();
