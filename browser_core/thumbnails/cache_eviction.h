// Removes records from the index of a cache file. Their previews stay in the file until it is compacted.
#pragma once

#include "browser_core/thumbnails/open_cache.h"

// Removes the least recently used records until this number of slots is free.
bool evictOldest(OpenCache& opened, uint32_t slotsWanted);
// Corrects the number of used slots, which can be wrong if a process was killed between two writes.
bool recount(OpenCache& opened);
