#include "graphic_filters/import/psimport/dash_pattern.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/graphics/metafiles/dashed_outline.h"

std::vector<double> dashesOf(const StrokeEvent& line) {
    std::vector<double> lengths = line.dashes;
    if (lengths.size() % 2) lengths.insert(lengths.end(), line.dashes.begin(), line.dashes.end());
    const bool isSound = std::ranges::all_of(lengths, [](double length) { return length >= 0; });
    return isSound && std::accumulate(lengths.begin(), lengths.end(), 0.0) > 0 ? lengths : std::vector<double>();
}

bool beginsWithin(const StrokeEvent& line, const std::vector<double>& dashes) {
    return !dashes.empty() && std::fmod(line.dashOffset, std::accumulate(dashes.begin(), dashes.end(), 0.0)) != 0;
}

Path cutIntoDashes(const StrokeEvent& line) {
    const auto drawn = [](const RealPoint& point) { return DrawnPoint{point.x, point.y}; };
    DrawnOutline lines(1);
    const RealPoint* next = line.path.points.data();
    for (const Path::Step step : line.path.steps) {
        if (step == Path::Close) {
            lines.back().closed = true;
            continue;
        }
        if (step == Path::Move || lines.back().closed) lines.push_back({lines.back().start});
        if (step == Path::Move)
            lines.back().start = drawn(*next++);
        else if (step == Path::Line)
            lines.back().pieces.push_back({drawn(*next++)});
        if (step != Path::Curve) continue;
        lines.back().pieces.push_back({drawn(next[2]), true, drawn(next[0]), drawn(next[1])});
        next += 3;
    }
    constexpr double dot = 0.01; // as long as it must be to have a direction
    std::vector<double> lengths = dashesOf(line);
    for (size_t i = 0; i < lengths.size(); ++i)
        lengths[i] = std::max(lengths[i] * line.pen.scale(), i % 2 == 0 ? dot : 0);
    Path dashes;
    const auto point = [](const DrawnPoint& at) { return RealPoint{at.x, at.y}; };
    for (const DrawnContour& dash : dashedOutline(lines, lengths, line.dashOffset * line.pen.scale())) {
        dashes.add(Path::Move, {point(dash.start)});
        for (const DrawnContour::Piece& piece : dash.pieces)
            if (piece.curved)
                dashes.add(Path::Curve, {point(piece.first), point(piece.second), point(piece.end)});
            else
                dashes.add(Path::Line, {point(piece.end)});
    }
    return dashes;
}
