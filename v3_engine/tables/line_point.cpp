// Computes a point on the line between two others. Other programs load this function by its name.
#include "platform/base/types.h"
#include "platform/geometry/plane.h"

#pragma GCC visibility push(default)
extern "C" void table2Line(const POINT* from, const POINT* to, const double* part, POINT* out) {
    *out = between(*from, *to, *part);
}
#pragma GCC visibility pop
