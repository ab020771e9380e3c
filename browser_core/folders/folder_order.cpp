#include <algorithm>
#include <unordered_map>

#include "browser_core/folders/folder.h"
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
    std::unordered_map<std::string, int32_t> indices;
    for (const std::string& name : UserOrder::read(path))
        indices.emplace(lowerText(name), int32_t(indices.size()));
    for (const auto& item : order) {
        const auto found = indices.find(lowerText(path::fileName(item->data.path)));
        item->userIndex = found == indices.end() ? -1 : found->second;
        userOrderKnown |= item->userIndex >= 0;
    }
    return userOrderKnown;
}

// Makes the current positions the user's order.
void Folder::takeUserOrder() {
    for (const auto& item : order)
        item->userIndex = int32_t(item->position);
    userOrderKnown = !order.empty();
    leftPlaces.clear(); // they refer to the previous order
}

void Folder::moveItemsAfter(const std::vector<Item*>& moved, Item* anchor) {
    std::vector<std::unique_ptr<Item>> taken;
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
    tellOrder();
}

void Folder::forgetUserOrder() {
    UserOrder::remove(path);
    userOrderKnown = userOrderChanged = false;
}

void Folder::writeUserOrder() {
    if (!userOrderKnown || !userOrderChanged || path.empty() || isOutOfReach(path)) return;
    std::vector<const Item*> arranged;
    for (const auto& item : order)
        if (item->userIndex >= 0 && !item->data.path.empty()) arranged.push_back(item.get());
    std::ranges::stable_sort(arranged, {}, &Item::userIndex);
    std::vector<std::string> names;
    for (const Item* item : arranged)
        names.push_back(path::fileName(item->data.path));
    userOrderChanged = !UserOrder::write(path, names);
}
