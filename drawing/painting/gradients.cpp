#include "drawing/painting/gradients.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>

#include "drawing/geometry/boolean.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/flatten.h"
#include "drawing/geometry/path.h"
#include "drawing/painting/color_ramp.h"
#include "drawing/painting/device_tools.h"

namespace {
using DevicePolygon = std::vector<RealPoint>;
using DevicePolygons = std::vector<DevicePolygon>;

struct Frame {
    explicit Frame(const GradientPaint& paint)
        : left(paint.area.left)
        , top(paint.area.top)
        , width(double(paint.area.right) - paint.area.left)
        , height(double(paint.area.bottom) - paint.area.top)
        , center{left + cutHalf(width * paint.fill.centerX), top + cutHalf(height * paint.fill.centerY)}
        , middle{left + width / 2, top + height / 2}
        , along{std::cos(double(paint.fill.angle)), -std::sin(double(paint.fill.angle))} {}

    double farthestCorner() const {
        return std::hypot(std::max(left + width - center.x, center.x - left),
                          std::max(top + height - center.y, center.y - top));
    }
    // The corners of the smallest rotated rectangle that contains the area.
    std::array<RealPoint, 4> turned() const {
        const double c = std::abs(along.x), s = std::abs(along.y);
        const double halfLength = (width * c + height * s) / 2, halfBreadth = (width * s + height * c) / 2;
        auto corner = [&](double u, double v) {
            return RealPoint{middle.x + along.x * u * halfLength - along.y * v * halfBreadth,
                             middle.y + along.y * u * halfLength + along.x * v * halfBreadth};
        };
        return {corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)};
    }

    const double left, top, width, height;
    const RealPoint center, middle, along;
};

// Returns the part of the gradient inside a depth: all of it for 0, nothing, a line or a point for 1.
using Inside = std::function<DevicePolygons(double depth)>;

class Bands {
public:
    // `length` is the length of the gradient in pixels, which limits the number of visible bands.
    Bands(const GradientPaint& paint, double length)
        : paint(paint)
        , clip(paint.clip ? outlineOf(*paint.clip) : OutlineHolder()) {
        ramp.InitFromFill(paint.fill, paint.colors);
        length /= paint.narrowest;
        count = paint.fill.steps > 0 ? std::min(paint.fill.steps, paint.mostBands) : paint.mostBands;
        if (length < count) count = std::max(cut(length), 1);
    }

    void draw(const Inside& inside) const {
        for (int i = 0; i < count;) {
            const COLORREF color = colorOf(i);
            int next = i + 1;
            while (next < count && colorOf(next) == color)
                ++next;
            // Each band extends below the next three, so that there are no gaps between them, not even between smoothed
            // edges. Without the hole, each edge would be painted by all bands and lose its smoothness.
            const int hole = next + 3;
            DevicePolygons polygons = inside(double(i) / count);
            if (hole < count) std::ranges::move(inside(double(hole) / count), std::back_inserter(polygons));
            fill(polygons, color);
            i = next;
        }
    }

private:
    COLORREF colorOf(int band) const { return ramp.GetColorAt(count > 1 ? float(band) / float(count - 1) : 0); }

    void fill(const DevicePolygons& polygons, COLORREF color) const {
        MSPPOLY set;
        for (const DevicePolygon& polygon : polygons) {
            for (const RealPoint point : polygon)
                set.points.push_back(toPoint<POINT>(point));
            set.counts.push_back(int32_t(polygon.size()));
        }
        const SelectedTools tools(paint.dc, nullptr, CreateSolidBrush(color));
        if (clip)
            set = MegaPPLineToMSPPOLY(
                OutlineHolder(MegaPPLineBoolean(outlineOf(set).get(), clip.get(), opIntersect)).get());
        fillPolygons(paint.dc, set);
    }
    static OutlineHolder outlineOf(const MSPPOLY& set) {
        std::vector<Path> paths;
        set.any([&](std::span<const POINT> points) {
            Path path;
            path.closed = true;
            for (const POINT point : points)
                path.add(point, nodeLine);
            path.add(points.front(), nodeEnd);
            paths.push_back(std::move(path));
            return false;
        });
        return toOutline(paths);
    }

    const GradientPaint& paint;
    const OutlineHolder clip; // made of lines, since cut curves would be flattened into many points for each band
    CPolyBuffer ramp;
    int count = 1;
};

constexpr int circleCorners = 120;
DevicePolygon circle(RealPoint center, double radius, int corners) {
    DevicePolygon polygon;
    for (int i = 0; i < corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        polygon.push_back({center.x + radius * std::cos(angle), center.y + radius * std::sin(angle)});
    }
    return polygon;
}
} // namespace

void LinearFill(const GradientPaint& paint) {
    const auto corner = Frame(paint).turned();
    const double length = std::hypot(corner[1].x - corner[0].x, corner[1].y - corner[0].y);
    Bands(paint, length).draw([&](double depth) {
        return DevicePolygons{
            {between(corner[0], corner[1], depth), corner[1], corner[2], between(corner[3], corner[2], depth)}};
    });
}

void RadialFill(const GradientPaint& paint) {
    const Frame frame(paint);
    // Contains the whole area.
    const double radius = frame.farthestCorner() / std::cos(std::numbers::pi / circleCorners) + 1;
    // Fewer corners for small circles, since clipping is slower the more there are.
    const auto cornersFor = [&](double size) {
        constexpr double error = 0.15, fewest = 8;
        const double half = std::acos(std::max(1 - error / size, 0.0));
        return paint.clip ? int(std::clamp(std::numbers::pi / half, fewest, double(circleCorners))) : circleCorners;
    };
    Bands(paint, radius).draw([&](double depth) {
        const double size = radius * (1 - depth);
        return DevicePolygons{circle(frame.center, size, cornersFor(size))};
    });
}

// From the first stop, opposite to the angle, around both sides to the last stop.
void ConicFill(const GradientPaint& paint) {
    const Frame frame(paint);
    constexpr int corners = 16; // number of corners in a full circle
    const double radius = frame.farthestCorner() / std::cos(std::numbers::pi / corners) + 3;
    const double direction = std::atan2(frame.along.y, frame.along.x);
    Bands(paint, std::max(frame.width, frame.height) * 2).draw([&](double depth) {
        const double half = std::numbers::pi * (1 - depth);
        DevicePolygon sector = {frame.center};
        for (int i = 0; i <= corners; ++i) {
            const double angle = direction - half + 2 * half * i / corners;
            sector.push_back({frame.center.x + radius * std::cos(angle), frame.center.y + radius * std::sin(angle)});
        }
        return DevicePolygons{sector};
    });
}

// The last stop is along a cross through the centre, the first stop in the corners.
void CrossFill(const GradientPaint& paint) {
    const Frame frame(paint);
    const auto corner = frame.turned();
    // The point where the cross meets the side between two corners.
    auto foot = [&](RealPoint a, RealPoint b) {
        const double dx = b.x - a.x, dy = b.y - a.y, square = dx * dx + dy * dy;
        return square > 0 ? between(a, b, ((frame.center.x - a.x) * dx + (frame.center.y - a.y) * dy) / square) : a;
    };
    std::array<RealPoint, 4> side;
    for (size_t i = 0; i < 4; ++i)
        side[i] = foot(corner[i], corner[(i + 1) % 4]);
    Bands(paint, std::max(frame.width, frame.height)).draw([&](double depth) {
        DevicePolygon cross;
        for (size_t i = 0; i < 4; ++i)
            for (const RealPoint towards : {side[(i + 3) % 4], frame.center, side[i]})
                cross.push_back(between(corner[i], towards, depth));
        return DevicePolygons{cross};
    });
}

void SquareFill(const GradientPaint& paint) {
    const Frame frame(paint);
    const auto corner = frame.turned();
    Bands(paint, frame.farthestCorner()).draw([&](double depth) {
        DevicePolygon square;
        for (const RealPoint from : corner)
            square.push_back(between(from, frame.center, depth));
        return DevicePolygons{square};
    });
}

void RizoriFill(const GradientPaint& paint) {
    const Frame frame(paint);
    Bands(paint, frame.farthestCorner()).draw([&](double depth) {
        // The outermost band reaches the edge of the clip, even if the polygons are less smooth.
        if (depth == 0 && paint.clip) {
            const auto corners = frame.turned();
            return DevicePolygons{{corners.begin(), corners.end()}};
        }
        DevicePolygons shrunk;
        paint.polygons.any([&](std::span<const POINT> points) {
            DevicePolygon polygon;
            for (const POINT point : points)
                polygon.push_back(between({double(point.x), double(point.y)}, frame.center, depth));
            shrunk.push_back(std::move(polygon));
            return false;
        });
        return shrunk;
    });
}
