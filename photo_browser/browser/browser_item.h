// What a browser knows of each item of its folder. The core keeps the record as the item's user data, from the notice
// that brings the item to the one that takes it away.
#pragma once

#include "browser_core/folders.h"
#include "platform/base/guarded_list.h"

struct ThumbnailCell { // in client coordinates of the thumbnail view
    RECT place;
    KpxItem item = nullptr;
    bool operator==(const ThumbnailCell& other) const { return item == other.item; }
};

struct BrowserItem {
    CFlagList<ThumbnailCell>::Node* cell = nullptr; // the thumbnail view's; null while no part of the item is shown
    CFlagList<KpxItem>::Node* selection = nullptr;  // null: not selected
    bool isQueued = false;                          // the thumbnail view's: to be painted anew
};

// Null for items that have gone, or belong to another folder.
inline BrowserItem* GetBrowserItem(KpxFolder folder, KpxItem item) {
    return static_cast<BrowserItem*>(KpxFolderGetItemUserData(folder, item));
}
