// Points that are drawn to guides, the grid, round numbers on the rulers, and to the ends of lines.
#pragma once

#include "v3_engine/document/document_data.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/geometry/polylines.h"

struct V3Snap {
    POINT point;
    bool isSnapped = false;
};
enum class RulerSteps { ignored, used };
V3Snap snapPoint(const CV3DocData& document, const CV3PageNode& page, const CV3Mapper& mapper, POINT point,
                 RulerSteps steps);

// Where somebody may go on with a line: an open end under the pointer, the topmost first. Groups keep their lines.
struct V3LineEnd {
    CV3Place line;
    PathEnd end;
};
std::optional<V3LineEnd> findLineEnd(const std::shared_ptr<CV3PageNode>& page, const CV3Mapper& mapper, POINT point,
                                     const CV3ObjectNode* except = nullptr);
