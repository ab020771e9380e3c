// Places in a PostScript document: points of 1/72 inch with y upwards, matrices, boxes and paths.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "graphic_filters/driver_support/operation.h"

struct Affine {
    double a = 1, b = 0, c = 0, d = 1, x = 0, y = 0; // in the order in which PostScript writes them

    RealPoint operator()(const RealPoint& p) const { return {a * p.x + c * p.y + x, b * p.x + d * p.y + y}; }
    // Leaves out the offset, so this is for distances and directions, not for places.
    RealPoint vector(double dx, double dy) const { return {a * dx + c * dy, b * dx + d * dy}; }
    // Applies this matrix first and next second, and the order matters: doubling and then moving
    // by 10 takes 3 to 16, but moving first gives 26.
    Affine then(const Affine& next) const {
        const RealPoint u = next.vector(a, b), v = next.vector(c, d), to = next({x, y});
        return {u.x, u.y, v.x, v.y, to.x, to.y};
    }
    double area() const { return a * d - b * c; }
    // The geometric mean of the stretching in both directions: factors 2 and 8 give 4. Mirroring
    // makes the area negative, hence the absolute value.
    double scale() const { return std::sqrt(std::abs(area())); }
    Affine inverse() const { // of one whose area isn't 0
        const double size = area();
        return {d / size, -b / size, -c / size, a / size, (c * y - d * x) / size, (b * x - a * y) / size};
    }
};

struct Bounds {
    static constexpr double far = std::numeric_limits<double>::infinity();
    // Reversed infinite limits let the first added point set all four sides, and adding such a box
    // to another changes nothing.
    double left = far, bottom = far, right = -far, top = -far; // empty

    static Bounds everything() { return {-far, -far, far, far}; }
    // A box without width or height also counts as empty, such as that of a single point. So does
    // the reversed result of within() for boxes that don't overlap.
    bool isEmpty() const { return !(left < right && bottom < top); }
    void add(const RealPoint& p, double around = 0) {
        left = std::min(left, p.x - around);
        bottom = std::min(bottom, p.y - around);
        right = std::max(right, p.x + around);
        top = std::max(top, p.y + around);
    }
    void add(const Bounds& other) {
        left = std::min(left, other.left);
        bottom = std::min(bottom, other.bottom);
        right = std::max(right, other.right);
        top = std::max(top, other.top);
    }
    Bounds within(const Bounds& other) const {
        return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right),
                std::min(top, other.top)};
    }
    bool contains(const Bounds& other) const {
        return left <= other.left && bottom <= other.bottom && right >= other.right && top >= other.top;
    }
    // The upright box around the four mapped corners. It can be larger than the mapped shape: a
    // unit square turned by 45 degrees gets sides of about 1.41.
    Bounds under(const Affine& matrix) const {
        Bounds result;
        for (const RealPoint corner : {RealPoint{left, bottom}, {right, bottom}, {left, top}, {right, top}})
            result.add(matrix(corner));
        return result;
    }
    bool operator==(const Bounds&) const = default;
};

struct Path {
    enum Step : uint8_t { Move, Line, Curve, Close }; // they take 1, 1, 3 and no points
    std::vector<Step> steps;
    Points points;

    bool isEmpty() const { return points.empty(); }
    void clear() {
        steps.clear();
        points.clear();
    }
    // The caller must give as many points as the step takes. Nothing checks it, and a wrong count
    // would shift the points of later steps.
    void add(Step step, std::initializer_list<RealPoint> at = {}) {
        steps.push_back(step);
        points.insert(points.end(), at);
    }
    // The other path must not be this one, because a vector can't insert a range of its own
    // elements.
    void add(const Path& other, const Affine& matrix) {
        steps.insert(steps.end(), other.steps.begin(), other.steps.end());
        points.reserve(points.size() + other.points.size());
        for (const RealPoint& point : other.points)
            points.push_back(matrix(point));
    }
    static Path rectangle(const Bounds& box) {
        Path path;
        path.add(Move, {{box.left, box.bottom}});
        path.add(Line, {{box.right, box.bottom}});
        path.add(Line, {{box.right, box.top}});
        path.add(Line, {{box.left, box.top}});
        path.add(Close);
        return path;
    }
    // Includes the control points of curves, so the box may be larger than a curve but still
    // contains it.
    Bounds bounds() const {
        Bounds result;
        for (const RealPoint& point : points)
            result.add(point);
        return result;
    }
    // When it is one rectangle with level sides. The last side may be missing: areas are closed anyway.
    bool isRectangle() const;
};
