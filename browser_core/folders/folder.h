// An opened place with its items. On the owner's thread only.
//
// Workers look at the disk (scan.h); what they find is merged in one step, which tells the host every difference
// (folder_merge.h). Any notice may close the folder: whoever has told one asks isClosed() before going on.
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
    static CFlagList<std::shared_ptr<Folder>>& all(); // in the order of opening
    Folder(std::shared_ptr<Context> context, ItemIdList place);
    ~Folder();

    // The same place again, or an item that is a folder; null when it leads nowhere. With the settings: order, filter,
    // scanning and notify object.
    std::shared_ptr<Folder> duplicate(bool copySettings);
    std::shared_ptr<Folder> openItem(const Item* item, bool copySettings) const;
    // All that show this path and follow its changes.
    static void forceRescans(KpxContext context, const std::string& path);
    // A disk has come or gone there: the computer and the folder around it look.
    static void followVolume(const std::string& path);
    void close(bool reportRemovals);
    bool isClosed() const { return closed; }

    const ItemIdList place;
    const std::string path; // "" for the computer
    const bool isAlbum;
    KpxFolder handle = nullptr;
    const std::shared_ptr<Context>& context() const { return owner.get(); }
    std::optional<ItemData> self; // as an item, when it was asked for last

    // ---- notices
    std::shared_ptr<Notify> advise; // the host's, or the tree's
    void tell(KpxCode code);        // about the folder itself
    void tell(KpxCode code, KpxItem item, bool isRenamed = false);

    // ---- items
    Item* item(KpxItem handle) const; // null when it isn't one of these
    const std::vector<std::unique_ptr<Item>>& items() const { return order; }
    Item* next(const Item* item, int step) const; // the next one that shows; null starts at the end in question
    Item* findItem(const ItemIdList& id) const;

    // ---- order
    void setSortKeys(std::vector<int> keys);
    void sort(); // tells nothing
    void moveItemsAfter(const std::vector<Item*>& moved, Item* anchor);
    void forgetUserOrder();

    // ---- what it shows and follows
    const ItemFilter& filter() const { return shown; }
    void setFilter(ItemFilter filter);
    void setScanning(int32_t mode);
    bool followsChanges() const { return scanning != KpxScanOff; }
    bool rescan(); // at once; false inside of its own notices
    void forceRescan() { isForced = true; }
    void poll(); // the pump's turn
    bool isMerging() const { return merging; }
    uint32_t changes = 0; // KpxChangeMask of the last merge or sort

    // ---- previews of visible items
    void setVisible(Item& item, bool visible, bool cacheOnly);
    void readIndicators(Item& item); // in the background; KpxItemPreview follows
    void readIndicatorsAgain(Item& item);

    // The item that the merge shall keep in its place under a new name.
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
    struct Reasons { // for a scan: what is told when it is merged
        bool forced = false, changed = false;
    };

    std::shared_ptr<Folder> openLike(ItemIdList place, bool copySettings) const;
    void startScan(Reasons reasons);
    void dropScan();
    void finishScan(ScanResult found);
    void merge(ScanResult found, Reasons reasons);
    KnownFiles knownFiles() const;
    void armWatch();
    void armOtherWatches();
    void numberItems();
    bool isByUser() const;
    bool readUserOrder(); // false: none is stored
    void takeUserOrder();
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
    bool userOrderKnown = false, userOrderChanged = false;
    std::unordered_map<std::string, int32_t> leftPlaces; // in the user's order: a file may come back from the trash

    ItemFilter shown;
    bool filterChanged = false; // since the items were looked at

    int32_t scanning = KpxScanOff;
    FolderWatching watching;
    WorkQueue::Ticket scan = 0;
    Clock::time_point restsUntil; // no scan for a mere change begins earlier
    Reasons scanReasons;
    Renaming renaming;
    Reasons waiting; // of scans that were no longer of use
    bool isForced = false, isFilled = false, merging = false, closed = false, keptPosition = false;
};

WorkQueue& scanner();
