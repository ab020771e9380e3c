#pragma once

#include "drawing/document/object_records.h"
#include "drawing/geometry/path.h"

// Of a star with that many periods around its frame.
RecordBlock makeStarRecord(const ObjectFrame& frame, uint32_t arms, const FPath& rim, StyleReferences styles);
