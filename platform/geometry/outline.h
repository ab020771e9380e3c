// Lines and cubic curves through real points: what one library hands to another as a shape.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <span>
#include <vector>

#include "platform/geometry/matrix.h"

#pragma GCC visibility push(default)

// An ellipse, with two of its half diameters: the picture of the unit circle. Angles run from the first to the second.
struct RoundShape {
    RealPoint center, first, second;
    RealPoint at(double x, double y) const { return center + first * x + second * y; }
    RealPoint at(double angle) const { return at(std::cos(angle), std::sin(angle)); }
};

class Outline {
public:
    enum Step : uint8_t { Move, Line, Curve, Close }; // they take 1, 1, 3 and no points
    std::vector<Step> steps;
    std::vector<RealPoint> points;

    // One row of lines and curves. It looks into the outline.
    struct Contour {
        std::span<const Step> steps;       // lines and curves
        std::span<const RealPoint> points; // where it starts, then what each step takes
        bool isClosed = false;

        const RealPoint& start() const { return points.front(); }
        const RealPoint& end() const { return points.back(); }
        bool hasCurves() const { return points.size() > steps.size() + 1; }
        // Calls line(end) and curve(control, control, end), one after the other.
        template <typename DrawLine, typename DrawCurve>
        void trace(DrawLine line, DrawCurve curve) const {
            const RealPoint* next = points.data() + 1;
            for (const Step step : steps) {
                if (step == Curve)
                    curve(next[0], next[1], next[2]);
                else
                    line(next[0]);
                next += step == Curve ? 3 : 1;
            }
        }
    };
    class ContourIterator {
    public:
        using value_type = Contour;
        using difference_type = ptrdiff_t;
        ContourIterator() = default;
        ContourIterator(std::span<const Step> steps, const RealPoint* points)
            : steps(steps)
            , points(points) {
            read();
        }
        const Contour& operator*() const { return contour; }
        const Contour* operator->() const { return &contour; }
        ContourIterator& operator++() {
            steps = steps.subspan(1 + contour.steps.size() + contour.isClosed);
            points += contour.points.size();
            read();
            return *this;
        }
        ContourIterator operator++(int) {
            ContourIterator before = *this;
            ++*this;
            return before;
        }
        bool operator==(const ContourIterator& other) const { return steps.size() == other.steps.size(); }

    private:
        void read() {
            contour = {};
            if (steps.empty()) return;
            size_t end = 1, taken = 1;
            for (; end < steps.size() && (steps[end] == Line || steps[end] == Curve); ++end)
                taken += steps[end] == Curve ? 3 : 1;
            contour = {steps.subspan(1, end - 1), {points, taken}, end < steps.size() && steps[end] == Close};
        }
        std::span<const Step> steps; // from this contour's on
        const RealPoint* points = nullptr;
        Contour contour;
    };
    struct Contours {
        ContourIterator first;
        ContourIterator begin() const { return first; }
        ContourIterator end() const { return {}; }
    };
    Contours contours() const { return {{steps, points.data()}}; }

    bool isEmpty() const { return steps.empty(); }
    size_t countContours() const;
    bool hasCurves() const;
    bool isClosed() const;    // each contour
    bool isRectangle() const; // one with level sides. The last side may be missing: areas are closed anyway
    void clear() { *this = {}; }

    bool endsAt(const RealPoint& point) const { return !isEmpty() && steps.back() != Close && points.back() == point; }

    void moveTo(const RealPoint& point) { add(Move, {&point, 1}); }
    void lineTo(const RealPoint& point);
    void curveTo(const RealPoint& control1, const RealPoint& control2, const RealPoint& end);
    // Fonts have these: the same curve as a cubic one, whose control points lie two thirds of the way to its own.
    void quadraticTo(const RealPoint& control, const RealPoint& end);
    void close();
    void closeAll(); // each contour

    void add(const Contour& contour);
    void addOpen(const Contour& contour); // without its last side
    void goOnWith(const Outline& other);  // which starts where this one ends
    void add(const Outline& other) { add(other.steps, other.points); }
    void add(const Outline& other, const Matrix& matrix);
    void addPolygon(std::span<const RealPoint> corners); // closed
    void addBox(const RealBox& box) { addPolygon(box.corners()); }
    // On from the ellipse's point at that angle, where the outline has come to, as far as it sweeps.
    void arcTo(const RoundShape& ellipse, double angle, double sweep);

    RealBox bounds() const;        // of what is seen
    RealBox controlBounds() const; // with all control points

private:
    void add(std::span<const Step> steps, std::span<const RealPoint> points);
    void add(Step step, std::span<const RealPoint> points) { add({&step, 1}, points); }
    void goOn(const RealPoint& next); // after a closed contour from its start
};

inline Outline outlineOf(const RealBox& box) {
    Outline outline;
    outline.addBox(box);
    return outline;
}

#pragma GCC visibility pop
