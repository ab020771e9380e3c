/*
 * Turns a hatch index into a small tile of polylines and writes it as a PostScript pattern.
 * tileOf() picks the tile: ruled lines are computed from the digits of the index, while pictures
 * come from a table or the wave function. An index without a tile gives one without lines, which
 * is how isHatch() recognises it. hatchDefinition() then draws the optional ground first and the
 * lines over it.
 */
#include "graphic_filters/export/psexport/hatches.h"

#include <cmath>
#include <vector>

#include <fmt/format.h>

#include "graphic_filters/export/psexport/inks.h"
#include "graphic_filters/export/psexport/procedure_sets.h"

namespace {
struct Tile {
    int width = 72, height = 72;
    std::vector<std::vector<std::pair<int, int>>> lines;
};

enum Direction { Horizontal = 1, Vertical, Rising, Falling, Cross, DiagonalCross };

// The distance must divide the tile's 72 units, as 6, 12 and 18 do, or the spacing would break
// where tiles meet.
Tile ruled(int direction, int distance) {
    Tile tile;
    const int size = tile.width;
    const auto has = [&](int one, int both) { return direction == one || direction == both; };
    for (int at = 0; at < size; at += distance) {
        if (has(Horizontal, Cross)) tile.lines.push_back({{0, at}, {size, at}});
        if (has(Vertical, Cross)) tile.lines.push_back({{at, 0}, {at, size}});
        // Each diagonal that leaves the tile at one edge goes on at the opposite one. At 12, the
        // rising pair is (12, 0) to (72, 60) and (0, 12) to (60, 72). At 0 both would be the same
        // line, so the second is left out.
        if (has(Rising, DiagonalCross)) {
            tile.lines.push_back({{at, 0}, {size, size - at}});
            if (at > 0) tile.lines.push_back({{0, at}, {size - at, size}});
        }
        if (has(Falling, DiagonalCross)) {
            tile.lines.push_back({{0, size - at}, {size - at, 0}});
            if (at > 0) tile.lines.push_back({{at, size}, {size, at}});
        }
    }
    return tile;
}

// Draws exactly one period, so the curve leaves the tile at the height where it enters the next.
// The swing is a third of the height to both sides: a height of 15 gives 2.5 to 12.5 before
// rounding. The tile starts with one empty line for the points to go into.
Tile wave(int width, int height) {
    constexpr int steps = 40;
    constexpr double turn = 6.283185;
    Tile tile{width, height, {{}}};
    for (int i = 0; i <= steps; ++i)
        tile.lines[0].push_back(
            {width * i / steps, int(std::lround(height / 2.0 + height / 3.0 * std::sin(turn * i / steps)))});
    return tile;
}

// Patterns that form small pictures, by their hatch index.
Tile pictorial(int index) {
    switch (index) {
    case -17: return {18, 18, {{{0, 0}, {18, 0}}, {{0, 9}, {18, 9}}, {{4, 0}, {4, 9}}, {{13, 9}, {13, 18}}}}; // bricks
    case -18: return {18, 9, {{{0, 0}, {9, 9}, {18, 0}}}};                                                    // zigzag
    case -19: return {12, 12, {{{3, 6}, {9, 6}}, {{6, 3}, {6, 9}}}};           // plus signs
    case -20: return {12, 12, {{{3, 3}, {9, 9}}, {{3, 9}, {9, 3}}}};           // crosses
    case -27: return {16, 16, {{{8, 2}, {14, 8}, {8, 14}, {2, 8}, {8, 2}}}};   // diamonds
    case -28: return {16, 16, {{{3, 3}, {13, 3}, {13, 13}, {3, 13}, {3, 3}}}}; // squares
    case -29: return {16, 14, {{{2, 2}, {14, 2}, {8, 12}, {2, 2}}}};           // triangles
    case -30:
        return {20,
                20,
                {{{0, 5}, {10, 5}},
                 {{0, 0}, {10, 0}},
                 {{10, 15}, {20, 15}},
                 {{10, 10}, {20, 10}},
                 {{5, 10}, {5, 20}},
                 {{0, 10}, {0, 20}},
                 {{15, 0}, {15, 10}},
                 {{10, 0}, {10, 10}}}}; // basket
    case -31:
        return {24, 14, {{{0, 7}, {4, 0}, {12, 0}, {16, 7}, {12, 14}, {4, 14}, {0, 7}}, {{16, 7}, {24, 7}}}}; // combs
    case -32: return wave(62, 15);
    case -33: return wave(20, 8);
    case -34: return {12, 18, {{{6, 0}, {6, 6}}, {{0, 9}, {0, 15}}}};                                          // rain
    case -35: return {20, 20, {{{10, 2}, {10, 12}}, {{10, 2}, {5, 9}}, {{10, 2}, {15, 9}}}};                   // grass
    case -36: return {16, 16, {{{0, 0}, {16, 0}, {16, 8}, {0, 8}}, {{8, 8}, {8, 16}}}};                        // stones
    case -37: return {18, 18, {{{9, 2}, {9, 16}}, {{2, 9}, {16, 9}}, {{4, 4}, {14, 14}}, {{4, 14}, {14, 4}}}}; // stars
    default: return {};
    }
}

Tile tileOf(int index) {
    constexpr int narrow = 6;
    // The last digit is the direction, the tens set the distance: -3 is rising at 6, -14 falling
    // at 12 and -25 a cross at 18. With three tens the digits no longer count, so -31 is looked up
    // as a picture. Positive indexes get the narrow distance.
    const int tens = -index / 10, ones = std::abs(index) % 10;
    const bool isRuled = ones >= Horizontal && ones <= DiagonalCross && tens <= 2;
    return isRuled ? ruled(ones, narrow * (std::max(tens, 0) + 1)) : pictorial(index);
}
} // namespace

bool isHatch(int index) { return !tileOf(index).lines.empty(); }

std::string hatchDefinition(const Hatch& hatch, size_t number, int version) {
    const Tile tile = tileOf(hatch.index);
    const std::string_view mark = version < earliestLayers ? "%%" : "%AI3_";
    // Sets the same colour for filling and for stroking, so that one block serves both the ground
    // and the lines.
    const auto colors = [](COLORREF color) {
        const Inks inks = inksOf(color);
        return fmt::format("(0 O 0 R {}\r\n{}\r\n)@\r\n", inkLine(inks, ColorUse::Area), inkLine(inks, ColorUse::Line));
    };
    std::string text = fmt::format("{0}BeginPattern: (HATCH_{1})\r\n(HATCH_{1})0 0 {2} {3} [\r\n", mark, number,
                                   tile.width, tile.height);
    if (hatch.ground) text += colors(*hatch.ground) + "_ &\r\n";
    const bool isPlain = hatch.index >= -6 && hatch.index < 0;
    text += colors(hatch.lines) + fmt::format("(\r\n1 i 2 J 1 j {} w 10 M [] 0 d\r\n", isPlain ? "1.00000" : "0.00005");
    for (const auto& line : tile.lines) {
        // The first point of a line starts a path, the others extend it, and S strokes it before
        // the next line begins.
        char operation = 'm';
        for (const auto& [x, y] : line) {
            text += fmt::format(" {:3} {:3} {}\r\n", x, y, operation);
            operation = 'l';
        }
        text += "S\r\n";
    }
    return text + fmt::format(")&\r\n]E\r\n{}EndPattern\r\n", mark);
}
