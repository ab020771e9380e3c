// Letters on paths as polygons, for painting and hit tests.
#pragma once

#include "v3_engine/painting/painter.h"
#include "v3_engine/texts/path_letters.h"

struct V3LetterShape {
    std::vector<std::vector<POINT>> contours; // the closed contours of one letter
    CV3Bounds box;
    size_t line = 0;
};

// `outlines` has one element for each letter of the text, in the same order.
std::vector<V3LetterShape> letterShapes(std::string_view text, const std::vector<std::vector<NodePath>>& outlines);

// Gradients and pictures extend over a whole line of letters.
void drawLetters(CV3Painter& painter, std::span<const V3LetterShape> letters, const CV3Fill& fill, const CV3Pen& pen,
                 POINT offset = {});
