// The shapes between the two ends of a blend: outline, colours and pen change step by step.
#pragma once

#include <functional>
#include <span>

#include "drawing/geometry/outline.h"
#include "drawing/geometry/styles.h"

class CPolyBuffer;

struct BlendEnd {
    const tagMEGAPPLINE* outline;
    const tagVNXFILLSTYLEDATA* fill; // may be null, as the pen
    const tagPenStylePack* pen;
    HIMAGE image = 0; // of a bitmap fill
};
struct Blend {
    BlendEnd start, end;
    const tagMEGAPPLINE* path;           // whose first polyline the steps are placed along; may be null
    int steps;                           // between the ends
    float angle = 0;                     // radians that the last step is turned by
    std::span<const tagFILLSTOP> colors; // of solid fills on the way, with those of the ends; empty: straight on
};

// The start, the steps until one call gives false, and always the end. What a step gets lives as long as its call.
using BlendVisitor = std::function<bool(const BlendEnd& shape)>;
void BlendSteps(const Blend& blend, const BlendVisitor& visit);

enum BlendHit : int { blendInside = 1, blendOutline = 72, blendUnfilled = 128 };
enum BlendHitFlags : uint32_t { alsoUnfilled = 1 };
// Whether one of the shapes lies at the point; the hit may be null.
bool HitTestBlend(const Blend& blend, const POINT& point, int tolerance, int* hit, uint32_t flags);

// The colours at the stops, mixed from both ramps.
void BlendRampColours(const CPolyBuffer& a, const CPolyBuffer& b, std::span<tagFILLSTOP> stops, float t);
