/*
 * Turns the outlines of letters into polygons, one shape for each letter that has an outline, and
 * paints them. letterShapes() walks the text and the outlines in step and notes the line of each
 * letter. drawLetters() needs the shapes in this order, because it joins neighbours of the same
 * line.
 */
#include "v3_engine/texts/letter_shapes.h"

#include <algorithm>

std::vector<V3LetterShape> letterShapes(std::string_view text, const std::vector<std::vector<NodePath>>& outlines) {
    std::vector<V3LetterShape> shapes;
    size_t at = 0, line = 0;
    for (const std::string_view letters : linesOf(text)) {
        for (size_t i = 0; i < letters.size() && at < outlines.size(); ++i, ++at) {
            // It still takes up its element of `outlines`, so `at` moves on.
            if (outlines[at].empty()) continue; // a blank
            V3LetterShape& shape = shapes.emplace_back();
            shape.line = line;
            for (const NodePath& contour : outlines[at])
                for (const POINT point : shape.contours.emplace_back(flattened(contour.nodes)))
                    shape.box.AddPoint(point);
        }
        ++line;
    }
    return shapes;
}

void drawLetters(CV3Painter& painter, std::span<const V3LetterShape> letters, const CV3Fill& fill, const CV3Pen& pen,
                 POINT offset) {
    const bool isAlone = fill.kind == CV3Fill::none || fill.kind == CV3Fill::solid;
    for (auto first = letters.begin(); first != letters.end();) {
        const size_t line = first->line;
        const auto end =
            isAlone ? first + 1 : std::find_if(first, letters.end(), [line](const auto& l) { return l.line != line; });
        std::vector<std::span<const POINT>> contours;
        for (; first != end; ++first)
            contours.insert(contours.end(), first->contours.begin(), first->contours.end());
        painter.DrawShape(contours, fill, pen, offset);
    }
}
