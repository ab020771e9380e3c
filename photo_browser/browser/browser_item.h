// Data of a browser for each item of its folder. It is the item's user data in the browser core and exists from the
// notification that the item was added until the one that it was removed.
#pragma once

#include "browser_core/folders.h"
#include "platform/base/guarded_list.h"

struct ThumbnailCell { // In client coordinates of the thumbnail view.
    RECT place;
    KpxItem item = nullptr;
    bool operator==(const ThumbnailCell& other) const { return item == other.item; }
};

struct BrowserItem {
    // Belongs to the thumbnail view; null if the item isn't visible there.
    CFlagList<ThumbnailCell>::Node* cell = nullptr;
    CFlagList<KpxItem>::Node* selection = nullptr; // null if the item isn't selected
    bool isQueued = false;                         // the thumbnail view will repaint the item
};

// Returns null for items that were removed or belong to another folder.
inline BrowserItem* GetBrowserItem(KpxFolder folder, KpxItem item) {
    return static_cast<BrowserItem*>(KpxFolderGetItemUserData(folder, item));
}
