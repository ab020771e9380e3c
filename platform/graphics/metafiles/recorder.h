// The interface for receiving drawing calls: writers of metafiles, graphic filters and imports use it.
//
// Derive from Recorder, then draw on a context of CreateRecordingDC(), or play a metafile into the recorder, which
// makes the same calls for every kind of metafile. Calls are passed on after their arguments were checked, in the order
// of drawing and in logical units, with curves as curves and letters as text. Nothing is drawn or converted to pixels.
//
// Calls that change the state (modes, mapping, selected objects, clips) are also carried out, so that the context can
// answer queries such as LPtoDP(), GetTextMetrics() and GetTextOutlines(). To receive finished shapes in one system of
// units, without following modes, mapping and paths, derive from OutlineRecorder (outline_recorder.h) instead.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/pens_and_brushes.h"
#include "platform/graphics/text.h"

#pragma GCC visibility push(default)

// The remark tells the numbers that a call passes. Without one, they are the arguments of the function with the same
// name in gdi.h.
enum class DrawCall {
    SaveDC,
    RestoreDC, // the state's number; negative ones count back
    SetMapMode,
    SetWindowOrg,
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
    SetBrushOrg,   // device pixels
    MoveTo,
    LineTo,
    Rectangle,
    RoundRect,
    Ellipse,
    Arc,
    Pie,
    Chord,
    SetPixel,
    FloodFill, // x, y, colour, surface
    // Shapes between BeginPath and EndPath belong to the path. FillPath, StrokePath, StrokeAndFillPath and
    // SelectClipPath use and clear it.
    BeginPath,
    EndPath,
    CloseFigure,
    AbortPath,
    FillPath,
    StrokePath,
    StrokeAndFillPath,
    // Clips are reported after they were set. RestoreDC restores earlier ones.
    SelectClipPath, // RGN_AND and so on
    IntersectClipRect,
    ExcludeClipRect,
    OffsetClipRgn,
    RemoveClip, // nothing is clipped any more
    // The calls from here on pass points.
    Polyline,
    PolylineTo,
    PolyPolyline,
    PolyBezier,
    PolyBezierTo,
    Polygon,
    PolyPolygon
};

struct RecordedText {
    int x = 0, y = 0; // as in SetTextAlign()
    UINT options = 0; // ETO_OPAQUE, ETO_CLIPPED
    const RECT* rect = nullptr;
    std::string_view text;         // UTF-8
    const int* advances = nullptr; // one for each character; null: the font's own
};

// The places of a picture's corners. In a mirrored picture, the left corners lie on the right, or the upper ones below.
struct PicturePlace {
    POINT upperLeft, upperRight, lowerLeft;

    PicturePlace() = default;
    PicturePlace(const RECT& box)
        : upperLeft{box.left, box.top}
        , upperRight{box.right, box.top}
        , lowerLeft{box.left, box.bottom} {}
    PicturePlace(POINT upperLeft, POINT upperRight, POINT lowerLeft)
        : upperLeft(upperLeft)
        , upperRight(upperRight)
        , lowerLeft(lowerLeft) {}
    bool turned() const { return upperLeft.y != upperRight.y || upperLeft.x != lowerLeft.x; }
    // Only valid if the picture isn't turned.
    RECT box() const { return {upperLeft.x, upperLeft.y, upperRight.x, lowerLeft.y}; }
};

struct RecordedCopy {
    PicturePlace to;
    const struct BlockCopy& source; // see pictureOf()
    DWORD rop = SRCCOPY;            // an operation that uses the source
    bool blends = false;            // by the alpha in the fourth byte of its pixels, with premultiplied colours
    int opacity = 255;              // of the whole picture, if it blends
};

struct RecordedPicture {
    Pixels pixels;
    PicturePlace to;
};

// The pixels of a copy. If a part of the source rectangle doesn't exist, the picture and its place are smaller; empty
// if nothing exists. Depth 0: that of the source, at most 24 bits.
std::optional<RecordedPicture> pictureOf(const RecordedCopy& copy, int depth = 0, bool topDown = false);

class Recorder {
public:
    virtual ~Recorder() = default;
    // Called with the context before its first drawing call. It begins with a black pen and a white brush.
    virtual void opened(HDC) {}
    virtual void closing() {} // called after the last drawing call

    virtual void numbers(DrawCall call, std::span<const int> values) = 0;
    // For PolyPolyline and PolyPolygon, `counts` contains the number of points of each figure.
    virtual void points(DrawCall call, std::span<const POINT> points, std::span<const int> counts) = 0;
    virtual void select(const Pen& pen) = 0;
    virtual void select(const Brush& brush) = 0;
    virtual void select(const LOGFONT& font) = 0;
    // In device pixels; the mode is RGN_AND and so on.
    virtual void selectClip(std::span<const RECT> pixels, int mode) = 0;
    virtual void fill(const RECT& area, const Brush& brush, DWORD rop) = 0;  // FillRect, PatBlt, InvertRect
    virtual void fill(std::span<const RECT> region, const Brush& brush) = 0; // FillRgn, with SetROP2's mode
    virtual void gradient(std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode) = 0;
    virtual void text(const RecordedText& text) = 0;
    virtual void copy(const RecordedCopy& copy) = 0;
    virtual void comment(std::span<const uint8_t> data) = 0; // GdiComment
};

// Creates a context that only calls the recorder, which must exist longer. `pixels` is the size that the device
// reports. `dotsPerInch` tells the intended size of the drawing, which determines how coarse patterns, hatches and thin
// dashes are.
HDC CreateRecordingDC(Recorder& recorder, SIZE pixels, SIZE dotsPerInch = {96, 96}); // ends with DeleteDC

// Plays a metafile into the recorder, scaled to `size`. Coordinates are whole numbers, so request a large size for a
// high precision. `window` is the coordinate system of an old metafile whose records don't set one; empty: unknown.
// `dotsPerInch` is the resolution of `size`, for old metafiles without a placement header: they don't tell how large
// they are.
bool RecordMetaFile(Recorder& recorder, HMETAFILE metafile, SIZE size, const RECT& window = {}, int dotsPerInch = 96);
bool RecordEnhMetaFile(Recorder& recorder, HENHMETAFILE metafile, SIZE size);

#pragma GCC visibility pop
