/*
 * Keeps one scale for the whole program; values that aren't positive are ignored.
 */
#include "platform/graphics/scale.h"

#include <cmath>

#include "platform/base/numbers.h"

namespace {
double scale = 1;
}

double screenScale() { return scale; }

void setScreenScale(double value) {
    if (value > 0) scale = value;
}

int px(int n) { return cut(std::floor(n * scale + 0.5)); }
