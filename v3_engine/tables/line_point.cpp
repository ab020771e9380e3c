// A place on the line between two points, for programs that find this function by its name.
#include "platform/base/numbers.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)
extern "C" void table2Line(const POINT* from, const POINT* to, const double* part, POINT* out) {
    const auto along = [part](LONG a, LONG b) { return cut(double(a) + cutHalf((double(b) - a) * *part)); };
    *out = {along(from->x, to->x), along(from->y, to->y)};
}
#pragma GCC visibility pop
