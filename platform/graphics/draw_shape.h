// A whole shape in one call, with its colours beside it: for pictures of many thousands, where pens and brushes that
// are made, selected and deleted would take most of the time.
#pragma once

#include <optional>
#include <vector>

#include "platform/base/types.h"
#include "platform/graphics/fixed.h"

struct ShapePen {
    int style = 0; // as for ExtCreatePen
    int width = 1; // pixels
    COLORREF color = 0;
    std::vector<DWORD> dashes;
    float miterLimit = 10;
};
struct ShapeLook {
    std::optional<COLORREF> inside;
    const ShapePen* pen = nullptr; // null: no outline
    bool winding = false;          // how the inside is found, else by the even-odd rule
};

#pragma GCC visibility push(default)
// The outline counts 1/64 of the context's units. False where it isn't drawn at once: recording contexts, and those
// that stretch what they get, want the usual calls.
bool DrawShape(HDC dc, Contours outline, const ShapeLook& look);
#pragma GCC visibility pop
