// The door for records that may come from a file, the clipboard or another program's component.
#pragma once

#include "drawing/document/transport_record.h"

// Whether everything that the record says of itself lies inside it: its size holds what its kind needs, tables and
// names end before it does. What the body of a style or an object means is checked by whoever loads it.
bool isSoundRecord(const tagVNXTRANSPORTHEADER& record);

// Behind the header of a palette's record; the colours follow, then the name.
struct PaletteHead {
    uint32_t size = 0; // from here to the end of the name
    uint32_t name = 0; // where it starts, from here
    uint32_t colors = 0;
};
