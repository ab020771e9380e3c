// Hears the calls of a recording context in logical units, after their arguments were checked and before anything is
// drawn. State changes are carried out as well, so that the context keeps answering questions.
#pragma once

#include <span>
#include <string_view>

#include "platform/graphics/copy.h"
#include "platform/graphics/objects.h"

enum class Call {
    SaveDC,
    RestoreDC, // state
    SetMapMode,
    SetWindowOrg, // x, y
    SetWindowExt,
    SetViewportOrg,
    SetViewportExt,
    SetROP2,
    SetBkMode,
    SetBkColor,
    SetTextColor,
    SetPolyFillMode,
    SetStretchBltMode,
    SetTextAlign,
    SetTextCharacterExtra,
    SetMiterLimit, // in thousandths
    SetBrushOrg,
    MoveTo,
    LineTo,
    Rectangle, // left, top, right, bottom
    RoundRect, // and width, height
    Ellipse,
    Arc, // and x1, y1, x2, y2
    Pie,
    Chord,
    SetPixel,  // x, y, colour
    FloodFill, // x, y, colour, surface
    IntersectClipRect,
    ExcludeClipRect,
    BeginPath,
    CloseFigure,
    EndPath,
    AbortPath,
    FillPath,
    StrokePath,
    StrokeAndFillPath,
    SelectClipPath, // mode
    Polyline,       // from here on with points
    PolylineTo,
    PolyPolyline,
    PolyBezier,
    PolyBezierTo,
    Polygon,
    PolyPolygon
};

struct RecordedCopy {
    RECT to;           // logical units; a negative width or height mirrors
    BlockCopy picture; // its "from" and "source" count
    DWORD rop = 0;
    bool blends = false;
};

struct RecordedText {
    int x = 0, y = 0;
    UINT options = 0;
    const RECT* rect = nullptr; // null: none
    std::string_view text;
    const int* advances = nullptr; // one for each character; null: the font's own
};

class Recorder {
public:
    virtual ~Recorder() = default;
    virtual void numbers(Call call, std::span<const int> values) = 0;
    virtual void points(Call call, std::span<const POINT> points, std::span<const int> counts) = 0;
    virtual void select(HPEN handle, const Pen& pen) = 0;
    virtual void select(HBRUSH handle, const Brush& brush) = 0;
    virtual void select(HFONT handle, const Font& font) = 0;
    virtual void selectClip(const Region* region) = 0;                         // device pixels, null: none
    virtual void pattern(const RECT& area, const Brush& brush, DWORD rop) = 0; // FillRect, PatBlt
    virtual void fillRegion(const Region& region, const Brush& brush) = 0;     // logical units
    virtual void text(const RecordedText& text) = 0;
    virtual void copy(const RecordedCopy& copy) = 0;
};
