// What a blend shows between its two ends.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "v3_engine/document/attributes.h"

struct V3BlendEnd {
    std::span<const POINT> path;
    const CV3Fill& fill;
    const CV3Pen& pen;
};

struct V3BlendSteps {
    V3BlendEnd start, end;
    int32_t count = 0, rotation = 0;    // degrees, over all steps
    std::span<const CV3ColorStop> ramp; // through which solid colours run
    std::span<const POINT> way;         // along which the steps stand; empty: where their points fall
};

// From the start to the end, until one call gives true. Gives whether one did.
using VisitBlendStep = std::function<bool(std::span<const POINT> path, const CV3Fill& fill, const CV3Pen& pen)>;
bool visitBlendSteps(const V3BlendSteps& blend, const VisitBlendStep& visit);
