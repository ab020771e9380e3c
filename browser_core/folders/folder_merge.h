// Brings a folder's items in line with what was found on the disk, and tells the host each difference: added and
// changed items in their order, then those that are gone, then that the list is another one.
#pragma once

#include "browser_core/folders/folder.h"

class FolderMerge {
public:
    // With forgetsSigns, what files say inside is read again also where none has changed.
    FolderMerge(Folder& folder, bool forgetsSigns)
        : folder(folder)
        , forgetsSigns(forgetsSigns) {}
    void run(ScanResult found);

private:
    void take(std::vector<ItemData> found);
    void update(Item& item, ItemData data);
    void add(ItemData data, uint32_t rank);
    KpxItem replacedBy(const ItemData& data) const;
    bool isReplacement(KpxItem item) const;
    void placeReplacements();
    void notePlace(const Item& item);
    bool takePlaceBefore(Item& item);
    void keepUserPlaces();
    void placeItems();
    // False = the folder was closed by a notice.
    bool tellArrivals();
    bool tellDepartures();
    void showAnew(Item& item);

    Folder& folder;
    const bool forgetsSigns;
    std::vector<std::unique_ptr<Item>> added;
    struct Place {
        FileStamp stamp;
        int32_t userIndex;
    };
    std::unordered_map<std::string, Place> before;     // in the user's order, of files that are gone or others now
    std::unordered_map<KpxItem, KpxItem> replacements; // the same files under their old and their new names
};
