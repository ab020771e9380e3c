// Trees of folders: each opened node lists its sub-folders and follows them.
#pragma once

#include "browser_core/folders.h"

#pragma GCC visibility push(default)
extern "C" {
KpxTreeItem KpxTreeCreateFromRoot(KpxContext context); // the desktop
KpxTreeItem KpxTreeCreateFromPIDL(KpxContext context, const ItemIdList* place);
KpxTreeItem KpxTreeCreateFromPath(KpxContext context, const char* path);
void KpxTreeClose(KpxTreeItem treeItem); // with all below it

KpxTreeItem KpxTreeOpenItem(KpxTreeItem treeItem, KpxItem item);     // an item of the tree item's folder
KpxTreeItem KpxTreeFindOpenItem(KpxTreeItem treeItem, KpxItem item); // null when it isn't open
KpxFolder KpxTreeGetAssociatedFolder(KpxTreeItem treeItem);
int KpxTreeHasSubFolders(KpxTreeItem treeItem);

// Events go to the nearest notify object on the way up to the root. The previous one, if it still exists.
KpxNotify KpxTreeItemAdvise(KpxTreeItem treeItem, KpxNotify notify);
void* KpxTreeItemSetUserData(KpxTreeItem treeItem, void* data); // the previous data
void* KpxTreeItemGetUserData(KpxTreeItem treeItem);
}
#pragma GCC visibility pop
