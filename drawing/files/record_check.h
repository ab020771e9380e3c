// Checks records that may come from files, the clipboard or components of other programs.
#pragma once

#include "drawing/document/transport_record.h"

// Whether all sizes and offsets of the record are valid: it is large enough for its kind, and contains its tables and
// names completely. The bodies of styles and objects are checked when these are loaded.
bool isSoundRecord(const tagVNXTRANSPORTHEADER& record);

// Follows the header of a palette's record; after it come the colours and the name.
struct PaletteHead {
    uint32_t size = 0; // from the beginning of this structure to the end of the name
    uint32_t name = 0; // offset of the name in this structure
    uint32_t colors = 0;
};
