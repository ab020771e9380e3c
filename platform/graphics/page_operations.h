// The drawing operations of a printed page. They are kept until the page ends, since only then it is known which areas
// must be drawn as pixels.
#pragma once

#include <variant>
#include <vector>

#include "platform/graphics/context.h"
#include "platform/graphics/letter_run.h"
#include "platform/graphics/printing.h"

struct PageFigure {
    Figure figure;
    Paint parts;
};
struct PageBox {
    RoundBox box;
    Paint parts;
};
struct PageFill {
    std::vector<RECT> rects;
    Brush brush;
    BinaryTable table;
};
struct PageCopy {
    Pixels pixels; // 32 bits, top row first
    RECT to;
    TernaryTable table;
    bool blends;
    int opacity;
};
struct PageLine {
    TextLine line;
    std::string text;
    RealPoint start;
};

struct PageLaidPicture {
    PrintedPicture picture;
};

struct PageOperation {
    DrawState state;
    std::variant<PageFigure, PageBox, PageFill, PageCopy, PageLine, PageLaidPicture> what;

    bool readsPage() const; // the result depends on the background
    RECT reach() const;     // all pixels that it may change, ignoring the clip
    void drawOn(Sink& raster) const;
};
