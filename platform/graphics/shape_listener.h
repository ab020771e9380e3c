// A context that hands over what is drawn on it as flat outlines and colours, for writers of files that know
// no more. Who wants curves, letters and clips derives from OutlineRecorder (metafiles/outline_recorder.h).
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
    std::optional<COLORREF> inside; // filled with it
    struct Line {
        COLORREF color;
        double width; // pixels
        int style;    // of the pen: caps, joins
        float miterLimit;
        std::vector<double> dashes;
    };
    std::optional<Line> line;
    RECT clip; // nothing of it is seen outside, in pixels
};
struct ShapeListener {
    std::function<void(HeardShape&&)> shape;
    std::function<void(std::string_view)> postScript; // if set, the context says that it knows PostScript
};

#pragma GCC visibility push(default)
HDC CreateListeningDC(SIZE pixels, ShapeListener listener); // ends with DeleteDC
bool PassPostScript(HDC dc, std::string_view text);         // into the page as it is; false: the device knows none
#pragma GCC visibility pop
