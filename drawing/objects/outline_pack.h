// An outline that an object stores in the format of its records.
#pragma once

#include <memory>

#include "drawing/document/transport_record.h"
#include "drawing/geometry/packed_outline.h"

struct FreePack {
    void operator()(mpplMegaPack* block) const { mpplMegaPackFree(block); }
};
using Pack = std::unique_ptr<mpplMegaPack, FreePack>;

Pack copyOf(const Pack& pack);
// Returns the outline between the offsets `start` and `end`, with cubic curves instead of quadratic ones. Null if it is
// damaged.
Pack readPack(const tagVNXTRANSPORTHEADER& record, uint32_t start, uint32_t end);
