// How new shapes look, as the user has chosen it, and as drawings store it.
#pragma once

#include <optional>

#include "drawing_tools/base/tool_messages.h"
#include "platform/base/types.h"

struct ShapeStyle {
    std::optional<COLORREF> fill = RGB(226, 172, 64), line = RGB(36, 56, 78); // none: nothing is seen of it
    int32_t lineWidth = 250;                                                  // in document units
    int dashes = 0;                                                           // 0: none, else one of the four kinds
    enum Arrows { none, atStart, atEnd, atBoth };
    int arrows = none;
    float opacity = 1;
    int32_t shadowOffset = 0; // in document units; 0: no shadow

    void answer(DefaultStyleRequest& request) const;
};
