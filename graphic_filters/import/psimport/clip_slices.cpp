/*
 * Takes an outline apart into rectangles, sorts them into rows from bottom to top, and draws runs
 * of matching rows as one polygon for each column. The path is returned as it came if it contains
 * something other than level rectangles, if the heights in a row differ, if rows overlap, or if
 * there isn't at least one narrow gap that marks the rows as slices.
 */
#include "graphic_filters/import/psimport/clip_slices.h"

#include <optional>
#include <span>

namespace {
constexpr double widestGap = 0.1; // between rows, in points
constexpr double rounding = 0.005;

using Row = std::vector<RealBox>; // sorted from left to right; all have the same height

// Accepts four points, or five if the last repeats the first. The index wraps around, so the
// closing edge is tested too.
std::optional<RealBox> levelRectangle(std::span<const RealPoint> points) {
    const bool isClosed = points.size() == 5 && points[0] == points[4];
    if (points.size() != 4 && !isClosed) return {};
    RealBox box;
    for (size_t i = 0; i < 4; ++i) {
        const RealPoint &from = points[i], &to = points[(i + 1) % 4];
        if (from.x != to.x && from.y != to.y) return {};
        box.add(from);
    }
    return box;
}

std::vector<RealBox> rectanglesOf(const Outline& path) { // empty if the path contains anything else
    std::vector<RealBox> boxes;
    size_t first = 0, at = 0;
    for (size_t i = 0; i < path.steps.size(); ++i) {
        if (path.steps[i] == Outline::Curve) return {};
        // Without curves, each step except Close uses one point, so `at` is the number of points
        // up to here.
        at += path.steps[i] != Outline::Close;
        // A subpath ends before the next Move or at the end of the path. Its points are those from
        // `first` to `at`.
        if (i + 1 < path.steps.size() && path.steps[i + 1] != Outline::Move) continue;
        const auto box = levelRectangle(std::span(path.points).subspan(first, at - first));
        if (!box) return {};
        boxes.push_back(*box);
        first = at;
    }
    return boxes;
}

std::vector<Row> rowsOf(std::vector<RealBox> boxes) {
    std::ranges::sort(boxes, {}, [](const RealBox& box) { return box.lower.y; });
    std::vector<Row> rows;
    for (const RealBox& box : boxes) {
        // Compares with the first box of the row, not the previous box, so that small differences
        // don't add up: lower edges at 10, 10.004 and 10.008 give two rows, since 0.008 exceeds
        // 0.005. This needs the boxes sorted by height.
        if (rows.empty() || box.lower.y - rows.back()[0].lower.y > rounding) rows.emplace_back();
        rows.back().push_back(box);
    }
    for (Row& row : rows)
        std::ranges::sort(row, {}, [](const RealBox& box) { return box.lower.x; });
    return rows;
}

bool continues(const Row& row, const Row& below) {
    const auto touches = [](const RealBox& a, const RealBox& b) {
        return a.lower.x <= b.upper.x && b.lower.x <= a.upper.x;
    };
    // std::ranges::equal is also false if the numbers of boxes differ. addShape relies on that
    // when it uses one column index for successive rows.
    return row[0].lower.y - below[0].upper.y <= widestGap && std::ranges::equal(row, below, touches);
}

// Joins the rectangles in one column of successive rows. `end` is where the next rows begin.
void addShape(Outline& path, std::span<const Row> rows, size_t column, double end) {
    Points left, right;
    const auto add = [](Points& side, double x, double y) {
        // A flat rectangle has the same lower and upper y and would otherwise add its corners
        // twice.
        if (!side.empty() && side.back().x == x && side.back().y == y) return;
        // Continues a vertical edge.
        if (side.size() > 1 && side.back().x == x && side[side.size() - 2].x == x) side.pop_back();
        side.push_back({x, y});
    };
    for (size_t i = 0; i < rows.size(); ++i) {
        const RealBox& box = rows[i][column];
        // Inner rows end at their own upper edge; the edge to the next row's lower corner then
        // bridges the gap.
        const double top = i + 1 < rows.size() ? box.upper.y : end;
        for (const double y : {box.lower.y, top}) {
            add(left, box.lower.x, y);
            add(right, box.upper.x, y);
        }
    }
    path.moveTo(left[0]);
    for (size_t i = 1; i < left.size(); ++i)
        path.lineTo(left[i]);
    // Both sides were collected upwards, so the right one is followed backwards to go around the
    // shape.
    for (size_t i = right.size(); i-- > 0;)
        path.lineTo(right[i]);
    path.close();
}
} // namespace

Outline joinSlices(Outline path) {
    const std::vector<Row> rows = rowsOf(rectanglesOf(path));
    const auto isLevel = [](const Row& row) {
        return std::ranges::all_of(
            row, [&](const RealBox& box) { return std::abs(box.upper.y - row[0].upper.y) <= rounding; });
    };
    if (rows.size() < 2 || !std::ranges::all_of(rows, isLevel)) return path;
    bool areSlices = false;
    for (size_t i = 1; i < rows.size(); ++i) {
        const double gap = rows[i][0].lower.y - rows[i - 1][0].upper.y;
        if (gap < -rounding) return path; // the rows overlap
        // One gap is enough, for example 0.05. A gap of 0.003 counts as rounding, and one of 0.5
        // as a real distance.
        areSlices |= gap > rounding && gap <= widestGap;
    }
    if (!areSlices) return path;
    Outline joined;
    for (size_t first = 0, next = 1; first < rows.size(); first = next++) {
        while (next < rows.size() && continues(rows[next], rows[next - 1]))
            ++next;
        const double top = rows[next - 1][0].upper.y;
        // If the next group is that close, this one is extended to its lower edge. Otherwise a gap
        // would remain where the number or position of the columns changes.
        const bool isFollowed = next < rows.size() && rows[next][0].lower.y - top <= widestGap;
        for (size_t column = 0; column < rows[first].size(); ++column)
            addShape(joined, std::span(rows).subspan(first, next - first), column,
                     isFollowed ? rows[next][0].lower.y : top);
    }
    return joined;
}
