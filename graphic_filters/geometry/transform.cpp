/*
 * Combines scaling, slant and rotation in one matrix and keeps the two translations apart from it.
 * point() applies them in order and inverse() undoes them in reverse. ontoPage() chooses the parts
 * so that the picture's box fills the page, upright or turned.
 */
#include "graphic_filters/geometry/transform.h"

#include <cmath>

Transform::Transform(const TransformParts& parts)
    : before(parts.before)
    , behind(parts.behind) {
    const double size = std::hypot(parts.direction.x, parts.direction.y);
    // A direction without length counts as the x axis, which avoids a division by zero.
    const double x = size > 0 ? parts.direction.x / size : 1, y = size > 0 ? parts.direction.y / size : 0;
    xx = parts.outerX * parts.scaleX * (x - parts.slantY * y);
    xy = parts.outerY * parts.scaleX * (y + parts.slantY * x);
    yx = parts.outerX * parts.scaleY * (parts.slantX * x - y);
    yy = parts.outerY * parts.scaleY * (parts.slantX * y + x);
}

RealPoint Transform::vector(const RealPoint& v) const { return {v.x * xx + v.y * yx, v.x * xy + v.y * yy}; }
double Transform::length(double length) const { return length * std::hypot(xx, xy); }

RealPoint Transform::point(const RealPoint& point) const {
    const RealPoint moved = vector({point.x + before.x, point.y + before.y});
    return {moved.x + behind.x, moved.y + behind.y};
}

// Needs a matrix whose determinant isn't 0, so neither axis may be scaled to 0.
RealPoint Transform::inverse(const RealPoint& point) const {
    const double x = point.x - behind.x, y = point.y - behind.y, size = xx * yy - yx * xy;
    return {(x * yy - y * yx) / size - before.x, (y * xx - x * xy) / size - before.y};
}

Transform ontoPage(const Corners& picture, const Corners& page, PageTurn turn) {
    const double width = picture.last.x - picture.first.x, height = picture.last.y - picture.first.y;
    const double pageWidth = page.last.x - page.first.x, pageHeight = page.last.y - page.first.y;
    // A picture without extent in one direction keeps the scale 1 there.
    const auto ratio = [](double to, double from) { return from == 0 ? 1 : to / from; };
    TransformParts parts{.before = {-picture.first.x, -picture.first.y}, .behind = page.first};
    if (turn == PageTurn::Upright) {
        parts.outerX = ratio(pageWidth, width);
        parts.outerY = ratio(pageHeight, height);
    } else {
        // The picture's x axis now runs up the page, so width and height change places. The
        // picture's y axis runs to the left, which is why the origin moves to page.last.x: the
        // first corner lands at (last.x, first.y) and the last one at (first.x, last.y).
        parts.direction = {0, 1};
        parts.outerX = ratio(pageWidth, height);
        parts.outerY = ratio(pageHeight, width);
        parts.behind.x = page.last.x;
    }
    return Transform(parts);
}
