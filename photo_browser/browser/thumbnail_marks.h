// The small marks on a thumbnail for links, camera data, descriptions and audio notes. Each has a fixed position, also
// if others are missing.
#pragma once

#include <vector>

#include "browser_core/folders.h"
#include "photo_browser/base/skin.h"

struct ThumbnailMark {
    SkinMark kind;
    RECT place;
};
std::vector<ThumbnailMark> GetMarkSlots(const KpxItemInfo& info, const RECT& picture);
