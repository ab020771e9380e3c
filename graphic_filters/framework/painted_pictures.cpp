// Pictures and markers of an OperationPainter.
#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/framework/operation_painter.h"

// A large picture comes in bands, but is one: else seams would show.
void OperationPainter::takeBand(const Cells& cells) {
    if (band.data.empty()) band.bits = cells.bits;
    if (cells.bits == band.bits && cells.columns == band.columns)
        band.data.insert(band.data.end(), cells.data.begin(), cells.data.end());
}

void OperationPainter::beginBands(const Shape& shape) {
    if (shape.points.size() != 3) return;
    band = {shape.points[0], shape.points[1], shape.points[2], shape.columns, shape.rows, shape.bits, shape.isMask};
    takesBands = true;
}

void OperationPainter::endBands() {
    if (!takesBands) return;
    takesBands = false;
    const size_t rowBytes = cellRowBytes(band.columns, band.bits);
    band.data.resize(rowBytes * size_t(std::max(band.rows, 0)), 0xFF); // rows that never came are white
    drawCells(band);
    band = {};
}

void OperationPainter::drawCells(const Cells& cells) {
    const auto onTarget = [this](const RealPoint& point) { return RealPoint{place.x(point.x), place.y(point.y)}; };
    const auto picture = pictureOf(cells, {onTarget(cells.first), onTarget(cells.last), onTarget(cells.rowEnd)},
                                   colorOf(attributes.fill.color), [this](int index) {
                                       return colorOf({ColorValue::Index, {uint8_t(index)}});
                                   });
    if (picture && !picture->place.empty()) drawPicture(dc, *picture, SRCCOPY);
}

void OperationPainter::drawMarkers(const Points& points) {
    // Two hundredths of its size for each unit; lines in pairs.
    static const Points shapes[] = {{{0, 0}, {0, 0}},
                                    {{0, 50}, {0, -50}, {-50, 0}, {50, 0}},
                                    {{0, 50}, {0, -50}, {43.5, -25}, {-43.5, 25}, {-43.5, -25}, {43.5, 25}},
                                    {},
                                    {{-50, 50}, {50, -50}, {-50, -50}, {50, 50}}};
    constexpr int circle = 4;
    const MarkerAttributes& marker = attributes.marker;
    if (marker.type < 1 || marker.type > int(std::size(shapes))) return;
    const LineAttributes line = attributes.line;
    attributes.line = {.color = marker.color};
    for (const RealPoint& at : points) {
        Outline outline;
        if (marker.type == circle) {
            outline.add({Element::Circle, ArcPiece{.points = {at}, .radius = marker.size / 2}});
        } else {
            Points moved;
            for (const RealPoint& point : shapes[marker.type - 1])
                moved.push_back({at.x + point.x * marker.size / 100, at.y + point.y * marker.size / 100});
            outline.add({Element::DisjointPolyline, moved});
        }
        draw(outline, Paint::Line);
    }
    attributes.line = line;
}
