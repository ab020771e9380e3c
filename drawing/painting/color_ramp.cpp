/*
 * Turns the stops of a fill into a list sorted by position and mixes colours between neighbours.
 * Both Init functions fill the list through AddStop, and GetColorAt's binary search relies on that
 * order.
 */
#include "drawing/painting/color_ramp.h"

#include <algorithm>

#include "drawing/services/color.h"
#include "drawing/services/color_transform.h"

std::span<const tagFILLSTOP> stopsOf(const tagVNXFILLSTYLEDATA& gradient) {
    // The offset counts bytes from the record itself, and the span refers to that memory without
    // copying it.
    const auto* first = reinterpret_cast<const char*>(&gradient) + gradient.firstStop;
    return {reinterpret_cast<const tagFILLSTOP*>(first), size_t(std::max(gradient.stops, 0))};
}

void CPolyBuffer::AddStop(COLORREF color, float position) {
    list.insert(std::ranges::upper_bound(list, position, {}, &Stop::position), {color, position});
}

void CPolyBuffer::InitFromStops(std::span<const tagFILLSTOP> stops, IVnxColorTransform* colors) {
    list.clear();
    for (const tagFILLSTOP& stop : stops) {
        uint32_t rgb = 0;
        // A stop keeps its own colour if there is no transform or the transform fails.
        if (!colors || FAILED(colors->TransformColor(&stop.color, &rgb))) rgb = CColor(&stop.color).GetRGB();
        AddStop(rgb, stop.position);
    }
}

void CPolyBuffer::InitFromFill(const tagVNXFILLSTYLEDATA& fill, IVnxColorTransform* colors) {
    if (fill.isGradient()) return InitFromStops(stopsOf(fill), colors);
    const tagFILLSTOP ends[] = {{fill.color(), 0}, {fill.color(), 1}};
    InitFromStops(ends, colors);
}

COLORREF CPolyBuffer::GetColorAt(float position) const {
    if (list.empty()) return 0;
    // The stop above lies strictly beyond the position, so the divisor below isn't zero even if
    // stops share a position.
    const auto above = std::ranges::upper_bound(list, position, {}, &Stop::position);
    if (above == list.begin()) return list.front().color;
    if (above == list.end()) return list.back().color;
    const Stop& below = above[-1];
    const float t = (position - below.position) / (above->position - below.position);
    // Adding 0.5 rounds to the nearest value: halfway from 0 to 255 gives 128.
    auto mix = [t](int from, int to) { return int(float(from) + float(to - from) * t + 0.5f); };
    return RGB(mix(GetRValue(below.color), GetRValue(above->color)),
               mix(GetGValue(below.color), GetGValue(above->color)),
               mix(GetBValue(below.color), GetBValue(above->color)));
}
