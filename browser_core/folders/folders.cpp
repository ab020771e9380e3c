// The exported functions of folders.h that open and scan folders.
#include "browser_core/folders.h"

#include <algorithm>

#include "browser_core/folders/folder.h"
#include "platform/base/exported.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"

namespace {
KpxFolder openPlace(KpxContext context, std::optional<ItemIdList> place) {
    auto owner = Context::find(context);
    // The disk doesn't respond, so even reading the type of the place would block.
    if (place && isOutOfReach(SHGetPathFromIDList(*place))) return nullptr;
    return owner && place ? Folder::open(std::move(owner), std::move(*place))->handle : nullptr;
}

KpxFolder handleOf(const std::shared_ptr<Folder>& folder) { return folder ? folder->handle : nullptr; }
} // namespace

KpxFolder KpxFolderOpenFromPath(KpxContext context, const char* path) {
    return exported([&]() -> KpxFolder {
        if (!path || isOutOfReach(path)) return nullptr;
        auto place = SHParseDisplayName(path);
        return place && folderExists(path) ? openPlace(context, std::move(place)) : nullptr;
    });
}

KpxFolder KpxFolderOpenFromPIDL(KpxContext context, const ItemIdList* place) {
    return exported([&] { return place ? openPlace(context, *place) : nullptr; });
}

KpxFolder KpxFolderOpenRoot(KpxContext context) {
    return exported([&] { return openPlace(context, ItemIdList()); });
}

KpxFolder KpxFolderOpenFromItem(KpxFolder folder, KpxItem item, int copySettings) {
    return exported([&] {
        const auto parent = Folder::find(folder);
        return parent ? handleOf(parent->openItem(parent->item(item), copySettings)) : nullptr;
    });
}

KpxFolder KpxFolderDuplicate(KpxFolder folder, int copySettings) {
    return exported([&] {
        const auto model = Folder::find(folder);
        return model ? handleOf(model->duplicate(copySettings)) : nullptr;
    });
}

void KpxFolderClose(KpxFolder folder, int reportRemovals) {
    exported([&] {
        if (const auto closed = Folder::find(folder)) closed->close(reportRemovals);
    });
}

KpxNotify KpxFolderAdvise(KpxFolder folder, KpxNotify notify) {
    return exported([&]() -> KpxNotify {
        const auto advised = Folder::find(folder);
        if (!advised) return nullptr;
        const auto previous = std::exchange(advised->advise, Notify::find(notify));
        return previous ? previous->handle() : nullptr;
    });
}

int KpxFolderRescan(KpxFolder folder, int) {
    return exported([&] {
        const auto scanned = Folder::find(folder);
        return scanned && scanned->rescan();
    });
}

int KpxFolderForceRescan(KpxFolder folder) {
    return exported([&] {
        if (const auto scanned = Folder::find(folder)) scanned->forceRescan();
        return 1;
    });
}

void KpxFolderForceRescanFromPath(KpxContext context, const char* path) {
    exported([&] {
        if (path) Folder::forceRescans(context, path);
    });
}

void KpxFolderRefreshAll(KpxContext context) {
    exported([&] {
        Folder::all().forEach([&](const std::shared_ptr<Folder>& folder) {
            if (folder->context()->handle == context) folder->refresh();
        });
    });
}

int KpxFolderSetChangeScanning(KpxFolder folder, int mode) {
    return exported([&] {
        const auto changed = Folder::find(folder);
        if (changed) changed->setScanning(mode);
        return changed != nullptr;
    });
}

int KpxFolderIsRescanInProgress(KpxFolder folder) {
    return exported([&] {
        const auto asked = Folder::find(folder);
        return asked && asked->isMerging();
    });
}

uint32_t KpxFolderGetChangeMask(KpxFolder folder) {
    return exported([&] {
        const auto asked = Folder::find(folder);
        return asked ? asked->changes : 0;
    });
}

int KpxFolderSetFilter(KpxFolder folder, int classMask) {
    return exported(
        [&]() -> int {
            const auto changed = Folder::find(folder);
            if (!changed) return KpxAllClasses;
            ItemFilter filter = changed->filter();
            const int previous = std::exchange(filter.classMask, classMask);
            changed->setFilter(std::move(filter));
            return previous;
        },
        KpxAllClasses);
}

int KpxFolderGetFilter(KpxFolder folder) {
    return exported(
        [&] {
            const auto asked = Folder::find(folder);
            return asked ? asked->filter().classMask : KpxAllClasses;
        },
        KpxAllClasses);
}

int KpxFolderSetExtFilter(KpxFolder folder, const KpxExtFilter* extensions) {
    return exported([&]() -> int {
        const auto changed = Folder::find(folder);
        if (!changed) return 0;
        ItemFilter filter = changed->filter();
        filter.extensions = extensions ? extensions->extensions : "";
        changed->setFilter(std::move(filter));
        return 1;
    });
}

int KpxFolderSetAdvFilter(KpxFolder folder, const KpxAdvFilter* filter) {
    return exported([&] {
        const auto changed = Folder::find(folder);
        if (changed) changed->setFilter(filter ? ItemFilter(*filter) : ItemFilter());
        return changed != nullptr;
    });
}

int KpxFolderSetSortOrder(KpxFolder folder, const int* keys, int count) {
    return exported([&] {
        const auto sorted = Folder::find(folder);
        if (sorted) sorted->setSortKeys(keys && count > 0 ? std::vector<int>(keys, keys + count) : std::vector<int>());
        return sorted != nullptr;
    });
}

int KpxFolderSortMoveItemsAfter(KpxFolder folder, const KpxItem* items, int count, KpxItem anchor) {
    return exported([&]() -> int {
        const auto sorted = Folder::find(folder);
        if (!sorted || !items || count <= 0) return 0;
        std::vector<Item*> moved;
        for (int i = 0; i < count; ++i) {
            Item* const item = sorted->item(items[i]);
            if (item && std::ranges::find(moved, item) == moved.end()) moved.push_back(item);
        }
        return sorted->moveItemsAfter(moved, sorted->item(anchor));
    });
}

void KpxFolderResetSortIndex(KpxFolder folder) {
    exported([&] {
        if (const auto sorted = Folder::find(folder)) sorted->forgetUserOrder();
    });
}
