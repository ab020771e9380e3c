#include "platform/graphics/ellipse.h"

Contour contourOf(const RoundBox& shape) {
    auto corner = [](int x, int y) { return FixedPoint{toFixed(x), toFixed(y)}; };
    const RECT& box = shape.box;
    return {{corner(box.left, box.top), corner(box.right - 1, box.top), corner(box.right - 1, box.bottom - 1),
             corner(box.left, box.bottom - 1)},
            true};
}
