// Draws a whole shape with its colours in one call. Pictures of many thousands of shapes would otherwise spend most of
// the time on creating, selecting and deleting pens and brushes.
#pragma once

#include <optional>
#include <vector>

#include "platform/base/types.h"
#include "platform/graphics/fixed.h"

struct ShapePen {
    int style = 0; // as for ExtCreatePen
    int width = 1; // in pixels
    COLORREF color = 0;
    std::vector<DWORD> dashes;
    float miterLimit = 10;
};
struct ShapeLook {
    std::optional<COLORREF> inside;
    const ShapePen* pen = nullptr; // null: without an outline
    bool winding = false;          // the fill rule; false: even-odd
};

#pragma GCC visibility push(default)
// The outline is in 1/64 of the context's units. False if the context can't draw it directly, because it records or
// stretches its drawing: then use the usual calls.
bool DrawShape(HDC dc, Contours outline, const ShapeLook& look);
#pragma GCC visibility pop
