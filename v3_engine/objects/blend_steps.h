// The steps that a blend shows between its two ends.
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
    int32_t count = 0, rotation = 0;    // degrees, over all steps together
    std::span<const CV3ColorStop> ramp; // the colours of solid fills
    // The path along which the steps are placed; if it is empty, they are placed between the ends.
    std::span<const POINT> way;
};

// Called for each step from the start to the end, until it returns true. visitBlendSteps() then returns true.
using VisitBlendStep = std::function<bool(std::span<const POINT> path, const CV3Fill& fill, const CV3Pen& pen)>;
bool visitBlendSteps(const V3BlendSteps& blend, const VisitBlendStep& visit);
