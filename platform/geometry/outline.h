// Shapes made of lines and cubic curves with real coordinates. Libraries exchange shapes in this form.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <span>
#include <vector>

#include "platform/geometry/matrix.h"

#pragma GCC visibility push(default)

// An ellipse, given by two conjugate half diameters: the unit circle under an affine transform. Angles run from the
// first to the second.
struct RoundShape {
    RealPoint center, first, second;
    RealPoint at(double x, double y) const { return center + first * x + second * y; }
    RealPoint at(double angle) const { return at(std::cos(angle), std::sin(angle)); }
};

class Outline {
public:
    enum Step : uint8_t { Move, Line, Curve, Close }; // they use 1, 1, 3 and 0 points
    std::vector<Step> steps;
    std::vector<RealPoint> points;

    // A view of one contour of an Outline, valid as long as that doesn't change.
    struct Contour {
        std::span<const Step> steps;       // lines and curves
        std::span<const RealPoint> points; // the starting point, then those of each step
        bool isClosed = false;

        const RealPoint& start() const { return points.front(); }
        const RealPoint& end() const { return points.back(); }
        bool hasCurves() const { return points.size() > steps.size() + 1; }
        // Calls line(end) and curve(control, control, end) for each step in order.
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
        std::span<const Step> steps; // the steps from this contour on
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
    bool isClosed() const; // whether all contours are closed
    // A single contour with level sides. The last side may be missing, since areas are closed anyway.
    bool isRectangle() const;
    void clear() { *this = {}; }

    bool endsAt(const RealPoint& point) const { return !isEmpty() && steps.back() != Close && points.back() == point; }

    void moveTo(const RealPoint& point) { add(Move, {&point, 1}); }
    void lineTo(const RealPoint& point);
    void curveTo(const RealPoint& control1, const RealPoint& control2, const RealPoint& end);
    // The curves of fonts. Stored as an equal cubic curve: its control points lie two thirds of the way from the ends
    // to the quadratic one.
    void quadraticTo(const RealPoint& control, const RealPoint& end);
    void close();
    void closeAll(); // closes all contours

    void add(const Contour& contour);
    void addOpen(const Contour& contour); // without the side that closes it
    // Continues this contour with the first one of `other`, which starts where this one ends.
    void goOnWith(const Outline& other);
    void add(const Outline& other) { add(other.steps, other.points); }
    void add(const Outline& other, const Matrix& matrix);
    void addPolygon(std::span<const RealPoint> corners); // as a closed contour
    void addBox(const RealBox& box) { addPolygon(box.corners()); }
    // Adds an arc of the ellipse. It begins at the given angle, where the last point of the outline must lie.
    void arcTo(const RoundShape& ellipse, double angle, double sweep);

    RealBox bounds() const;        // of the lines and curves themselves
    RealBox controlBounds() const; // of all points, control points included

private:
    void add(std::span<const Step> steps, std::span<const RealPoint> points);
    void add(Step step, std::span<const RealPoint> points) { add({&step, 1}, points); }
    void goOn(const RealPoint& next); // after a closed contour, begins a new one at its start
};

inline Outline outlineOf(const RealBox& box) {
    Outline outline;
    outline.addBox(box);
    return outline;
}

#pragma GCC visibility pop
