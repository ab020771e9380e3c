#include "graphic_filters/import/psimport/clip_slices.h"

#include <optional>
#include <span>

namespace {
constexpr double widestGap = 0.1; // between rows, in points
constexpr double rounding = 0.005;

using Row = std::vector<Bounds>; // from left to right, all as high

std::optional<Bounds> levelRectangle(std::span<const RealPoint> points) {
    const bool isClosed = points.size() == 5 && points[0] == points[4];
    if (points.size() != 4 && !isClosed) return {};
    Bounds box;
    for (size_t i = 0; i < 4; ++i) {
        const RealPoint &from = points[i], &to = points[(i + 1) % 4];
        if (from.x != to.x && from.y != to.y) return {};
        box.add(from);
    }
    return box;
}

std::vector<Bounds> rectanglesOf(const Path& path) { // none unless there is nothing else
    std::vector<Bounds> boxes;
    size_t first = 0, at = 0;
    for (size_t i = 0; i < path.steps.size(); ++i) {
        if (path.steps[i] == Path::Curve) return {};
        at += path.steps[i] != Path::Close;
        if (i + 1 < path.steps.size() && path.steps[i + 1] != Path::Move) continue;
        const auto box = levelRectangle(std::span(path.points).subspan(first, at - first));
        if (!box) return {};
        boxes.push_back(*box);
        first = at;
    }
    return boxes;
}

std::vector<Row> rowsOf(std::vector<Bounds> boxes) {
    std::ranges::sort(boxes, {}, &Bounds::bottom);
    std::vector<Row> rows;
    for (const Bounds& box : boxes) {
        if (rows.empty() || box.bottom - rows.back()[0].bottom > rounding) rows.emplace_back();
        rows.back().push_back(box);
    }
    for (Row& row : rows)
        std::ranges::sort(row, {}, &Bounds::left);
    return rows;
}

bool continues(const Row& row, const Row& below) {
    const auto touches = [](const Bounds& a, const Bounds& b) { return a.left <= b.right && b.left <= a.right; };
    return row[0].bottom - below[0].top <= widestGap && std::ranges::equal(row, below, touches);
}

// One shape from the rows that follow each other, up to where the next ones begin.
void addShape(Path& path, std::span<const Row> rows, size_t column, double end) {
    Points left, right;
    const auto add = [](Points& side, double x, double y) {
        if (!side.empty() && side.back().x == x && side.back().y == y) return;
        if (side.size() > 1 && side.back().x == x && side[side.size() - 2].x == x) side.pop_back(); // upright
        side.push_back({x, y});
    };
    for (size_t i = 0; i < rows.size(); ++i) {
        const Bounds& box = rows[i][column];
        const double top = i + 1 < rows.size() ? box.top : end;
        for (const double y : {box.bottom, top}) {
            add(left, box.left, y);
            add(right, box.right, y);
        }
    }
    path.add(Path::Move, {left[0]});
    for (size_t i = 1; i < left.size(); ++i)
        path.add(Path::Line, {left[i]});
    for (size_t i = right.size(); i-- > 0;)
        path.add(Path::Line, {right[i]});
    path.add(Path::Close);
}
} // namespace

Path joinSlices(Path path) {
    const std::vector<Row> rows = rowsOf(rectanglesOf(path));
    const auto isLevel = [](const Row& row) {
        return std::ranges::all_of(row, [&](const Bounds& box) { return std::abs(box.top - row[0].top) <= rounding; });
    };
    if (rows.size() < 2 || !std::ranges::all_of(rows, isLevel)) return path;
    bool areSlices = false;
    for (size_t i = 1; i < rows.size(); ++i) {
        const double gap = rows[i][0].bottom - rows[i - 1][0].top;
        if (gap < -rounding) return path; // they lie over each other
        areSlices |= gap > rounding && gap <= widestGap;
    }
    if (!areSlices) return path;
    Path joined;
    for (size_t first = 0, next = 1; first < rows.size(); first = next++) {
        while (next < rows.size() && continues(rows[next], rows[next - 1]))
            ++next;
        const double top = rows[next - 1][0].top;
        const bool isFollowed = next < rows.size() && rows[next][0].bottom - top <= widestGap;
        for (size_t column = 0; column < rows[first].size(); ++column)
            addShape(joined, std::span(rows).subspan(first, next - first), column,
                     isFollowed ? rows[next][0].bottom : top);
    }
    return joined;
}
