// Updates the items of a folder after a scan and notifies the host of each difference: first of added and changed items
// in their order, then of removed ones, and finally that the list has changed.
#pragma once

#include <unordered_set>

#include "browser_core/folders/folder.h"

class FolderMerge {
public:
    // forgetsSigns: reads the indicators (text, shooting data, sound) of unchanged files again, too.
    FolderMerge(Folder& folder, bool forgetsSigns)
        : folder(folder)
        , forgetsSigns(forgetsSigns) {}
    void run(ScanResult found);

private:
    void take(std::vector<ItemData> found);
    void update(Item& item, ItemData data);
    bool isMoved(const ItemData& before, const ItemData& now) const;
    void add(ItemData data, uint32_t rank);
    bool awaitsPicture(const ItemData& data) const;
    bool isLinkRenamed(const ItemData& data) const;
    KpxItem replacedBy(const ItemData& data);
    bool isReplacement(KpxItem item) const;
    void placeReplacements();
    void notePlace(const Item& item);
    bool takePlaceBefore(Item& item);
    void keepUserPlaces();
    void placeItems();
    void sort();
    // These return false if a notification has closed the folder.
    bool tellArrivals();
    bool tellDepartures();
    void showAnew(Item& item);

    Folder& folder;
    const bool forgetsSigns;
    bool isArranged = false; // by another window or program
    bool hasMoved = false;   // a known item belongs elsewhere in the order
    std::vector<std::unique_ptr<Item>> added;
    struct Place {
        FileStamp stamp;
        int32_t userIndex;
    };
    // Positions in the user's order of removed and changed files, by their old path.
    std::unordered_map<std::string, Place> before;
    std::unordered_map<KpxItem, KpxItem> replacements; // new items of renamed files, by their old items
    std::unordered_set<KpxItem> successors;            // the new items in `replacements`
    // Old items by their paths; filled when it is needed. Thousands of links can be renamed between two scans.
    std::unordered_map<std::string, KpxItem> knownPaths;
};
