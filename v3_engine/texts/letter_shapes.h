// Letters as the polygons that are painted and hit.
#pragma once

#include "v3_engine/painting/painter.h"
#include "v3_engine/texts/path_letters.h"

struct V3LetterShape {
    std::vector<std::vector<POINT>> contours; // closed; of one letter
    CV3Bounds box;
    size_t line = 0;
};

// The outlines belong to the letters of the text, in their order.
std::vector<V3LetterShape> letterShapes(std::string_view text, const std::vector<std::vector<NodePath>>& outlines);

// Gradients and pictures run through each line as a whole.
void drawLetters(CV3Painter& painter, std::span<const V3LetterShape> letters, const CV3Fill& fill, const CV3Pen& pen,
                 POINT offset = {});
