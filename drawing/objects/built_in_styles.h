// The styles that every document has, by the ids 0 to 24. Drawings from elsewhere name them by number.
#pragma once

#include "drawing/document/style.h"

enum BuiltInStyle : int32_t {
    whiteFill = 0,
    blackFill = 1,
    greyFill = 2,
    halfTransparency = 3,
    thinPen = 4,
    firstDashedPen = 5, // four of them: dots, dashes, a dash and a dot, a dash and two dots
    widePen = 9,
    firstArrow = 10, // fourteen of them
    whitePen = 24,
};

IVnxStyle* builtInStyle(int32_t id); // borrowed; lives as long as the process
