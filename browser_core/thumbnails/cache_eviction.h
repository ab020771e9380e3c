// Takes records out of a cache file's index. Their previews stay in the file until it is compacted.
#pragma once

#include "browser_core/thumbnails/open_cache.h"

// So that at least so many slots are free: those that were used longest ago go.
bool evictOldest(OpenCache& opened, uint32_t slotsWanted);
// After a process was killed between two writes, the number of used slots may be wrong.
bool recount(OpenCache& opened);
