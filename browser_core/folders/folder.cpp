/*
 * Opens, copies and closes folders, and finds their items. open() enters a folder in the handle
 * table and in all(), whose reference keeps it alive until close() takes it out. Copies go through
 * openLike(), which opens a place anew and hands over the settings; duplicate() then adds the
 * items. Code that changes `order` must call numberItems() afterwards, since next() starts from
 * the stored positions.
 */
#include "browser_core/folders/folder.h"

#include "browser_core/folders/albums.h"
#include "browser_core/folders/item_table.h"
#include "platform/base/handle_table.h"
#include "platform/base/path.h"
#include "platform/shell/special_folders.h"

namespace {
HandleTable<KpxFolder, Folder>& table() {
    static HandleTable<KpxFolder, Folder> folders;
    return folders;
}
} // namespace

CFlagList<std::shared_ptr<Folder>>& Folder::all() {
    static CFlagList<std::shared_ptr<Folder>> folders;
    return folders;
}

std::shared_ptr<Folder> Folder::find(KpxFolder handle) { return table().find(handle); }

std::shared_ptr<Folder> Folder::open(std::shared_ptr<Context> context, ItemIdList place) {
    const auto folder = std::make_shared<Folder>(std::move(context), std::move(place));
    // Not in the constructor, since no shared_ptr to the folder exists before that has finished.
    folder->handle = table().add(folder);
    all().append(folder);
    return folder;
}

// Relies on the order of the members in the class: the path is made from this->place, as the
// parameter has been moved from, isAlbum needs the path, and owner copies the context before
// previewNotify takes it.
Folder::Folder(std::shared_ptr<Context> context, ItemIdList place)
    : place(std::move(place))
    , path(SHGetPathFromIDList(this->place))
    , isAlbum(albumState(path).isAlbum)
    , owner(context)
    , previewNotify(Notify::internal(std::move(context), notified, this)) {}

Folder::~Folder() = default;

std::shared_ptr<Folder> Folder::openLike(ItemIdList place, bool copySettings) const {
    auto folder = open(context(), std::move(place));
    if (!copySettings) return folder;
    // Can be assigned directly, since the new folder has no items yet that would have to be sorted
    // or filtered.
    folder->sortKeys = sortKeys;
    folder->shown = shown;
    folder->advise = advise;
    folder->setScanning(scanning);
    return folder;
}

std::shared_ptr<Folder> Folder::duplicate(bool copySettings) {
    writeUserOrder(); // the copy reads this file
    const auto copy = openLike(place, copySettings);
    if (copySettings) copy->copyItems(*this);
    return copy;
}

// The first merge of the copy finds the items in the order that the user sees, and keeps it.
void Folder::copyItems(const Folder& from) {
    order.reserve(from.order.size());
    for (const auto& item : from.order) {
        // During a merge, vanished items stay in `order` until the host has been told, and a
        // callback can duplicate the folder meanwhile.
        if (item->state == Item::gone) continue;
        auto copy = std::make_unique<Item>();
        copy->data = item->data;
        copy->shellRank = item->shellRank;
        copy->userIndex = item->userIndex;
        ItemTable::shared().add(*copy, *this);
        // The expected renaming refers to an item by its handle, so here it must get the handle of
        // the copied item, which add() has just provided.
        if (item->handle == from.renaming.item) renaming = {from.renaming.newPath, copy->handle};
        order.push_back(std::move(copy));
    }
    numberItems();
    filterChanged = true; // the items may still be those of an earlier filter
    hidden = from.hidden;
    // An order that the user has chosen, but not changed, isn't stored.
    userOrderKnown = from.userOrderKnown;
    storedOrder = from.storedOrder;
    leftPlaces = from.leftPlaces;
}

std::shared_ptr<Folder> Folder::openItem(const Item* item, bool copySettings) const {
    if (!item || !item->data.isFolder) return nullptr;
    // The item's id is relative to this folder, so it is appended to the place. A shortcut is
    // opened at its target instead.
    if (!item->data.isShortcut()) return openLike(place + item->data.id, copySettings);
    auto target = SHParseDisplayName(item->data.linkTarget);
    return target ? openLike(std::move(*target), copySettings) : nullptr;
}

void Folder::forceRescans(KpxContext context, const std::string& path) {
    const std::string place = path::withSeparator(path);
    // forceRescan() only sets a flag, so no callback can close a folder while the list is gone
    // through.
    all().forEach([&](const std::shared_ptr<Folder>& folder) {
        if (folder->context()->handle == context && folder->followsChanges() && !folder->path.empty() &&
            path::withSeparator(folder->path) == place)
            folder->forceRescan();
    });
}

void Folder::followVolume(const std::string& path) {
    // For a disk at "/media/disk", the folders that show "/media" are rescanned, as the disk
    // appears or vanishes there.
    const std::string around = path::parent(path);
    all().forEach([&](const std::shared_ptr<Folder>& folder) {
        if (folder->followsChanges() && (folder->path.empty() || folder->path == around)) folder->forceRescan();
    });
}

void Folder::close(bool reportRemovals) {
    // Set first, since a notification below can call close() again, which then returns at once.
    if (std::exchange(closed, true)) return;
    // The list may hold the last other reference, so this one keeps the folder alive to the end.
    const auto self = shared_from_this();
    writeUserOrder();
    all().remove(all().find(self));
    watching.stop();
    scanner().cancel(scan);
    // Callbacks already see a folder without items. The items themselves live on in `leaving`, and
    // their handles are removed from the table only after the last callback.
    const auto leaving = std::exchange(order, {});
    for (const auto& item : leaving) {
        if (reportRemovals && item->handle) tell(KpxItemRemoved, item->handle);
        setVisible(*item, false, false);
    }
    for (const auto& item : leaving)
        ItemTable::shared().remove(*item);
    advise.reset();
    previewNotify->close();
    table().remove(handle);
}

void Folder::tell(KpxCode code) {
    // The copied pointer keeps the notify object alive if the callback closes the folder, which
    // resets `advise`.
    if (const auto receiver = advise) receiver->deliver(code, handle);
}

void Folder::tell(KpxCode code, KpxItem item, bool isRenamed) {
    const KpxItemEvent event{handle, item, isRenamed ? KpxRenamed : 0u};
    if (const auto receiver = advise) receiver->deliver(code, &event);
}

Item* Folder::item(KpxItem handle) const { return ItemTable::shared().find(handle, this); }

Item* Folder::next(const Item* item, int step) const {
    const auto count = ptrdiff_t(order.size());
    // From position 4, a step of -1 looks at 3, then 2, until an item shows. Without an item, the
    // search starts at 0 or at the last one; in an empty folder both are out of range, which gives
    // null.
    ptrdiff_t at = item ? ptrdiff_t(item->position) + step : step > 0 ? 0 : count - 1;
    while (at >= 0 && at < count && !order[size_t(at)]->shows())
        at += step;
    return at >= 0 && at < count ? order[size_t(at)].get() : nullptr;
}

// Compares one item after another. With a handle, item() is the direct way.
Item* Folder::findItem(const ItemIdList& id) const {
    for (const auto& item : order)
        if (item->data.id == id) return item.get();
    return nullptr;
}

void Folder::numberItems() {
    for (uint32_t i = 0; i < order.size(); ++i)
        order[i]->position = i;
}
