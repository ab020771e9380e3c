// The exported functions of folders.h that return data of items.
#include "browser_core/folders/albums.h"
#include "browser_core/folders/folder.h"
#include "browser_core/thumbnails/file_kind.h"
#include "platform/base/exported.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"

namespace {
// Resolves both handles for one call. The shared pointer keeps the folder alive while its item is
// used. `folder` must be declared before `item`, because members are initialized in that order and
// the item is looked up in the folder.
struct Found {
    std::shared_ptr<Folder> folder;
    Item* item = nullptr;
    Found(KpxFolder folderHandle, KpxItem itemHandle)
        : folder(Folder::find(folderHandle))
        , item(folder ? folder->item(itemHandle) : nullptr) {}
};

// Expects `info` to be reset, since icons that the mask skips aren't written. The strings are
// passed as pointers into `data`, so `data` has to outlive their use.
void describe(const ItemData& data, uint32_t mask, KpxItemInfo& info) {
    const bool hasPath = !data.path.empty();
    info.kind = data.isFolder ? (hasPath ? KpxItemInfo::folder : KpxItemInfo::virtualFolder)
                              : (hasPath ? KpxItemInfo::file : KpxItemInfo::virtualItem);
    info.path = data.path.c_str();
    info.targetPath = data.target().c_str();
    info.displayName = data.displayName();
    info.typeName = data.typeName->c_str();
    info.size = data.size;
    info.hasSubFolders = data.hasSubFolders;
    info.isShortcut = data.isShortcut();
    info.written = data.written;
    info.accessed = data.accessed;
    info.created = data.created;
    if (!(mask & KpxSkipIcon)) info.icon = data.icon;
    if (!(mask & KpxSkipOpenIcon)) info.openIcon = data.openIcon;
    if (!(mask & KpxSkipSelectedIcon)) info.selectedIcon = data.icon;
}

// Describes the folder itself like an item. Menus and titles call this often, so network disks are accessed only once.
bool describeFolder(Folder& folder, uint32_t mask, KpxItemInfo& info) {
    // Static, so that the strings given to `info` remain after the return. The next call for any
    // folder overwrites them.
    static ItemData own;
    // Folders that aren't far are read anew each time; for far ones the first result in `self` is
    // used again.
    if (!folder.self || !isFar(folder.path)) {
        const auto item = shellItem(folder.place);
        if (!item) return false;
        folder.self = itemData(*item);
    }
    own = *folder.self;
    describe(own, mask, info);
    return true;
}

// Hands the reference over to the caller, who must release it, for example with
// KpxFolderFastGIIEnd. Null if the place can't be opened.
IShellFolder* openPlace(const ItemIdList& place) {
    auto folder = openShellFolder(place);
    return folder ? folder->release() : nullptr;
}
} // namespace

// Without an item the search starts from null, which begins a loop over the folder. A handle that
// finds nothing returns null instead, so that a loop whose current item was removed ends and
// doesn't start again.
KpxItem KpxFolderGetNextItem(KpxFolder folder, KpxItem item) {
    return exported([&]() -> KpxItem {
        const Found from(folder, item);
        if (!from.folder || (item && !from.item)) return nullptr;
        const Item* const next = from.folder->next(from.item, 1);
        return next ? next->handle : nullptr;
    });
}

KpxItem KpxFolderGetPrevItem(KpxFolder folder, KpxItem item) {
    return exported([&]() -> KpxItem {
        const Found from(folder, item);
        if (!from.folder || (item && !from.item)) return nullptr;
        const Item* const previous = from.folder->next(from.item, -1);
        return previous ? previous->handle : nullptr;
    });
}

// -1 distinguishes an unknown folder from an empty one, which gives 0.
int KpxFolderGetItemCount(KpxFolder folder) {
    return exported(
        [&] {
            const auto counted = Folder::find(folder);
            return counted ? int(counted->items().size()) : -1;
        },
        -1);
}

// A null item asks for the folder itself; the preview and indicator fields then keep their
// defaults. If a handle is invalid, `info` isn't touched. The shell folder argument is ignored.
int KpxFolderGetItemInfo(KpxFolder folder, KpxItem item, KpxItemInfo* info, uint32_t mask, IShellFolder*) {
    return exported([&]() -> int {
        const Found found(folder, item);
        if (!found.folder || !info || (item && !found.item)) return 0;
        *info = {};
        if (!found.item) return describeFolder(*found.folder, mask, *info);
        Item& own = *found.item;
        describe(own.data, mask, *info);
        info->preview = own.preview;
        // A request that only looks into the cache isn't reported as pending.
        info->previewPending = own.request && !own.isCacheOnly;
        // Indicators are read on the first demand and then kept. Without KpxReadIndicators the
        // fields below tell only what is known so far.
        if (mask & KpxReadIndicators && !own.indicatorsRead) found.folder->readIndicators(own);
        info->hasText = own.indicators.text;
        info->hasShotData = own.indicators.shotData;
        info->hasAudio = own.indicators.audio;
        return 1;
    });
}

IShellFolder* KpxFolderFastGIIBegin(KpxFolder folder) {
    return exported([&] {
        const auto opened = Folder::find(folder);
        return opened ? openPlace(opened->place) : nullptr;
    });
}

void KpxFolderFastGIIEnd(KpxFolder, IShellFolder* shellFolder) {
    exported([&] {
        if (shellFolder) shellFolder->Release();
    });
}

int KpxFolderGetImageType(KpxFolder folder, KpxItem item) {
    return exported([&]() -> int {
        const Found found(folder, item);
        if (!found.item) return KpxNoImage;
        // A reference, so the frame count replaces KpxUnseenGif in the item and the file is
        // examined only by the first call.
        uint8_t& type = found.item->data.imageType;
        if (type == KpxUnseenGif) type = uint8_t(countFrames(found.item->data.target()));
        return type;
    });
}

void* KpxFolderGetItemUserData(KpxFolder folder, KpxItem item) {
    return exported([&] {
        const Found found(folder, item);
        return found.item ? found.item->userData : nullptr;
    });
}

// Returns the previous data, which the caller may have to free. Null can also mean that the item
// wasn't found, in which case `data` isn't stored.
void* KpxFolderSetItemUserData(KpxFolder folder, KpxItem item, void* data) {
    return exported([&] {
        const Found found(folder, item);
        return found.item ? std::exchange(found.item->userData, data) : nullptr;
    });
}

void KpxFolderSetItemVisible(KpxFolder folder, KpxItem item, int visible) {
    KpxFolderSetItemVisible2(folder, item, visible, 0);
}

void KpxFolderSetItemVisible2(KpxFolder folder, KpxItem item, int visible, int cacheOnly) {
    exported([&] {
        const Found found(folder, item);
        if (found.item) found.folder->setVisible(*found.item, visible != 0, cacheOnly != 0);
    });
}

int KpxFolderIsDesktop(KpxFolder folder) {
    return exported([&] {
        const auto asked = Folder::find(folder);
        return asked && asked->place.isDesktop();
    });
}

// Without an item the answer is about the folder itself; a handle that finds nothing gives 0.
int KpxFolderIsAlbum(KpxFolder folder, KpxItem item) {
    return exported([&]() -> int {
        const Found found(folder, item);
        if (!found.folder || (item && !found.item)) return 0;
        return found.item ? found.item->data.isAlbum : found.folder->isAlbum;
    });
}

// Joins the folder's place and the item's relative ID to a full place. Without an item it is the
// folder's own place.
std::optional<ItemIdList> KpxFolderGetITEMIDLIST(KpxFolder folder, KpxItem item) {
    return exported([&]() -> std::optional<ItemIdList> {
        const Found found(folder, item);
        if (!found.folder || (item && !found.item)) return std::nullopt;
        return found.item ? found.folder->place + found.item->data.id : found.folder->place;
    });
}

// The result points into the item, so it must not be used after the item is removed, nor be freed.
const ItemIdList* KpxFolderGetRelITEMIDLIST(KpxFolder folder, KpxItem item) {
    return exported([&] {
        const Found found(folder, item);
        return found.item ? &found.item->data.id : nullptr;
    });
}

// The counterpart of KpxFolderGetRelITEMIDLIST: `child` is relative to the folder, not a full
// place.
KpxItem KpxFolderFindItem(KpxFolder folder, const ItemIdList* child) {
    return exported([&] {
        const auto searched = Folder::find(folder);
        const Item* const item = searched && child ? searched->findItem(*child) : nullptr;
        return item ? item->handle : nullptr;
    });
}

// Null equals nothing, not even another null.
int KpxFolderComparePIDL(const ItemIdList* a, const ItemIdList* b) {
    return exported([&] { return a && b && *a == *b; });
}

std::optional<ItemIdList> KpxFolderGetPIDLFromPath(const char* path, HWND) {
    return exported([&] { return path ? SHParseDisplayName(path) : std::nullopt; });
}

// If the folder isn't found, the place is returned unchanged.
std::optional<ItemIdList> KpxFolderOffsetPILDAsFolderChild(KpxFolder folder, const ItemIdList* place) {
    return exported([&]() -> std::optional<ItemIdList> {
        if (!place) return std::nullopt;
        const auto parent = Folder::find(folder);
        return parent ? place->below(parent->place) : *place;
    });
}

// Null counts as an empty list, so one missing part gives the other part alone.
ItemIdList KpxUtilCombinePIDL(const ItemIdList* first, const ItemIdList* second) {
    return exported([&] { return (first ? *first : ItemIdList()) + (second ? *second : ItemIdList()); });
}

// The caller owns the returned reference, as with KpxFolderFastGIIBegin.
IShellFolder* KpxFloderGetShellFolderFromPIDL(const ItemIdList* place, int) {
    return exported([&] { return place ? openPlace(*place) : nullptr; });
}
