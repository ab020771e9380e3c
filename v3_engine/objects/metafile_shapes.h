// Converts a metafile to objects that can be edited.
#pragma once

#include "v3_engine/document/object.h"

// The lowest one first. Together they fill the frame. `extent` is used if the metafile sets none itself.
std::vector<std::shared_ptr<CV3Object>> shapesOf(HMETAFILE metafile, const RECT& extent, const Frame& frame,
                                                 CV3DocData* document);
