// The pictures and markers of OperationPainter.
#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/framework/operation_painter.h"
#include "graphic_filters/geometry/markers.h"

// The parts of a large picture are joined before they are drawn, so that no seams are visible.
void OperationPainter::takeBand(const Cells& cells) {
    // The first part decides the depth of the whole picture, whatever beginBands() was told. Later
    // parts with another depth or column count are skipped, since their rows wouldn't fit
    // together.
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
    // This also cuts off surplus rows. With 4 bytes per row and 3 rows, 8 received bytes grow to
    // 12, and 20 shrink to 12.
    band.data.resize(rowBytes * size_t(std::max(band.rows, 0)), 0xFF); // missing rows are white
    drawCells(band);
    band = {};
}

void OperationPainter::drawCells(const Cells& cells) {
    // The three corners are mapped one by one, so mirrored or rotated pictures keep their
    // orientation on the target.
    const auto onTarget = [this](const RealPoint& point) { return RealPoint{place.x(point.x), place.y(point.y)}; };
    const auto picture = pictureOf(cells, {onTarget(cells.first), onTarget(cells.last), onTarget(cells.rowEnd)},
                                   colorOf(attributes.fill.color), [this](int index) {
                                       return colorOf({ColorValue::Index, {uint8_t(index)}});
                                   });
    if (picture && !picture->place.empty()) drawPicture(dc, *picture, SRCCOPY);
}

void OperationPainter::drawMarkers(const Points& points) {
    const MarkerAttributes& marker = attributes.marker;
    // Markers are drawn as ordinary lines and areas, so their colour is put into those attributes
    // for a while. The reference `marker` remains valid because its own part of the attributes
    // isn't changed.
    const Attributes before = attributes;
    attributes.line = {.color = marker.color};
    attributes.edge = {.color = marker.color, .isVisible = 1};
    attributes.fill = {.interior = Interior::Solid, .color = marker.color};
    for (const RealPoint& at : points) {
        const MarkerSign sign = markerSign(marker.type, marker.size, at);
        draw(sign.outline, sign.isArea ? Paint::Area : Paint::Line);
    }
    attributes = before;
}
