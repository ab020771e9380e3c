// The desktop's own commands on items. Main thread only. Without items the folder itself is meant.
#pragma once

#include "browser_core/events.h"
#include "platform/objects/data_object.h"

enum KpxVerb : int32_t { KpxOpen = 0, KpxProperties = 1, KpxEdit = 3, KpxFind = 4, KpxPrint = 5 };

#pragma GCC visibility push(default)
extern "C" {
// The host's menu with the desktop's commands added at a position. 0 with *command set: one of the host's own was
// chosen; 1: none.
HRESULT KpxFolderDoContextMenu(KpxFolder folder, const KpxItem* items, int count, HMENU menu, const POINT* point,
                               int position, int* command);
HRESULT KpxFolderInvokeVerb(KpxFolder folder, const KpxItem* items, int count, int verb);

// A block for CF_HDROP, the caller's own; null when no item has a path. The effects are DROPEFFECT_ bits.
HGLOBAL KpxFolderGenerateDROPFILES(KpxFolder folder, const KpxItem* items, int count, DWORD* effects, int useTargets);
HRESULT KpxFolderFillDataObject(IDataObject* object, KpxFolder folder, const KpxItem* items, int count, DWORD* effects,
                                int useTargets);

// Keeps the item's place in the list. Never overwrites; names with separators are refused.
int KpxFolderRenameItem(KpxContext context, KpxFolder folder, KpxItem item, const char* newName);
HIMAGELIST KpxFolderGetImageList(int size); // the system's own: 0 small, 1 large, 2 for large thumbnails
}
#pragma GCC visibility pop
