// Puts items into the order that a folder's sort keys ask for.
#pragma once

#include <memory>
#include <vector>

#include "browser_core/folders/item.h"

// Folders first, then files, each sorted by the keys (KpxSortKey, negative = downwards). Always the same result,
// whatever the order was before, unless there are no keys.
void sortItems(std::vector<std::unique_ptr<Item>>& items, const std::vector<int>& keys);

// Texts whose bytes compare as the names do: numbers by their value, letters without regard to case.
std::string naturalKey(std::string_view name);
