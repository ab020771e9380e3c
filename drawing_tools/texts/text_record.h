// The record of a new text, or of one that gets another place.
#pragma once

#include "drawing/document/object_records.h"
#include "drawing/objects/text_layout.h"

// The path is in document units; null: the frame's first side. Without a style the object keeps its own one.
RecordBlock makeTextRecord(const ObjectFrame& frame, uint32_t flags, const tagMEGAPPLINE* path, int32_t text);
