// Hears a drawing as finished shapes, lines of letters and pictures: what filters and imports make their own of.
//
// All places and lengths are pixels of the recording context, y downwards, and as fine as the size that was asked for.
// Mapping, paths, saved states and modes are followed already. Everything comes with the clips that it is seen in.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/geometry/outline.h"
#include "platform/graphics/metafiles/recorder.h"

#pragma GCC visibility push(default)

struct DrawnClip {
    Outline outline;
    bool winding = false;    // fill rule: else even and odd
    std::optional<RECT> box; // when it is just that
};
// Seen is what lies within each of them.
using DrawnClips = std::vector<std::shared_ptr<const DrawnClip>>;

struct DrawnLine {
    COLORREF color = 0;
    double width = 0; // 0: the thinnest that the device has
    int style = 0;    // PS_ENDCAP and PS_JOIN
    double miterLimit = 10;
    std::vector<double> dashes; // and gaps in turn; empty: solid
};

struct DrawnFill {
    enum Kind { Solid, Hatch, Pattern } kind = Solid;
    COLORREF color = 0;           // solid ones, and a hatch's lines
    int hatch = 0;                // HatchStyle, a line each 8 pattern pixels
    std::optional<COLORREF> gaps; // between a hatch's lines; none: what was there
    Pixels pattern;               // 32 bits, top row first, repeated in both directions
    double patternPixel = 1;      // how large one of them is
};

struct DrawnShape {
    Outline outline;
    bool winding = false;
    std::optional<DrawnFill> inside;
    std::optional<DrawnLine> line;
    int mode = R2_COPYPEN; // another one only where the result depends on what was there
    DrawnClips clips;
};

// One line of text. Lines under and through it come as shapes.
struct DrawnText {
    std::string text;             // UTF-8
    RealPoint start;              // on the baseline, at the first letter
    std::vector<double> advances; // how far it is from each character to the next
    bool hasRightToLeft = false;  // some letters run that way: then advances don't tell where characters stand
    double width = 0;             // of the line
    LOGFONT font;                 // its height and width are in the caller's units: take those below
    double em = 0;                // height of the em square
    double stretch = 1;           // letters are so much wider than the font has them
    double angle = 0;             // of the baseline, in radians, counter-clockwise
    COLORREF color = 0;
    DrawnClips clips;
    // Of the characters from the first byte up to the last one, for who can't write them.
    std::function<Outline(size_t first, size_t last)> outline;
};

struct DrawnPicture {
    Pixels pixels;         // 32 bits, top row first
    bool hasAlpha = false; // in the fourth byte; the colours aren't multiplied by it
    RealPoint upperLeft, upperRight, lowerLeft;
    DWORD rop = SRCCOPY; // what leaves the target as it is, is a hole in the pixels already
    DrawnClips clips;
};

// See GradientFill().
struct DrawnGradient {
    struct Corner {
        RealPoint at;
        COLORREF color = 0;
    };
    std::vector<Corner> corners;
    std::vector<DWORD> mesh;
    UINT mode = GRADIENT_FILL_RECT_H;
    DrawnClips clips;
};

class OutlineRecorder : public Recorder {
public:
    OutlineRecorder();
    ~OutlineRecorder() override;

    virtual void shape(DrawnShape&& shape) = 0;
    virtual void picture(DrawnPicture&& picture) = 0;
    virtual void lostPicture() {} // one that is too large to be heard
    // False: it comes as a shape, letters with their curves, gradients as pieces of one colour.
    virtual bool letters(const DrawnText&) { return false; }
    virtual bool colors(const DrawnGradient&) { return false; }
    void comment(std::span<const uint8_t>) override {}

    void opened(HDC dc) final;
    void closing() final;
    void numbers(DrawCall call, std::span<const int> values) final;
    void points(DrawCall call, std::span<const POINT> points, std::span<const int> counts) final;
    void select(const Pen& pen) final;
    void select(const Brush& brush) final;
    void select(const LOGFONT& font) final;
    void selectClip(std::span<const RECT> pixels, int mode) final;
    void fill(const RECT& area, const Brush& brush, DWORD rop) final;
    void fill(std::span<const RECT> region, const Brush& brush) final;
    void gradient(std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode) final;
    void text(const RecordedText& text) final;
    void copy(const RecordedCopy& copy) final;

private:
    class Hearing;
    std::unique_ptr<Hearing> hearing;
};

#pragma GCC visibility pop
