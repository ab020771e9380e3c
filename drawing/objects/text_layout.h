// A text set in lines, or along a path, as outlines.
#pragma once

#include <array>

#include "drawing/geometry/matrix.h"
#include "drawing/objects/composed_shape.h"
#include "drawing/objects/styled_text.h"

// Where a text stands. It is set in units of its own, of which so many make up the frame.
struct TextPlace {
    enum Flags : uint32_t {
        middle = 0x10,
        bottom = 0x20, // of the frame, else at its top
        verticalMask = 0xF0,
        upright = 0x100,         // letters don't turn with the path
        cut = 0x1000000,         // lines without room in the frame are left out, as in cells; else they stand below it
        cutOnScreen = 0x4000000, // the frame hides them there, as in drawings of the earlier version
        onPath = 0x20000000,
        inFrame = 0x80000000, // lines break where the frame ends
    };
    static constexpr bool breaksLines(uint32_t flags) { return (flags & (inFrame | onPath)) == inFrame; }
    uint32_t flags = inFrame;
    double width = 0, height = 0;
    const tagMEGAPPLINE* path = nullptr; // of a text that isn't in a frame
    tagTRANSFORMMATRIX2D toDocument;
};

struct TextLayout {
    std::vector<ShapePiece> pieces; // letters of one look, or the lines under them; in the document's units
    std::array<POINT, 4> area;      // around the frame and all letters
    bool fits = true;               // else lines have no room in the frame
    bool fitsPath = true;           // else one is longer than the path

    // For carets, in the text's own units.
    struct Letter {
        size_t run, start, end; // bytes of the run's text
        double left, right;
        bool rightToLeft;
    };
    struct Line {
        size_t paragraph;
        double top, baseline, bottom;
        double start; // where a caret stands without letters
        std::vector<Letter> letters;
    };
    std::vector<Line> lines;
};

// A text that has changed a little takes from the one before, in the same place, the letters that stand as they stood.
TextLayout setText(IVnxStyleList* styles, const StyledText& text, const TextPlace& place,
                   const TextLayout* before = nullptr);
