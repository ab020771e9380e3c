// The look of text in calls of other programs.
#pragma once

#include "v3_engine/document/text_style.h"
#include "v3_engine/geometry/mapper.h"

struct V3TextAttributes {
    LOGFONT font; // its height is ignored
    COLORREF color = 0;
    uint32_t flags = CV3TextStyle::left; // CV3TextStyle::Flags for the alignment
    int32_t paragraphOption = 1;
    // In the unit of a mapper.
    double firstIndent = 0, leftIndent = 0, rightIndent = 0, spaceBefore = 0, spaceAfter = 0;
    float lineSpacing = 120, size = 12; // percent, points
};

void setFont(CV3TextStyle& style, const LOGFONT& font); // takes over everything except its height
CV3TextStyle styleOf(const V3TextAttributes& attributes, const CV3Mapper& mapper);
V3TextAttributes attributesOf(const CV3TextStyle& letters, const CV3TextStyle& paragraph, const CV3Mapper& mapper);
