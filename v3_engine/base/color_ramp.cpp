/*
 * Works on vectors of stops in ascending order of position. insertStop() keeps that order, and
 * colorAt() needs it: it finds the neighbours of a position by binary search and blends them
 * channel by channel. exchangeStops() doesn't sort, so stops that were read have the order of the
 * file.
 */
#include "v3_engine/base/color_ramp.h"

#include <algorithm>

#include "platform/base/numbers.h"
#include "v3_engine/base/archive.h"

namespace {
const PersistentClass<CV3ColorSteps> colorSteps("colour steps");
}

COLORREF colorAt(std::span<const CV3ColorStop> stops, int position) {
    if (stops.empty()) return 0;
    // Several stops may lie at 100. The last of them counts here, while at a lower position the
    // search below returns the first.
    if (position >= 100) return stops.back().color.GetRGB();
    const auto upper = std::ranges::lower_bound(stops, position, {}, &CV3ColorStop::position);
    if (upper == stops.end()) return stops.back().color.GetRGB();
    if (upper == stops.begin() || upper->position == position) return upper->color.GetRGB();
    const CV3ColorStop& lower = *(upper - 1);
    // Here lower.position < position < upper->position, so the divisor is never 0. Position 35
    // between stops at 20 and 50 gives 15 / 30 = 0.5.
    const float part = (float(position) - float(lower.position)) / (float(upper->position) - float(lower.position));
    const COLORREF from = lower.color.GetRGB(), to = upper->color.GetRGB();
    auto mix = [&](int a, int b) { return cut(double(float(a) + part * float(b - a))); };
    return RGB(mix(GetRValue(from), GetRValue(to)), mix(GetGValue(from), GetGValue(to)),
               mix(GetBValue(from), GetBValue(to)));
}

void insertStop(std::vector<CV3ColorStop>& stops, const CV3Color& color, int32_t position, SamePosition same) {
    const auto at = std::ranges::lower_bound(stops, position, {}, &CV3ColorStop::position);
    if (same == SamePosition::keepOld && at != stops.end() && at->position == position) return;
    stops.insert(at, {color, position});
}

void CV3ColorSteps::Reverse() {
    // Both steps together keep the ascending order: positions 0, 30, 100 become 100, 30, 0 and
    // then 0, 70, 100.
    std::ranges::reverse(steps);
    for (CV3ColorStop& step : steps)
        step.position = 100 - step.position;
}

void CV3ColorSteps::Exchange(CV3Archive& archive, uint32_t) { exchangeStops(archive, steps); }

void exchangeStops(CV3Archive& archive, std::vector<CV3ColorStop>& stops) {
    constexpr size_t smallestStop = 45; // bytes: a colour without a name, and its position
    stops.resize(archive.Count(stops.size(), smallestStop));
    for (CV3ColorStop& stop : stops) {
        archive.Record(stop.color);
        archive.Value(stop.position);
    }
}
