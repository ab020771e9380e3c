// The style that the user has chosen for new shapes, and its conversion to the styles of drawings.
#pragma once

#include <optional>

#include "drawing_tools/base/tool_messages.h"
#include "platform/base/types.h"

struct ShapeStyle {
    std::optional<COLORREF> fill = RGB(226, 172, 64), line = RGB(36, 56, 78); // none: no fill or no line
    int32_t lineWidth = 250;                                                  // in document units
    int dashes = 0;                                                           // 0: none, otherwise one of four patterns
    enum Arrows { none, atStart, atEnd, atBoth };
    int arrows = none;
    float opacity = 1;
    int32_t shadowOffset = 0; // in document units; 0: no shadow

    void answer(DefaultStyleRequest& request) const;
};
