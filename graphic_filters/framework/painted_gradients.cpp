// Areas of an OperationPainter whose colours go over into each other, in bands of one colour.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "graphic_filters/framework/operation_painter.h"

namespace {
enum Kind { Linear = 1, Radial, Square, Conical };

struct Box {
    RealPoint center;
    double width = 0, height = 0;
};

Box boxOf(const Outline& outline) {
    double left = 1e30, bottom = 1e30, right = -1e30, top = -1e30;
    for (const Outline::Contour& contour : outline.contours)
        for (const RealPoint& point : contour.points) {
            left = std::min(left, point.x);
            right = std::max(right, point.x);
            bottom = std::min(bottom, point.y);
            top = std::max(top, point.y);
        }
    return {{(left + right) / 2, (bottom + top) / 2}, right - left, top - bottom};
}

// What the colour of a band from one part of the gradient to another covers, and all behind it.
class Bands {
public:
    Bands(const GradientDefinition& gradient, const Box& box)
        : kind(gradient.kind)
        , angle((gradient.angle / 10.0 + 90) * std::numbers::pi / 180)
        , center(box.center) {
        const double inner = 1 - std::clamp(gradient.pad, 0, 49) / 50.0;
        const double x = std::abs(std::cos(angle)), y = std::abs(std::sin(angle));
        reach = (box.width * x + box.height * y) / 2 * inner;
        whole = box.width + box.height;
        if (kind == Linear) return;
        const double shiftX = box.width / 2 * (gradient.centerX - 50) / 25,
                     shiftY = box.height / 2 * (gradient.centerY - 50) / 25;
        center = {center.x + shiftX, center.y + shiftY};
        radiusX = (box.width / 2 + std::abs(shiftX)) * std::numbers::sqrt2 * inner;
        radiusY = (box.height / 2 + std::abs(shiftY)) * std::numbers::sqrt2 * inner;
        if (kind == Square) radiusX = radiusY = std::max(radiusX, radiusY) / std::numbers::sqrt2;
    }

    Operation from(double part) const {
        if (kind == Radial) {
            const double left = 1 - part;
            return {Element::Ellipse, ArcPiece{.points = {center,
                                                          {center.x + radiusX * left, center.y},
                                                          {center.x, center.y + radiusY * left}}}};
        }
        if (kind == Square) {
            Points corners;
            for (int i = 0; i < 4; ++i)
                corners.push_back(
                    away(angle + (i + 0.5) * std::numbers::pi / 2, radiusX * std::numbers::sqrt2 * (1 - part)));
            return {Element::Polygon, corners};
        }
        if (kind == Conical) {
            constexpr int steps = 32;
            Points fan{center};
            for (int i = 0; i <= steps; ++i)
                fan.push_back(away(angle + (part + (1 - part) * i / steps) * 2 * std::numbers::pi, whole * 2));
            return {Element::Polygon, fan};
        }
        const RealPoint along{std::cos(angle), std::sin(angle)}, across{-along.y, along.x};
        const double start = part > 0 ? reach * (2 * part - 1) : -whole;
        const auto corner = [&](double forward, double side) {
            return RealPoint{center.x + along.x * forward + across.x * side,
                             center.y + along.y * forward + across.y * side};
        };
        return {Element::Polygon,
                Points{corner(start, -whole), corner(whole, -whole), corner(whole, whole), corner(start, whole)}};
    }

private:
    RealPoint away(double direction, double distance) const {
        return {center.x + std::cos(direction) * distance, center.y + std::sin(direction) * distance};
    }
    int kind;
    double angle;
    RealPoint center;
    double reach = 0, whole = 0, radiusX = 0, radiusY = 0;
};
} // namespace

// Each position ends the part between two colours.
COLORREF OperationPainter::gradientColor(double part) const {
    const Stops& stops = attributes.fill.gradient.stops;
    double start = 0;
    for (size_t i = 0; i < stops.positions.size(); ++i) {
        const double end = stops.positions[i];
        if (part > end && i + 1 < stops.positions.size()) {
            start = end;
            continue;
        }
        const COLORREF from = colorOf(stops.colors[i]), to = colorOf(stops.colors[i + 1]);
        const double within = end > start ? std::clamp((part - start) / (end - start), 0.0, 1.0) : 1;
        const auto mixed = [&](int shift) {
            const int a = int(from >> shift & 0xFF), b = int(to >> shift & 0xFF);
            return int(std::lround(a + (b - a) * within));
        };
        return RGB(mixed(0), mixed(8), mixed(16));
    }
    return stops.colors.empty() ? 0 : colorOf(stops.colors[0]);
}

void OperationPainter::drawGradient(const Outline& outline) {
    const GradientDefinition& gradient = attributes.fill.gradient;
    const int usual = 16 * int(gradient.stops.positions.size());
    const int steps = std::clamp(gradient.stops.steps > 0 ? gradient.stops.steps : usual, 1, 1024);
    const Bands bands(gradient, boxOf(outline));
    SaveDC(dc);
    SetPolyFillMode(dc, attributes.fill.mode == 1 ? WINDING : ALTERNATE);
    layPath(outline);
    SelectClipPath(dc, RGN_AND);
    SelectObject(dc, GetStockPen(StockPen::Null));
    for (int i = 0; i < steps; ++i) {
        const CBrush color = CreateSolidBrush(gradientColor(steps > 1 ? double(i) / (steps - 1) : 0));
        SelectObject(dc, HBRUSH(color));
        Outline band = outline; // the first one covers all
        if (i > 0) {
            band.clear();
            band.add(bands.from(double(i) / steps));
        }
        if (!drawSimple(band, Paint::Area)) {
            layPath(band);
            FillPath(dc);
        }
    }
    RestoreDC(dc, -1);
}
