#include "graphic_filters/import/psimport/dash_pattern.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/graphics/metafiles/dashed_outline.h"

std::vector<double> dashesFrom(std::vector<double> lengths, double offset) {
    if (lengths.size() % 2) lengths.insert(lengths.end(), lengths.begin(), lengths.end());
    const double total = std::accumulate(lengths.begin(), lengths.end(), 0.0);
    if (!(total > 0) || std::ranges::any_of(lengths, [](double length) { return length < 0; })) return {};
    offset = std::fmod(std::fmod(offset, total) + total, total);
    if (offset == 0) return lengths;
    size_t first = 0;
    while (first + 1 < lengths.size() && offset >= lengths[first])
        offset -= lengths[first++];
    std::vector<double> result;
    if (first % 2) result.push_back(0); // it begins within a gap
    result.push_back(lengths[first] - offset);
    for (size_t i = 1; i < lengths.size(); ++i)
        result.push_back(lengths[(first + i) % lengths.size()]);
    result.push_back(offset);
    if (result.size() % 2) result.push_back(0);
    return result;
}

bool beginsInGap(const std::vector<double>& lengths, double offset) {
    const std::vector<double> dashes = dashesFrom(lengths, offset);
    return offset != 0 && !dashes.empty() && dashes.front() == 0;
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
    std::vector<double> lengths = line.dashes;
    for (double& length : lengths)
        length *= line.pen.scale();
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
