// The styles that every document has, by the ids 0 to 24. Drawings from elsewhere name them by number.
#pragma once

#include "drawing/document/style.h"

enum BuiltInStyle : int32_t {
    whiteFill = 0,
    halfTransparency = 1,
    plainFont = 2,
    blackFill = 3, // of texts that name no other
    thinPen = 4,
    firstDashedPen = 5, // four of them: dots, dashes, a dash and a dot, a dash and two dots
    plainParagraph = 9,
    firstArrow = 10, // fourteen of them
    widePen = 24,
};

IVnxStyle* builtInStyle(int32_t id); // borrowed; lives as long as the process
