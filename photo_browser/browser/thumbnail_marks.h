// The small signs on a thumbnail that tell what else belongs to a picture. Each has a place of its own, also while
// others are missing.
#pragma once

#include <vector>

#include "browser_core/folders.h"
#include "photo_browser/base/skin.h"

struct ThumbnailMark {
    SkinMark kind;
    RECT place;
};
std::vector<ThumbnailMark> GetMarkSlots(const KpxItemInfo& info, const RECT& picture);
