// The positions of items in their folder, for sorting controls that compare the data of two rows.
#pragma once

#include <unordered_map>

#include "browser_core/folders.h"

class ItemRanks {
public:
    explicit ItemRanks(KpxFolder folder) {
        for (KpxItem item = KpxFolderGetNextItem(folder, nullptr); item; item = KpxFolderGetNextItem(folder, item))
            ranks.emplace(LPARAM(item), int(ranks.size()));
    }
    // Comparison callback for such controls: the data are two items, the parameter is this object. Removed items
    // compare equal.
    static int Compare(LPARAM first, LPARAM second, LPARAM all) {
        const auto& ranks = reinterpret_cast<const ItemRanks*>(all)->ranks;
        const auto a = ranks.find(first), b = ranks.find(second);
        return a == ranks.end() || b == ranks.end() ? 0 : a->second - b->second;
    }

private:
    std::unordered_map<LPARAM, int> ranks;
};
