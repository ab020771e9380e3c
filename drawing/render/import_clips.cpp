#include "drawing/render/import_clips.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include "drawing/geometry/boolean.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/path.h"
#include "platform/base/numbers.h"
#include "platform/base/plane.h"

namespace {
constexpr int farthest = 1 << 27; // sums and areas still fit

// Its sign tells the direction.
double areaOf(const Path& path) {
    double area = 0;
    for (size_t i = 1; i < path.points.size(); ++i)
        area += double(path.points[i - 1].x) * path.points[i].y - double(path.points[i].x) * path.points[i - 1].y;
    return area;
}

std::optional<POINT> crossing(POINT a, POINT b, POINT c, POINT d) {
    const double abX = double(b.x) - a.x, abY = double(b.y) - a.y, cdX = double(d.x) - c.x, cdY = double(d.y) - c.y;
    const double size = abX * cdY - abY * cdX;
    if (size == 0) return std::nullopt;
    const double acX = double(c.x) - a.x, acY = double(c.y) - a.y;
    const double onFirst = (acX * cdY - acY * cdX) / size, onSecond = (acX * abY - acY * abX) / size;
    if (onFirst <= 0 || onFirst >= 1 || onSecond <= 0 || onSecond >= 1) return std::nullopt;
    return POINT{cutHalf(a.x + onFirst * abX), cutHalf(a.y + onFirst * abY)};
}

// A closed line with straight sides, parted where it crosses itself. Others stay as they are.
std::vector<Path> loopsOf(const Path& path) {
    constexpr size_t mostPoints = 100, mostLoops = 200;
    const bool isStraight = std::ranges::all_of(path.flags, [](int32_t f) { return f == nodeLine || f == nodeEnd; });
    if (!path.closed || !isStraight || path.points.size() > mostPoints) return {path};
    std::vector<std::vector<POINT>> lines{path.points};
    const auto part = [&](std::vector<POINT>& line) {
        for (size_t i = 0; i + 1 < line.size(); ++i)
            for (size_t j = i + 2; j + 1 < line.size(); ++j)
                if (const auto at = crossing(line[i], line[i + 1], line[j], line[j + 1])) {
                    std::vector<POINT> loop{*at};
                    const auto first = line.begin() + ptrdiff_t(i) + 1, last = line.begin() + ptrdiff_t(j) + 1;
                    loop.insert(loop.end(), first, last);
                    loop.push_back(*at);
                    line.insert(line.erase(first, last), *at);
                    lines.push_back(std::move(loop));
                    return true;
                }
        return false;
    };
    for (size_t i = 0; i < lines.size() && lines.size() < mostLoops;) {
        std::vector<POINT> line = lines[i];
        const bool isParted = part(line);
        lines[i] = std::move(line);
        if (!isParted) ++i;
    }
    std::vector<Path> loops;
    for (const std::vector<POINT>& line : lines) {
        Path& loop = loops.emplace_back();
        loop.closed = true;
        for (const POINT point : line)
            loop.add(point, nodeLine);
        loop.flags.back() = nodeEnd;
    }
    return loops;
}

bool mustBeJoined(const std::vector<Path>& paths) {
    if (paths.size() < 2 || !std::ranges::all_of(paths, &Path::closed)) return false;
    const bool isPositive = areaOf(paths[0]) > 0;
    if (!std::ranges::all_of(paths, [&](const Path& path) { return (areaOf(path) > 0) == isPositive; })) return false;
    std::vector<RECT> boxes;
    for (const Path& path : paths) {
        const RECT box = boxOf(*toOutline(path));
        if (std::ranges::any_of(boxes, [&](const RECT& other) { return meet(box, other); })) return true;
        boxes.push_back(box);
    }
    return false;
}

OutlineHolder joined(const std::vector<Path>& paths) {
    std::vector<OutlineHolder> parts;
    std::vector<tagMEGAPPLINE*> shapes;
    for (const Path& path : paths)
        shapes.push_back(parts.emplace_back(toOutline(path)).get());
    return OutlineHolder(MEGAPPLINE_Operator().CreateOutput(shapes.data(), int(shapes.size()), nullptr, 0, opUnite));
}

// By so little that nobody sees it, but by more than curves lose when they are made of straight pieces.
OutlineHolder widened(const tagMEGAPPLINE& outline) {
    constexpr double least = 10, part = 1.0 / 1000; // micrometres, and of the size
    OutlineHolder wider(CopyMegaPPLine(&outline));
    const RECT box = boxOf(outline);
    const double x = (double(box.left) + box.right) / 2, y = (double(box.top) + box.bottom) / 2;
    const auto factor = [](LONG size) { return 1 + part + 2 * least / std::max<LONG>(size, 1); };
    const double acrossFactor = factor(box.width()), downFactor = factor(box.height());
    for (tagMEGAPLINE& line : *wider)
        for (POINT& point : std::span(line.points, size_t(line.count)))
            point = {cutHalf(x + (point.x - x) * acrossFactor), cutHalf(y + (point.y - y) * downFactor)};
    return wider;
}
} // namespace

RECT boxOf(const tagMEGAPPLINE& outline) {
    RECT box;
    GetMPPLineBoundRect(&outline, &box, 0);
    return box;
}

OutlineHolder outlineOf(const RECT& box) {
    Path around;
    around.closed = true;
    for (const POINT corner :
         {POINT{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}})
        around.add(corner, nodeLine);
    around.add(around.points.front(), nodeEnd);
    return toOutline(around);
}

POINT ImportClips::place(DrawnPoint point) const {
    return {std::clamp(cutHalf(target.left + point.x * scale), -farthest, farthest),
            std::clamp(cutHalf(target.top + point.y * scale), -farthest, farthest)};
}

OutlineHolder ImportClips::outlineOf(const DrawnOutline& drawn, bool winding) const {
    std::vector<Path> paths;
    for (const DrawnContour& contour : drawn) {
        Path path;
        path.closed = contour.closed;
        POINT last = place(contour.start);
        for (const DrawnContour::Piece& piece : contour.pieces) {
            const POINT end = place(piece.end);
            if (piece.curved)
                path.addCurve(last, place(piece.first), place(piece.second));
            else if (end != last)
                path.add(last, nodeLine);
            last = end;
        }
        if (path.points.empty()) continue;
        path.add(last, nodeEnd);
        if (path.closed && last != path.points.front()) {
            path.flags.back() = nodeLine;
            path.add(path.points.front(), nodeEnd);
        }
        paths.push_back(std::move(path));
    }
    if (paths.empty()) return {};
    if (winding) {
        std::vector<Path> loops;
        for (const Path& path : paths)
            std::ranges::move(loopsOf(path), std::back_inserter(loops));
        if (mustBeJoined(loops))
            if (OutlineHolder one = joined(loops)) return one;
    }
    return toOutline(paths);
}

const tagMEGAPPLINE* ImportClips::shapeOf(const Clip& clip, Kind kind) {
    OutlineHolder& shape = shapes[{clip, kind}];
    if (shape) return shape.get();
    if (kind == Area)
        shape = outlineOf(clip->outline, clip->winding);
    else if (const tagMEGAPPLINE* exact = shapeOf(clip, Area))
        shape = widened(*exact);
    return shape.get();
}

OutlineHolder ImportClips::cut(OutlineHolder outline, const DrawnClips& clips, Kind kind) {
    for (const auto& clip : clips) {
        if (!outline) return outline;
        const tagMEGAPPLINE* shape = shapeOf(clip, kind);
        if (!shape) return {};
        const RECT around = boxOf(*shape), own = boxOf(*outline);
        if (clip->box && holds(around, own)) continue;
        outline.reset(MegaPPLineBoolean(outline.get(), shape, opIntersect));
    }
    return outline;
}

bool ImportClips::showAll(const RECT& box, const DrawnClips& clips) {
    for (const auto& clip : clips) {
        const tagMEGAPPLINE* shape = shapeOf(clip, Area);
        if (!shape || !holds(boxOf(*shape), box)) return false;
        if (clip->box) continue;
        const OutlineHolder rest(MegaPPLineBoolean(::outlineOf(box).get(), shape, opSubtract));
        if (rest && rest->count > 0) return false;
    }
    return true;
}
