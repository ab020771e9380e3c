// The record of a new text, or of one that gets another place.
#pragma once

#include "drawing/document/object_records.h"
#include "drawing/objects/text_layout.h"

// The path is in document units; null: the frame's first side. Without a style the object keeps its own one. Letters
// are as large as the frame's own size says, and without one as in the document.
RecordBlock makeTextRecord(const ObjectFrame& frame, uint32_t flags, const tagMEGAPPLINE* path, int32_t text,
                           SIZE own = {});
