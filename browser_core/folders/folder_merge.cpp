#include "browser_core/folders/folder_merge.h"

#include <algorithm>

#include "browser_core/folders/former_paths.h"
#include "browser_core/folders/item_table.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "platform/base/file.h"
#include "platform/base/time.h"

void FolderMerge::run(ScanResult found) {
    folder.merging = true;
    folder.changes = 0;
    take(std::move(found.items));
    placeItems();
    if (!tellArrivals()) return;
    const bool hasArrivals = folder.changes & (KpxItemsAdded | KpxItemsChanged);
    if (!tellDepartures()) return;
    // Not before, since the host expects a renamed item directly behind the one that it replaces.
    const bool isRefreshed = folder.isSortDue;
    folder.isSortDue &= folder.isForced; // the scan that Folder::refresh() asked for also sorts what it finds
    if (isRefreshed) sort();
    if (hasArrivals || isArranged || isRefreshed) folder.tell(KpxFolderReordered);
    if (folder.isClosed()) return;
    if (folder.changes & (KpxItemsAdded | KpxItemsRemoved | KpxItemsChanged)) folder.armOtherWatches();
    folder.merging = false;
}

void FolderMerge::take(std::vector<ItemData> found) {
    std::unordered_map<ItemIdList, Item*> known;
    known.reserve(folder.order.size());
    for (const auto& item : folder.order) {
        known.emplace(item->data.id, item.get());
        item->state = Item::gone;
    }
    for (uint32_t rank = 0; rank < found.size(); ++rank) {
        const auto old = known.find(found[rank].id);
        if (old == known.end()) {
            add(std::move(found[rank]), rank);
            continue;
        }
        old->second->shellRank = rank;
        update(*old->second, std::move(found[rank]));
    }
    for (const auto& item : folder.order) {
        if (item->state != Item::gone || replacements.contains(item->handle)) continue;
        if (awaitsPicture(item->data)) {
            item->state = Item::settled;
        } else if (!item->awaitsNewName && isLinkRenamed(item->data)) {
            item->state = Item::settled;
            item->awaitsNewName = folder.waiting.changed = true;
        }
    }
}

// True for an album's link whose picture the program has just renamed. The link is updated in the background; until
// then, scans leave it out, since it leads nowhere.
bool FolderMerge::awaitsPicture(const ItemData& data) const {
    if (!folder.isAlbum || !data.isShortcut()) return false;
    // The later path can also be that of another file, which had the picture's name before.
    const auto picture = FileStamp::of(laterPath(data.linkTarget).value_or(""));
    return picture && picture->mayBeMovedFrom(data.stamp()) && fileExists(data.path);
}

// True for an album's link that has a new name which no item shows yet. Links are renamed in the background, and a scan
// meanwhile can find neither name. The next one finds the new name, unless the filter hides it.
bool FolderMerge::isLinkRenamed(const ItemData& data) const {
    const auto later = folder.isAlbum ? laterPath(data.path) : std::nullopt;
    const auto shows = [&](const auto& item) { return item->state != Item::gone && item->data.path == *later; };
    return later && fileExists(*later) && std::ranges::none_of(folder.order, shows) &&
           std::ranges::none_of(added, shows);
}

void FolderMerge::update(Item& item, ItemData data) {
    item.state = Item::settled;
    item.awaitsNewName = false;
    if (!data.isChangedFrom(item.data)) {
        item.data.accessed = data.accessed;
        item.data.isTypeByName = data.isTypeByName;
        if (std::exchange(item.data.note, data.note) != data.note || forgetsSigns) folder.readIndicatorsAgain(item);
        return; // `item.data` isn't replaced, so that pointers from KpxFolderGetItemInfo() stay valid
    }
    RecentPreviews::shared().forget(item.data.target());
    notePlace(item);
    hasMoved |= isMoved(item.data, data);
    item.data = std::move(data);
    item.previewWanted = true;
    item.indicatorsAsked = item.indicatorsRead = false;
    item.indicators = {};
    item.state = Item::changed;
}

// While a file is being copied, it grows, and gets the earlier date of the original last. Turned pictures get the
// present date, which doesn't count, since they would jump away. It is the earlier one if the camera's clock was ahead.
bool FolderMerge::isMoved(const ItemData& before, const ItemData& now) const {
    const int key = folder.sortKeys.empty() ? 0 : std::abs(folder.sortKeys.front());
    const bool isBackdated = now.written < before.written && before.written <= currentFileTime();
    return (key == KpxSortSize && now.size != before.size) || (key == KpxSortWritten && isBackdated);
}

void FolderMerge::add(ItemData data, uint32_t rank) {
    auto item = std::make_unique<Item>();
    item->data = std::move(data);
    item->shellRank = rank;
    item->state = Item::added;
    ItemTable::shared().add(*item, folder);
    if (const KpxItem old = replacedBy(item->data)) replacements[old] = item->handle;
    added.push_back(std::move(item));
}

// Returns the item of the same file under its previous name; null if there is none.
KpxItem FolderMerge::replacedBy(const ItemData& data) {
    const Folder::Renaming& expected = folder.renaming;
    if (!expected.newPath.empty() && data.path == expected.newPath) return expected.item;
    if (!folder.isAlbum) return nullptr;
    KpxItem result = nullptr;
    searchFormerPaths(data.path, [&](const std::string& former) {
        if (knownPaths.empty())
            for (const auto& item : folder.order)
                knownPaths.emplace(item->data.path, item->handle);
        const auto old = knownPaths.find(former);
        if (old != knownPaths.end()) result = old->second;
        return result != nullptr;
    });
    return result;
}

bool FolderMerge::isReplacement(KpxItem item) const { return successors.contains(item); }

// Inserts each replacement behind the item that it replaces.
void FolderMerge::placeReplacements() {
    for (const auto& [old, successor] : replacements)
        successors.insert(successor);
    std::unordered_map<KpxItem, std::unique_ptr<Item>> arrived;
    for (auto& item : added)
        if (isReplacement(item->handle)) arrived[item->handle] = std::move(item);
    std::erase(added, nullptr);
    std::vector<std::unique_ptr<Item>> placed;
    placed.reserve(folder.order.size() + successors.size());
    for (auto& item : folder.order) {
        const auto replaced = replacements.find(item->handle);
        const int32_t userIndex = item->userIndex;
        placed.push_back(std::move(item));
        if (replaced == replacements.end()) continue;
        placed.push_back(std::move(arrived[replaced->second]));
        placed.back()->userIndex = userIndex;
    }
    folder.order = std::move(placed);
}

void FolderMerge::notePlace(const Item& item) {
    if (folder.userOrderKnown && item.userIndex >= 0) before[item.data.path] = {item.data.stamp(), item.userIndex};
}

// If files have swapped their names, for example because a series was renumbered, only size and time tell which file is
// which.
bool FolderMerge::takePlaceBefore(Item& item) {
    bool isFound = false;
    searchFormerPaths(item.data.path, [&](const std::string& former) {
        const auto old = before.find(former);
        isFound = old != before.end() && old->second.stamp == item.data.stamp();
        if (isFound) {
            item.userIndex = old->second.userIndex;
            folder.leftPlaces.erase(former);
        }
        return isFound;
    });
    return isFound;
}

// Keeps the positions in the user's order, also if many files were renamed at once.
void FolderMerge::keepUserPlaces() {
    auto& places = folder.leftPlaces;
    for (const auto& item : folder.order)
        if (item->state == Item::gone && item->userIndex >= 0) {
            places[item->data.path] = item->userIndex;
            notePlace(*item);
        }
    for (const auto& item : folder.order)
        if (item->state == Item::changed && takePlaceBefore(*item)) hasMoved |= folder.isByUser();
    for (const auto& item : added) {
        if (takePlaceBefore(*item)) continue;
        const auto takePlace = [&](const std::string& path) {
            const auto place = places.find(path);
            if (place == places.end()) return false;
            item->userIndex = place->second;
            places.erase(place);
            return true;
        };
        // First by the previous names: the new name can also be that of a file that was removed earlier.
        bool hasPlace = false;
        searchFormerPaths(item->data.path, [&](const std::string& former) { return hasPlace = takePlace(former); });
        if (!hasPlace) takePlace(item->data.path);
    }
}

void FolderMerge::placeItems() {
    folder.renaming = {};
    std::erase_if(replacements, [&](const auto& one) {
        const Item* const old = folder.item(one.first);
        return !old || old->state != Item::gone;
    });
    if (!replacements.empty()) placeReplacements();
    if (folder.userOrderKnown) keepUserPlaces();
    std::ranges::move(added, std::back_inserter(folder.order));
    isArranged = folder.takeNewerOrder();
    // Links whose pictures were renamed before the album was opened arrive one by one, among others that are known.
    const bool onlyRenamed = !replacements.empty() && (added.empty() || !folder.isAlbum);
    // Known items stay where the user sees them, for example when a picture was turned.
    const bool keepsPositions = onlyRenamed || (added.empty() && !hasMoved);
    folder.numberItems();
    const bool isUnsorted = isArranged || !keepsPositions;
    if (folder.isAlwaysSorted || (isUnsorted && replacements.empty()))
        sort();
    else
        folder.isSortDue |= isUnsorted; // run() sorts after the host has been told of the replaced items
}

void FolderMerge::sort() {
    folder.sort();
    folder.changes |= KpxItemsSorted;
}

bool FolderMerge::tellArrivals() {
    std::vector<KpxItem> arrivals; // copied, since the callbacks may change the order
    for (const auto& item : folder.order)
        if (item->state == Item::added || item->state == Item::changed) arrivals.push_back(item->handle);
    for (const KpxItem handle : arrivals) {
        Item& item = *folder.item(handle);
        const bool isNew = item.state == Item::added, isRenamed = isReplacement(handle);
        item.state = Item::settled;
        folder.changes |= isNew && !isRenamed ? KpxItemsAdded : KpxItemsChanged;
        if (!isNew) showAnew(item);
        folder.tell(isNew ? KpxItemAdded : KpxItemChanged, handle, isRenamed);
        if (folder.isClosed()) return false;
    }
    return true;
}

// Drops the outdated preview and requests a new one.
void FolderMerge::showAnew(Item& item) {
    if (!item.isVisible) return;
    folder.setVisible(item, false, false);
    folder.setVisible(item, true, false);
}

bool FolderMerge::tellDepartures() {
    std::vector<KpxItem> departures;
    for (const auto& item : folder.order)
        if (item->state == Item::gone) departures.push_back(item->handle);
    for (const KpxItem handle : departures) {
        const bool isRenamed = replacements.contains(handle);
        folder.changes |= isRenamed ? KpxItemsChanged : KpxItemsRemoved;
        folder.tell(KpxItemRemoved, handle, isRenamed);
        if (folder.isClosed()) return false;
        Item& item = *folder.item(handle);
        folder.setVisible(item, false, false);
        RecentPreviews::shared().forget(item.data.target());
        ItemTable::shared().remove(item);
    }
    std::erase_if(folder.order, [](const auto& item) { return item->state == Item::gone; });
    folder.numberItems();
    return true;
}
