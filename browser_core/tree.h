// Trees of folders: each opened node lists its sub-folders and follows changes on the disk.
#pragma once

#include "browser_core/folders.h"

#pragma GCC visibility push(default)
extern "C" {
KpxTreeItem KpxTreeCreateFromRoot(KpxContext context); // the desktop
KpxTreeItem KpxTreeCreateFromPIDL(KpxContext context, const ItemIdList* place);
KpxTreeItem KpxTreeCreateFromPath(KpxContext context, const char* path);
void KpxTreeClose(KpxTreeItem treeItem); // with all descendants

KpxTreeItem KpxTreeOpenItem(KpxTreeItem treeItem, KpxItem item);     // `item` belongs to the folder of treeItem
KpxTreeItem KpxTreeFindOpenItem(KpxTreeItem treeItem, KpxItem item); // null if it isn't open
KpxFolder KpxTreeGetAssociatedFolder(KpxTreeItem treeItem);
int KpxTreeHasSubFolders(KpxTreeItem treeItem);

// Notifications go to the nearest ancestor that has a notify object. Returns the previous one, or null if that was
// closed.
KpxNotify KpxTreeItemAdvise(KpxTreeItem treeItem, KpxNotify notify);
void* KpxTreeItemSetUserData(KpxTreeItem treeItem, void* data); // returns the previous data
void* KpxTreeItemGetUserData(KpxTreeItem treeItem);
}
#pragma GCC visibility pop
