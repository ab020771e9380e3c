/*
 * Prepares the dashes of a line and, where a pen can't draw them, cuts the line into pieces.
 */
#include "graphic_filters/import/psimport/dash_pattern.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/graphics/metafiles/dashed_outline.h"

std::vector<double> dashesOf(const StrokeEvent& line) {
    std::vector<double> lengths = line.dashes;
    // Doubles an odd list, so that dashes have even indices and gaps odd ones: 1 2 3 becomes 1 2 3
    // 1 2 3.
    if (lengths.size() % 2) lengths.insert(lengths.end(), line.dashes.begin(), line.dashes.end());
    const bool isSound = std::ranges::all_of(lengths, [](double length) { return length >= 0; });
    return isSound && std::accumulate(lengths.begin(), lengths.end(), 0.0) > 0 ? lengths : std::vector<double>();
}

bool beginsWithin(const StrokeEvent& line, const std::vector<double>& dashes) {
    // With dashes 3 2, offset 10 is two whole periods and gives false; offset 4 gives true.
    return !dashes.empty() && std::fmod(line.dashOffset, std::accumulate(dashes.begin(), dashes.end(), 0.0)) != 0;
}

Outline cutIntoDashes(const StrokeEvent& line) {
    // Such a pen has no inverse.
    if (line.pen.area() == 0) return line.path;
    constexpr double dot = 0.01; // a dot needs a length, since it has a direction
    std::vector<double> lengths = dashesOf(line);
    for (size_t i = 0; i < lengths.size(); i += 2)
        lengths[i] = std::max(lengths[i], dot / line.pen.scale());
    // Dashes are measured in the coordinates of the pen.
    Outline inPen, cut;
    inPen.add(line.path, line.pen.inverse());
    cut.add(dashedOutline(inPen, lengths, line.dashOffset), line.pen);
    return cut;
}
