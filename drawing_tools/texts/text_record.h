// Creates the record of a text with a new position.
#pragma once

#include "drawing/document/object_records.h"
#include "drawing/objects/text_layout.h"

// `path` is in document units; null: the first side of the frame. text = -1: the object keeps its text. `own` is the
// size of the frame in the text's own units, which determines the size of the letters; without it, the letters have
// their size in the document.
RecordBlock makeTextRecord(const ObjectFrame& frame, uint32_t flags, const tagMEGAPPLINE* path, int32_t text,
                           SIZE own = {});
