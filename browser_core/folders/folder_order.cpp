/*
 * Sorts the items of a folder and reads, changes and stores the order that the user gave them.
 * That order is stored as a list of file names; readUserOrder() turns it into a userIndex for the
 * items, sort() arranges them by the keys and numberItems() renews their positions. While
 * userOrderChanged is set, the current order still has to be written, so a newer stored one isn't
 * taken over. Listed names without an item keep their places in leftPlaces.
 */
#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "browser_core/folders/folder.h"
#include "browser_core/folders/former_paths.h"
#include "browser_core/folders/item_sort.h"
#include "browser_core/folders/user_order.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/volumes.h"

void Folder::setSortKeys(std::vector<int> keys) {
    const bool wasByUser = isByUser();
    sortKeys = std::move(keys);
    // Items with equal keys are in the desktop's order.
    const bool isShellOrderOnly = sortKeys.size() == 1 && std::abs(sortKeys[0]) == KpxSortShell;
    // Must follow the assignment, since isByUser() looks at the new keys. {-KpxSortSize} becomes
    // {-KpxSortSize, -KpxSortShell}, but the user's order gets the upward key whatever its sign.
    const bool isUpwards = isByUser() || (!sortKeys.empty() && sortKeys[0] > 0);
    if (!sortKeys.empty() && !isShellOrderOnly) sortKeys.push_back(isUpwards ? KpxSortShell : -KpxSortShell);
    // Reads the order again if it is stored; otherwise it starts from the current one.
    if (!wasByUser && !userOrderChanged) userOrderKnown = false;
    if (isByUser() && !userOrderKnown && !readUserOrder()) takeUserOrder();
    sort();
    tellOrder();
}

void Folder::tellOrder() {
    if (!advise) return;
    changes = KpxItemsSorted;
    const auto self = shared_from_this(); // the callback may close the folder
    tell(KpxFolderReordered);
    tell(KpxFolderChanged);
}

bool Folder::isByUser() const { return !sortKeys.empty() && std::abs(sortKeys[0]) == KpxSortUser; }

void Folder::sort() {
    if (isByUser() && !userOrderKnown) readUserOrder();
    if (sortKeys.empty()) return numberItems();
    sortItems(order, sortKeys);
    numberItems();
}

bool Folder::readUserOrder() {
    // Stamped before reading: if the list is written in between, takeNewerOrder() finds a
    // different stamp and reads again.
    storedOrder = UserOrder::stamp(path);
    const std::vector<std::string> names = UserOrder::read(path);
    std::unordered_map<std::string, int32_t> indices;
    // Of names that differ only in case, the first one counts, and no gap remains: A, b, a, c give
    // a = 0, b = 1, c = 2.
    for (const std::string& name : names)
        indices.emplace(lowerText(name), int32_t(indices.size()));
    const auto isListed = [&](Item& item, const std::string& file) {
        const auto found = indices.find(lowerText(path::fileName(file)));
        item.userIndex = found == indices.end() ? -1 : found->second;
        return item.userIndex >= 0;
    };
    std::unordered_set<std::string_view> present;
    for (const auto& item : order)
        present.insert(item->data.path);
    for (const auto& item : order) {
        // New names may not be entered yet, or the folder may still show the previous ones.
        if (!isListed(*item, item->data.path) && !indices.empty())
            searchFormerPaths(item->data.path, [&](const std::string& former) { return isListed(*item, former); });
        // A later name that another item bears now doesn't count, or both would get the same
        // index.
        if (item->userIndex < 0 && !indices.empty())
            searchLaterPaths(item->data.path, [&](const std::string& later) {
                return !present.contains(later) && isListed(*item, later);
            });
        userOrderKnown |= item->userIndex >= 0;
    }
    if (!userOrderKnown) return false; // before the first scan, all files would seem to be missing
    for (const std::string& name : names)
        if (const std::string file = path::join(path, name); !present.contains(file))
            leftPlaces[file] = indices[lowerText(name)];
    return true;
}

// Returns true only if the listed items now stand in another sequence. A change that isn't stored
// yet wins over the stored list.
bool Folder::takeNewerOrder() {
    if (!isByUser() || userOrderChanged) return false;
    const auto now = UserOrder::stamp(path);
    if (!now || now == storedOrder) return false;
    const std::vector<const Item*> before = arranged();
    readUserOrder();
    return arranged() != before;
}

// Makes the current positions the user's order.
void Folder::takeUserOrder() {
    for (const auto& item : order)
        item->userIndex = int32_t(item->position);
    // In an empty folder the order stays unknown, so that the next sort() reads the stored one.
    userOrderKnown = !order.empty();
    leftPlaces.clear(); // they refer to the previous order
}

// A null anchor means the front. With the files A B C D, moving {D, B} after A gives A B D C.
// Returns whether the new order was stored.
bool Folder::moveItemsAfter(const std::vector<Item*>& moved, Item* anchor) {
    if (takeNewerOrder()) sort();
    std::vector<std::unique_ptr<Item>> taken;
    // The anchor stays, since the loop below would otherwise never meet it and lose the taken
    // items. An item given twice is taken once: its slot is empty the second time.
    for (Item* item : moved)
        if (item != anchor && order[item->position]) taken.push_back(std::move(order[item->position]));
    std::vector<std::unique_ptr<Item>> result;
    result.reserve(order.size());
    const auto insert = [&] { // the last given item comes first
        for (auto item = taken.rbegin(); item != taken.rend(); ++item)
            result.push_back(std::move(*item));
    };
    if (!anchor) insert();
    for (auto& item : order) {
        if (!item) continue;
        const bool isAnchor = item.get() == anchor;
        result.push_back(std::move(item));
        if (isAnchor) insert();
    }
    order = std::move(result);
    numberItems();
    takeUserOrder();
    userOrderChanged = true;
    if (isByUser()) sort(); // sorts folders before files now, since the next scan would do so anyway
    writeUserOrder();
    // Read before the notices, since a callback may close the folder.
    const bool isStored = !userOrderChanged;
    tellOrder();
    return isStored;
}

void Folder::forgetUserOrder() {
    UserOrder::remove(path);
    userOrderKnown = userOrderChanged = false;
}

std::vector<const Item*> Folder::arranged() const {
    std::vector<const Item*> result;
    for (const auto& item : order)
        if (item->userIndex >= 0 && item->state != Item::gone && !item->data.path.empty()) result.push_back(item.get());
    std::ranges::stable_sort(result, {}, &Item::userIndex);
    return result;
}

void Folder::writeUserOrder() {
    // On a disk out of reach, userOrderChanged stays set, so that a later call can still write the
    // order.
    if (!userOrderKnown || !userOrderChanged || path.empty() || isOutOfReach(path)) return;
    std::vector<std::string> names;
    for (const Item* item : arranged())
        names.push_back(path::fileName(item->data.path));
    userOrderChanged = !UserOrder::write(path, names);
    if (!userOrderChanged) readUserOrder(); // also the positions of missing files, which takeUserOrder() has dropped
}
