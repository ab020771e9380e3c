// Points that are drawn to guides, the grid, and round numbers on the rulers.
#pragma once

#include "v3_engine/document/document_data.h"
#include "v3_engine/geometry/mapper.h"

struct V3Snap {
    POINT point;
    bool isSnapped = false;
};
enum class RulerSteps { ignored, used };
V3Snap snapPoint(const CV3DocData& document, const CV3PageNode& page, const CV3Mapper& mapper, POINT point,
                 RulerSteps steps);
