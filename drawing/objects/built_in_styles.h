// The built-in styles of every document, ids 0 to 24. Imported drawings refer to them by these ids.
#pragma once

#include "drawing/document/style.h"

enum BuiltInStyle : int32_t {
    whiteFill = 0,
    halfTransparency = 1,
    plainFont = 2,
    blackFill = 3, // the default of texts
    thinPen = 4,
    firstDashedPen = 5, // four pens: dots, dashes, dash and dot, dash and two dots
    plainParagraph = 9,
    firstArrow = 10, // fourteen of them
    widePen = 24,
};

IVnxStyle* builtInStyle(int32_t id); // borrowed; valid until the process ends
