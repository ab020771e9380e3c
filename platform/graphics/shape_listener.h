// A context that passes on all drawing as flattened outlines with colours, for writers of simple file formats. For
// curves, letters and clips, derive from OutlineRecorder (metafiles/outline_recorder.h).
#pragma once

#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/graphics/fixed.h"
#include "platform/graphics/pixels.h"

struct HeardShape {
    Contours outline; // flattened, in 1/64 pixels
    bool winding = false;
    std::optional<COLORREF> inside; // the fill colour; empty: not filled
    struct Line {
        COLORREF color;
        double width; // in pixels
        int style;    // the pen's caps and joins
        float miterLimit;
        std::vector<double> dashes;
    };
    std::optional<Line> line;
    RECT clip; // in pixels; nothing outside is visible
};
struct ShapeListener {
    std::function<void(HeardShape&&)> shape;
    std::function<void(std::string_view)> postScript; // if set, the context reports that it supports PostScript
};

#pragma GCC visibility push(default)
HDC CreateListeningDC(SIZE pixels, ShapeListener listener); // ends with DeleteDC
// Inserts the text into the page unchanged; false if the device doesn't support PostScript.
bool PassPostScript(HDC dc, std::string_view text);
#pragma GCC visibility pop
