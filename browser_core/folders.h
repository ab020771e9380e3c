// Folders that follow what happens on the disk, and their items.
#pragma once

#include <optional>

#include "browser_core/filters.h"
#include "platform/shell/item_id_list.h"
#include "platform/shell/shell_folder.h"

struct KpxItemInfo {
    enum Kind : int32_t { file = 1, folder = 2, virtualItem = 3, virtualFolder = 4 }; // virtual: without a path
    int32_t kind = 0;

    // Valid as long as the item exists and is unchanged.
    const char* path = "";
    const char* targetPath = ""; // what a link leads to, else the same as the path
    const char* displayName = "";
    const char* typeName = "";

    uint64_t size = 0;
    HIMAGE preview = 0; // the item's own: draw it at once or copy it
    int32_t previewPending = 0;
    int32_t hasSubFolders = 0;
    int32_t icon = -1, openIcon = -1, selectedIcon = -1, fourthIcon = -1; // in the system image lists
    int32_t isShortcut = 0;                                               // one that leads somewhere
    int32_t hasText = 0, hasShotData = 0, hasAudio = 0;                   // of a picture, once it was read
    FILETIME written, accessed, created;
};

// What KpxFolderGetItemInfo() may leave out, and what it shall read.
enum KpxInfoMask : uint32_t {
    KpxSkipIcon = 1,
    KpxSkipOpenIcon = 2,
    KpxSkipSelectedIcon = 4,
    KpxSkipFourthIcon = 8,
    KpxSkipIcons = 15,
    // Answers what is known. What isn't is read in the background, and KpxItemPreview follows.
    KpxReadIndicators = 0x10000,
};

enum KpxScanning : int32_t { KpxScanOff = 0, KpxScanReport = 1, KpxScanRescan = 2 };

// Positive keys sort upwards, negative ones downwards.
enum KpxSortKey : int32_t {
    KpxSortShell = 1, // as the desktop lists them
    KpxSortName = 2,
    KpxSortSize = 3,
    KpxSortExtension = 4,
    KpxSortType = 5,
    KpxSortWritten = 6,
    KpxSortUser = 7,    // as the user has arranged them
    KpxSortNatural = 8, // img2 before img10
};

enum KpxChangeMask : uint32_t {
    KpxItemsAdded = 1,
    KpxItemsRemoved = 2,
    KpxItemsChanged = 4,
    KpxItemsSorted = 8,
};

#pragma GCC visibility push(default)
extern "C" {

// A new folder has no items until its first rescan. Null: there is no such place.
KpxFolder KpxFolderOpenFromPath(KpxContext context, const char* path);
KpxFolder KpxFolderOpenFromPIDL(KpxContext context, const ItemIdList* place);
KpxFolder KpxFolderOpenRoot(KpxContext context); // the desktop
// Only for items that are folders. With copySettings the order, filter, scanning and notify object come along.
KpxFolder KpxFolderOpenFromItem(KpxFolder folder, KpxItem item, int copySettings);
KpxFolder KpxFolderDuplicate(KpxFolder folder, int copySettings);
void KpxFolderClose(KpxFolder folder, int reportRemovals);

KpxNotify KpxFolderAdvise(KpxFolder folder, KpxNotify notify); // the previous one, if it still exists

// Reads the place at once and merges what it finds. 0: not now, because a notice of the same folder is running.
int KpxFolderRescan(KpxFolder folder, int ignored = 0);
// These are done by the pump. 205 follows.
int KpxFolderForceRescan(KpxFolder folder);
void KpxFolderForceRescanFromPath(KpxContext context, const char* path);
void KpxFolderRefreshAll(KpxContext context);
int KpxFolderSetChangeScanning(KpxFolder folder, int mode); // KpxScanning
int KpxFolderIsRescanInProgress(KpxFolder folder);          // 1 only while its own notices are being told
uint32_t KpxFolderGetChangeMask(KpxFolder folder);          // of the last rescan or sort

// Items in their order, without those that the filter hides. Null starts at the end in question.
KpxItem KpxFolderGetNextItem(KpxFolder folder, KpxItem item);
KpxItem KpxFolderGetPrevItem(KpxFolder folder, KpxItem item);
int KpxFolderGetItemCount(KpxFolder folder); // with the hidden ones; -1 without a folder

// Without an item: about the folder itself, valid until the next such call. The last argument may be null.
int KpxFolderGetItemInfo(KpxFolder folder, KpxItem item, KpxItemInfo* info, uint32_t mask,
                         IShellFolder* shellFolder = nullptr);
IShellFolder* KpxFolderFastGIIBegin(KpxFolder folder); // for a run of the above
void KpxFolderFastGIIEnd(KpxFolder folder, IShellFolder* shellFolder);
int KpxFolderGetImageType(KpxFolder folder, KpxItem item); // KpxImageType; counts the frames of a GIF
void* KpxFolderGetItemUserData(KpxFolder folder, KpxItem item);
void* KpxFolderSetItemUserData(KpxFolder folder, KpxItem item, void* data); // the previous data

// Visible items get previews, which KpxItemPreview tells; hidden ones lose them. With cacheOnly none is made anew: an
// item without one stays hidden.
void KpxFolderSetItemVisible(KpxFolder folder, KpxItem item, int visible);
void KpxFolderSetItemVisible2(KpxFolder folder, KpxItem item, int visible, int cacheOnly);

int KpxFolderSetSortOrder(KpxFolder folder, const int* keys, int count); // KpxSortKey; the first one counts most
void KpxFolderSortMoveItemsAfter(KpxFolder folder, const KpxItem* items, int count, KpxItem anchor); // null: to the top
void KpxFolderResetSortIndex(KpxFolder folder); // forgets what the user has arranged

// A class mask of KpxFilterClass, or -1 for all.
int KpxFolderSetFilter(KpxFolder folder, int classMask); // the previous one
int KpxFolderGetFilter(KpxFolder folder);
int KpxFolderSetExtFilter(KpxFolder folder, const KpxExtFilter* filter);
int KpxFolderSetAdvFilter(KpxFolder folder, const KpxAdvFilter* filter);

int KpxFolderIsDesktop(KpxFolder folder);
int KpxFolderIsAlbum(KpxFolder folder, KpxItem item); // without an item: the folder itself

// Places. The item may be null for the folder's own.
std::optional<ItemIdList> KpxFolderGetITEMIDLIST(KpxFolder folder, KpxItem item);
const ItemIdList* KpxFolderGetRelITEMIDLIST(KpxFolder folder, KpxItem item); // the item's own
KpxItem KpxFolderFindItem(KpxFolder folder, const ItemIdList* child);
int KpxFolderComparePIDL(const ItemIdList* a, const ItemIdList* b); // 1 = the same place
std::optional<ItemIdList> KpxFolderGetPIDLFromPath(const char* path, HWND window);
// The rest of the place behind the folder's own; nothing when it doesn't lie below.
std::optional<ItemIdList> KpxFolderOffsetPILDAsFolderChild(KpxFolder folder, const ItemIdList* place);
ItemIdList KpxUtilCombinePIDL(const ItemIdList* first, const ItemIdList* second);
IShellFolder* KpxFloderGetShellFolderFromPIDL(const ItemIdList* place, int ignored = 0); // to be released
}
#pragma GCC visibility pop
