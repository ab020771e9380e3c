// Fuzz test of packed outlines: validates them, and uses them like drawings do.
#include <cstring>
#include <vector>

#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/measure.h"
#include "drawing/geometry/packed_outline.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < sizeof(mpplMegaPack)) return 0;
    // Validation can rewrite offsets in the block, so it gets a copy, in 32-bit words that align
    // its fields. The length is rounded up: 57 bytes take 15 words, though the validator is still
    // told 57.
    std::vector<uint32_t> bytes((size + 3) / 4);
    std::memcpy(bytes.data(), data, size);
    auto* block = mpplMegaPackValidate(reinterpret_cast<mpplMegaPack*>(bytes.data()), uint32_t(size));
    if (!block) return 0;
    mpplMegaPackFree(mpplMegaPackReconvert(block));
    PackedOutline outline(block);
    const MSPPOLY polygons = MegaPPLineToMSPPOLY(outline);
    const POINT place = {50, 50};
    IsPointInPolySet(&polygons, &place);
    mpplIsPointOnMPPL(outline, &place, 5, nullptr, nullptr, nullptr);
    Delete(mpplExtend(outline, -1, 10, -10));
    // Comes last, as it changes the block itself through the view.
    ReverseMegaPPLine(outline);
    return 0;
}
