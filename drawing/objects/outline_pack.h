// An outline that an object keeps as its records hold it.
#pragma once

#include <memory>

#include "drawing/document/transport_record.h"
#include "drawing/geometry/packed_outline.h"

struct FreePack {
    void operator()(mpplMegaPack* block) const { mpplMegaPackFree(block); }
};
using Pack = std::unique_ptr<mpplMegaPack, FreePack>;

Pack copyOf(const Pack& pack);
// The one that starts there and ends before the given end; with cubic curves in place of quadratic ones. Null for a
// damaged one.
Pack readPack(const tagVNXTRANSPORTHEADER& record, uint32_t start, uint32_t end);
