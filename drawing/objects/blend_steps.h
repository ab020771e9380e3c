// The intermediate shapes of a blend: outline, colours and pen change gradually from the start to the end.
#pragma once

#include <functional>
#include <span>

#include "drawing/geometry/outline.h"
#include "drawing/geometry/styles.h"

class CPolyBuffer;

struct BlendEnd {
    const tagMEGAPPLINE* outline;
    const tagVNXFILLSTYLEDATA* fill; // the fill and the pen may be null
    const tagPenStylePack* pen;
    HIMAGE image = 0; // for bitmap fills
};
struct Blend {
    BlendEnd start, end;
    const tagMEGAPPLINE* path; // the steps are placed along its first polyline; may be null
    int steps;                 // excluding the ends
    float angle = 0;           // rotation of the last step in radians
    // Colours of solid fills, including those of the ends; if empty, the ends are mixed.
    std::span<const tagFILLSTOP> colors;
};

// Visits the start, then the steps until the visitor returns false, and in any case the end. The shape is valid only
// during the call.
using BlendVisitor = std::function<bool(const BlendEnd& shape)>;
void BlendSteps(const Blend& blend, const BlendVisitor& visit);

enum BlendHit : int { blendInside = 1, blendOutline = 72, blendUnfilled = 128 };
enum BlendHitFlags : uint32_t { alsoUnfilled = 1 };
// Whether the point hits one of the shapes. `hit` may be null.
bool HitTestBlend(const Blend& blend, const POINT& point, int tolerance, int* hit, uint32_t flags);

// Mixes the two ramps at the position of each stop.
void BlendRampColours(const CPolyBuffer& a, const CPolyBuffer& b, std::span<tagFILLSTOP> stops, float t);
