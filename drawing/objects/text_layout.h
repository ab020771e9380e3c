// Layout of a text in lines or along a path, as outlines.
#pragma once

#include <array>

#include "drawing/geometry/matrix.h"
#include "drawing/objects/composed_shape.h"
#include "drawing/objects/styled_text.h"

// The position and the options of a text. Width and height are the size of the frame in the text's own units.
struct TextPlace {
    enum Flags : uint32_t {
        middle = 0x10,
        bottom = 0x20, // vertical alignment in the frame; without these flags: top
        verticalMask = 0xF0,
        upright = 0x100, // letters aren't rotated along the path
        // Omits lines that don't fit into the frame, like in table cells; else they are shown below it.
        cut = 0x1000000,
        // Lines aren't broken but clipped at the edge, like in table cells of the previous version.
        unbroken = 0x2000000,
        cellMask = verticalMask | unbroken, // the flags that a table stores for each cell
        cutOnScreen = 0x4000000, // the frame clips them on the screen, like in drawings of the previous version
        // Lines end like in the previous version. They are broken at blanks only, which must fit, too. A word that is
        // too long is cut behind the letter that crosses the edge, not before it.
        oldLines = 0x8000000,
        onPath = 0x20000000,
        inFrame = 0x80000000, // breaks lines at the edge of the frame
    };
    static constexpr bool breaksLines(uint32_t flags) { return (flags & (inFrame | onPath)) == inFrame; }
    uint32_t flags = inFrame;
    double width = 0, height = 0;
    const tagMEGAPPLINE* path = nullptr; // for texts along a path
    tagTRANSFORMMATRIX2D toDocument;
};

struct TextLayout {
    std::vector<ShapePiece> pieces; // letters of one look, or the lines below them; in document units
    std::array<POINT, 4> area;      // corners around the frame and all letters
    bool fits = true;               // false: some lines don't fit into the frame
    bool fitsPath = true;           // false: a line is longer than the path

    // Positions of letters for the caret, in the text's own units.
    struct Letter {
        size_t run, start, end; // index of the run, byte offsets in its text
        double left, right;
        bool rightToLeft;
    };
    struct Line {
        size_t paragraph;
        double top, baseline, bottom;
        double start; // position of the caret in an empty line
        std::vector<Letter> letters;
        OutlineHolder path = nullptr; // on which it stands, in texts along a path
    };
    std::vector<Line> lines;
};

// If `before` is the layout of a slightly different text in the same place, unchanged letters are copied from it.
TextLayout setText(IVnxStyleList* styles, const StyledText& text, const TextPlace& place,
                   const TextLayout* before = nullptr);
