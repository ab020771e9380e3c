// Whoever listens to drawing calls does it here: writers of metafiles, filters for graphic files, imports.
//
// Derive from Recorder, then draw on a context of CreateRecordingDC(), or play a metafile into the recorder: it makes
// the same calls whichever kind it is. A call arrives when its arguments were checked, in the order of drawing and in
// logical units, with curves as curves and letters as text. Nothing is drawn and nothing becomes pixels.
//
// Calls that change the state (modes, mapping, what is selected, clips) are told and carried out as well, so that the
// context answers questions: LPtoDP(), GetTextMetrics(), GetTextOutlines(). Who wants finished shapes in one system of
// units, without following modes, mapping and paths, derives from OutlineRecorder (outline_recorder.h) instead.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/pens_and_brushes.h"
#include "platform/graphics/text.h"

#pragma GCC visibility push(default)

// With the numbers that each brings. Those without a remark have the ones of the function of the same name in gdi.h.
enum class DrawCall {
    SaveDC,
    RestoreDC, // state; counted back when negative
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
    // What is drawn between the first two belongs to the path. The next three and SelectClipPath use it up.
    BeginPath,
    EndPath,
    CloseFigure,
    AbortPath,
    FillPath,
    StrokePath,
    StrokeAndFillPath,
    // Clips come after they were set. RestoreDC brings older ones back.
    SelectClipPath, // RGN_AND and so on
    IntersectClipRect,
    ExcludeClipRect,
    OffsetClipRgn,
    RemoveClip, // everything is seen
    // From here on they come with points.
    Polyline,
    PolylineTo,
    PolyPolyline,
    PolyBezier,
    PolyBezierTo,
    Polygon,
    PolyPolygon
};

struct RecordedText {
    int x = 0, y = 0; // as SetTextAlign() says
    UINT options = 0; // ETO_OPAQUE, ETO_CLIPPED
    const RECT* rect = nullptr;
    std::string_view text;         // UTF-8
    const int* advances = nullptr; // one for each character; null: the font's own
};

// Where the corners of a picture come to lie. Mirrored ones have the left corner on the right, or the upper one below.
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
    RECT box() const { return {upperLeft.x, upperLeft.y, upperRight.x, lowerLeft.y}; } // if it isn't turned
};

struct RecordedCopy {
    PicturePlace to;
    const struct BlockCopy& source; // see pictureOf()
    DWORD rop = SRCCOPY;            // reads the source
    bool blends = false;            // by the fourth byte of its pixels, which the colours are multiplied by
    int opacity = 255;              // of all, when it blends
};

struct RecordedPicture {
    Pixels pixels;
    PicturePlace to;
};

// The pixels of a copy. Only the part that exists is there, and its place is as much smaller; nothing when there is
// none. Depth 0: as the source has it, up to 24 bits.
std::optional<RecordedPicture> pictureOf(const RecordedCopy& copy, int depth = 0, bool topDown = false);

class Recorder {
public:
    virtual ~Recorder() = default;
    // The context that will be heard, before its first call. It starts with a black pen and a white brush.
    virtual void opened(HDC) {}
    virtual void closing() {} // its last call was heard

    virtual void numbers(DrawCall call, std::span<const int> values) = 0;
    // Counts have a number of points for each figure of PolyPolyline and PolyPolygon.
    virtual void points(DrawCall call, std::span<const POINT> points, std::span<const int> counts) = 0;
    virtual void select(const Pen& pen) = 0;
    virtual void select(const Brush& brush) = 0;
    virtual void select(const LOGFONT& font) = 0;
    virtual void selectClip(std::span<const RECT> pixels, int mode) = 0;     // of the device; RGN_AND and so on
    virtual void fill(const RECT& area, const Brush& brush, DWORD rop) = 0;  // FillRect, PatBlt, InvertRect
    virtual void fill(std::span<const RECT> region, const Brush& brush) = 0; // FillRgn, with SetROP2's mode
    virtual void gradient(std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode) = 0;
    virtual void text(const RecordedText& text) = 0;
    virtual void copy(const RecordedCopy& copy) = 0;
    virtual void comment(std::span<const uint8_t> data) = 0; // GdiComment
};

// A context that only tells the recorder, which must live longer. The size is what it says its device has. The density
// tells how large the drawing is meant, and so how coarse patterns, hatches and the thinnest dashes are.
HDC CreateRecordingDC(Recorder& recorder, SIZE pixels, SIZE dotsPerInch = {96, 96}); // ends with DeleteDC

// Plays a picture into the recorder, so that it fills the size. Units are as fine as one wishes: ask for a large size.
// The window is what an old one's coordinates count in, if its records don't say it; empty: nobody knows.
bool RecordMetaFile(Recorder& recorder, HMETAFILE metafile, SIZE size, const RECT& window = {});
bool RecordEnhMetaFile(Recorder& recorder, HENHMETAFILE metafile, SIZE size);

#pragma GCC visibility pop
