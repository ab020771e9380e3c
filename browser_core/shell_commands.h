// The desktop's commands for items. To be used on the main thread only. Without items, they apply to the folder itself.
#pragma once

#include "browser_core/events.h"
#include "platform/objects/data_object.h"

enum KpxVerb : int32_t { KpxOpen = 0, KpxProperties = 1, KpxEdit = 3, KpxFind = 4, KpxPrint = 5 };

#pragma GCC visibility push(default)
extern "C" {
// Shows the host's menu, with the desktop's commands inserted at `position`, and runs the chosen desktop command. If
// the user chooses a command of the host, *command receives its ID and the result is S_OK. S_FALSE: nothing was chosen.
HRESULT KpxFolderDoContextMenu(KpxFolder folder, const KpxItem* items, int count, HMENU menu, const POINT* point,
                               int position, int* command);
HRESULT KpxFolderInvokeVerb(KpxFolder folder, const KpxItem* items, int count, int verb);

// Returns a block for CF_HDROP, which the caller owns; null if no item has a path. *effects receives the allowed
// DROPEFFECT_ flags.
HGLOBAL KpxFolderGenerateDROPFILES(KpxFolder folder, const KpxItem* items, int count, DWORD* effects, int useTargets);
HRESULT KpxFolderFillDataObject(IDataObject* object, KpxFolder folder, const KpxItem* items, int count, DWORD* effects,
                                int useTargets);

// The item keeps its position in the list. Fails if the new name exists already or contains a slash.
int KpxFolderRenameItem(KpxContext context, KpxFolder folder, KpxItem item, const char* newName);
HIMAGELIST KpxFolderGetImageList(int size); // owned by the system. 0: small, 1: large, 2: for large thumbnails
}
#pragma GCC visibility pop
