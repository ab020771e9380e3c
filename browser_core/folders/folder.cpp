#include "browser_core/folders/folder.h"

#include "browser_core/folders/albums.h"
#include "browser_core/folders/item_table.h"
#include "platform/base/handle_table.h"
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
    folder->handle = table().add(folder);
    all().append(folder);
    return folder;
}

Folder::Folder(std::shared_ptr<Context> context, ItemIdList place)
    : place(std::move(place))
    , path(SHGetPathFromIDList(this->place))
    , isAlbum(albumState(path).isAlbum)
    , owner(context)
    , previewNotify(Notify::internal(std::move(context), notified, this)) {}

Folder::~Folder() = default;

void Folder::copySettings(const Folder& from) {
    sortKeys = from.sortKeys;
    shown = from.shown;
    advise = from.advise;
    setScanning(from.scanning);
}

void Folder::close(bool reportRemovals) {
    if (std::exchange(closed, true)) return;
    const auto self = shared_from_this();
    writeUserOrder();
    all().remove(all().find(self));
    watching.stop();
    scanner().cancel(scan);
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
    if (const auto receiver = advise) receiver->deliver(code, handle);
}

void Folder::tell(KpxCode code, KpxItem item, bool isRenamed) {
    const KpxItemEvent event{handle, item, isRenamed ? KpxRenamed : 0u};
    if (const auto receiver = advise) receiver->deliver(code, &event);
}

Item* Folder::item(KpxItem handle) const { return ItemTable::shared().find(handle, this); }

Item* Folder::next(const Item* item, int step) const {
    const auto count = ptrdiff_t(order.size());
    ptrdiff_t at = item ? ptrdiff_t(item->position) + step : step > 0 ? 0 : count - 1;
    while (at >= 0 && at < count && !order[size_t(at)]->shows())
        at += step;
    return at >= 0 && at < count ? order[size_t(at)].get() : nullptr;
}

Item* Folder::findItem(const ItemIdList& id) const {
    for (const auto& item : order)
        if (item->data.id == id) return item.get();
    return nullptr;
}

void Folder::numberItems() {
    for (uint32_t i = 0; i < order.size(); ++i)
        order[i]->position = i;
}
