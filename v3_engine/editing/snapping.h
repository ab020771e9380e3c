// Moves points to guide lines, the grid, or round values on the rulers, and finds the ends of lines.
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

// The end of an open line under the pointer, where it can be continued. If there are several, the topmost one. Lines in
// groups are ignored.
struct V3LineEnd {
    CV3Place line;
    PathEnd end;
};
std::optional<V3LineEnd> findLineEnd(const std::shared_ptr<CV3PageNode>& page, const CV3Mapper& mapper, POINT point,
                                     const CV3ObjectNode* except = nullptr);
