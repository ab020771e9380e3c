// Sorts items by the sort keys of a folder.
#pragma once

#include <memory>
#include <vector>

#include "browser_core/folders/item.h"

// Folders come first, then files, each sorted by the keys (KpxSortKey; negative: descending). The result doesn't depend
// on the previous order, unless there are no keys.
void sortItems(std::vector<std::unique_ptr<Item>>& items, const std::vector<int>& keys);
