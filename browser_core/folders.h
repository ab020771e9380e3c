// Folders that follow changes on the disk, and their items.
#pragma once

#include <optional>
#include <string_view>

#include "browser_core/filters.h"
#include "platform/shell/item_id_list.h"
#include "platform/shell/shell_folder.h"

struct KpxItemInfo {
    enum Kind : int32_t { file = 1, folder = 2, virtualItem = 3, virtualFolder = 4 }; // virtual items have no path
    int32_t kind = 0;

    // Valid until the item changes or is removed.
    const char* path = "";
    const char* targetPath = ""; // target of a link; otherwise the same as `path`
    const char* displayName = "";
    const char* typeName = "";

    uint64_t size = 0;
    HIMAGE preview = 0; // owned by the item: draw it immediately or copy it
    int32_t previewPending = 0;
    int32_t hasSubFolders = 0;
    int32_t icon = -1, openIcon = -1, selectedIcon = -1, fourthIcon = -1; // indices in the system image lists
    int32_t isShortcut = 0;                                               // false for links without a valid target
    int32_t hasText = 0, hasShotData = 0, hasAudio = 0;                   // only known after the picture was read
    FILETIME written, accessed, created;
};

// Selects what KpxFolderGetItemInfo() leaves out, and what it reads.
enum KpxInfoMask : uint32_t {
    KpxSkipIcon = 1,
    KpxSkipOpenIcon = 2,
    KpxSkipSelectedIcon = 4,
    KpxSkipFourthIcon = 8,
    KpxSkipIcons = 15,
    // Returns the indicators (hasText and the like) as far as they are known. Others are read in the background,
    // followed by KpxItemPreview.
    KpxReadIndicators = 0x10000,
};

enum KpxScanning : int32_t { KpxScanOff = 0, KpxScanReport = 1, KpxScanRescan = 2 };

// Positive keys sort in ascending order, negative ones in descending order.
enum KpxSortKey : int32_t {
    KpxSortShell = 1, // the order of the desktop's file manager
    KpxSortName = 2,
    KpxSortSize = 3,
    KpxSortExtension = 4,
    KpxSortType = 5,
    KpxSortWritten = 6,
    KpxSortUser = 7,    // the order that the user has arranged by hand
    KpxSortNatural = 8, // img2 before img10
};

enum KpxChangeMask : uint32_t {
    KpxItemsAdded = 1,
    KpxItemsRemoved = 2,
    KpxItemsChanged = 4,
    KpxItemsSorted = 8,
};

// The suite's own data files in folders. They are known by their names, because not every disk stores attributes.
inline bool isSideFile(std::string_view name) { return name.starts_with("_@Kpx") || name == "desktop.ini"; }
// Hidden files and the suite's own.
inline bool isNeverShown(std::string_view name) { return name.starts_with('.') || isSideFile(name); }

#pragma GCC visibility push(default)
extern "C" {

// A new folder has no items until its first rescan, except for a duplicate with copySettings. Returns null if the place
// doesn't exist.
KpxFolder KpxFolderOpenFromPath(KpxContext context, const char* path);
KpxFolder KpxFolderOpenFromPIDL(KpxContext context, const ItemIdList* place);
KpxFolder KpxFolderOpenRoot(KpxContext context); // the desktop
// The item must be a folder. copySettings also copies the order, filter, scanning mode and notify object.
KpxFolder KpxFolderOpenFromItem(KpxFolder folder, KpxItem item, int copySettings);
// Here, copySettings also copies the items, without notifications.
KpxFolder KpxFolderDuplicate(KpxFolder folder, int copySettings);
void KpxFolderClose(KpxFolder folder, int reportRemovals);

KpxNotify KpxFolderAdvise(KpxFolder folder, KpxNotify notify); // returns the previous one, or null if that was closed

// Reads the folder immediately and merges the result. Returns 0 if it can't, because a merge of this folder is running
// or its disk doesn't respond.
int KpxFolderRescan(KpxFolder folder, int ignored = 0);
// These rescan at the next KpxCheckForEvents(). KpxFolderRescanned follows.
int KpxFolderForceRescan(KpxFolder folder);
void KpxFolderForceRescanFromPath(KpxContext context, const char* path);
void KpxFolderRefreshAll(KpxContext context);               // also sorts items that have kept their positions
int KpxFolderSetChangeScanning(KpxFolder folder, int mode); // a KpxScanning
int KpxFolderIsRescanInProgress(KpxFolder folder);          // 1 only within notifications of a merge
uint32_t KpxFolderGetChangeMask(KpxFolder folder);          // KpxChangeMask of the last rescan or sort

// The items in their order, without those that the filter hides. Null: the first or last item.
KpxItem KpxFolderGetNextItem(KpxFolder folder, KpxItem item);
KpxItem KpxFolderGetPrevItem(KpxFolder folder, KpxItem item);
int KpxFolderGetItemCount(KpxFolder folder); // -1: no such folder

// Item null: describes the folder itself; its texts are valid until the next such call. `shellFolder` may be null.
int KpxFolderGetItemInfo(KpxFolder folder, KpxItem item, KpxItemInfo* info, uint32_t mask,
                         IShellFolder* shellFolder = nullptr);
IShellFolder* KpxFolderFastGIIBegin(KpxFolder folder); // for a series of calls of KpxFolderGetItemInfo()
void KpxFolderFastGIIEnd(KpxFolder folder, IShellFolder* shellFolder);
int KpxFolderGetImageType(KpxFolder folder, KpxItem item); // returns a KpxImageType; counts the frames of a GIF
void* KpxFolderGetItemUserData(KpxFolder folder, KpxItem item);
void* KpxFolderSetItemUserData(KpxFolder folder, KpxItem item, void* data); // returns the previous data

// Previews are loaded for visible items, followed by KpxItemPreview, and freed for hidden ones. cacheOnly: only uses
// previews that exist already; an item without one stays hidden.
void KpxFolderSetItemVisible(KpxFolder folder, KpxItem item, int visible);
void KpxFolderSetItemVisible2(KpxFolder folder, KpxItem item, int visible, int cacheOnly);

int KpxFolderSetSortOrder(KpxFolder folder, const int* keys, int count); // KpxSortKey; the first key has priority
// Anchor null: to the top. Returns 0 if the order couldn't be stored, so that it lasts only until the folder is closed.
int KpxFolderSortMoveItemsAfter(KpxFolder folder, const KpxItem* items, int count, KpxItem anchor);
void KpxFolderResetSortIndex(KpxFolder folder); // deletes the order that the user has arranged

// A mask of KpxFilterClass, or -1 for all.
int KpxFolderSetFilter(KpxFolder folder, int classMask); // returns the previous mask
int KpxFolderGetFilter(KpxFolder folder);
int KpxFolderSetExtFilter(KpxFolder folder, const KpxExtFilter* filter);
int KpxFolderSetAdvFilter(KpxFolder folder, const KpxAdvFilter* filter);

int KpxFolderIsDesktop(KpxFolder folder);
int KpxFolderIsAlbum(KpxFolder folder, KpxItem item); // item null: the folder itself

// Places as item ID lists. Item null: the place of the folder itself.
std::optional<ItemIdList> KpxFolderGetITEMIDLIST(KpxFolder folder, KpxItem item);
// Relative to the folder; owned by the item.
const ItemIdList* KpxFolderGetRelITEMIDLIST(KpxFolder folder, KpxItem item);
KpxItem KpxFolderFindItem(KpxFolder folder, const ItemIdList* child);
int KpxFolderComparePIDL(const ItemIdList* a, const ItemIdList* b); // 1: the same place
std::optional<ItemIdList> KpxFolderGetPIDLFromPath(const char* path, HWND window);
// Returns the place relative to the folder, or nothing if it isn't inside of it.
std::optional<ItemIdList> KpxFolderOffsetPILDAsFolderChild(KpxFolder folder, const ItemIdList* place);
ItemIdList KpxUtilCombinePIDL(const ItemIdList* first, const ItemIdList* second);
IShellFolder* KpxFloderGetShellFolderFromPIDL(const ItemIdList* place, int ignored = 0); // the caller must release it
}
#pragma GCC visibility pop
