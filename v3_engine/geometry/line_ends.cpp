/*
 * Looks up the shape at a line's end by its code, and gives the length by which the numbers of a
 * shape are multiplied.
 */
#include "v3_engine/geometry/line_ends.h"

#include <algorithm>

const LineEnd* findLineEnd(int32_t code) {
    static const LineEnd lineEnds[] = {
        {1, 0, {{0, 0}}, 2},
        {101, 1, {{-1, 0}}, 2},
        {2, 0, {{0.1, 2}, {0.1, -2}, {-1, -2}, {-1, 2}}},
        {102, 0, {{0, 2}, {0, -2}, {1.1, -2}, {1.1, 2}}},
        {3, 0, {{-2, 0}, {2, 2}, {4, 2}, {2, 0}, {4, -2}, {2, -2}}},
        {103, 2, {{2, 0}, {-2, 2}, {-4, 2}, {-2, 0}, {-4, -2}, {-2, -2}}},
        {4, 0, {{2, -2}, {-2, 0}, {2, 2}}},
        {104, 2, {{-2, -2}, {2, 0}, {-2, 2}}},
        {5, 0, {{2, -2}, {0, 0}, {2, 2}, {-2, 0}}},
        {105, 2, {{-2, -2}, {0, 0}, {-2, 2}, {2, 0}}},
        {6, 0, {{-2.1213, -1.4142}, {-2.1213, 1.4142}, {2.1213, 1.4142}, {2.1213, -1.4142}}},
        {106, 0, {{-2.1213, -1.4142}, {-2.1213, 1.4142}, {2.1213, 1.4142}, {2.1213, -1.4142}}},
    };
    const auto* found = std::ranges::find(lineEnds, code, &LineEnd::code);
    return found == std::end(lineEnds) ? nullptr : found;
}

double lineEndSize(int32_t penWidth) {
    // The constant part keeps shapes visible on thin lines: a pen width of 0 gives 635, so an
    // outline from -2 to 2 is 2540 units across.
    constexpr double atLeast = 635;
    return penWidth + atLeast;
}
