// What a metafile draws, as objects that can be changed one by one.
#pragma once

#include "v3_engine/document/object.h"

// From the lowest to the highest, filling the frame. The extent counts for metafiles that set no window.
std::vector<std::shared_ptr<CV3Object>> shapesOf(HMETAFILE metafile, const RECT& extent, const Frame& frame,
                                                 CV3DocData* document);
