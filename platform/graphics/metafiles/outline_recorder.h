// Receives a drawing as finished shapes, lines of text and pictures. Export filters and imports derive from it.
//
// All coordinates and lengths are in pixels of the recording context, with y downwards and with the precision of the
// size that was requested. The recorder follows mapping, paths, saved states and modes itself, and passes each object
// together with the clips that apply to it.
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
    bool winding = false;    // the fill rule; false: even-odd
    std::optional<RECT> box; // set if the clip is just a rectangle
};
// Visible is what lies within all of them.
using DrawnClips = std::vector<std::shared_ptr<const DrawnClip>>;

struct DrawnLine {
    COLORREF color = 0;
    double width = 0; // 0: the thinnest line of the device
    int style = 0;    // PS_ENDCAP and PS_JOIN
    double miterLimit = 10;
    std::vector<double> dashes; // lengths of dashes and gaps in turn; empty: solid
};

struct DrawnFill {
    enum Kind { Solid, Hatch, Pattern } kind = Solid;
    COLORREF color = 0;           // of solid areas and of a hatch's lines
    int hatch = 0;                // HatchStyle; the lines are 8 pattern pixels apart
    std::optional<COLORREF> gaps; // the colour between a hatch's lines; empty: transparent
    Pixels pattern;               // 32 bits, top row first; repeated in both directions
    double patternPixel = 1;      // the size of one pattern pixel
};

struct DrawnShape {
    Outline outline;
    bool winding = false;
    std::optional<DrawnFill> inside;
    std::optional<DrawnLine> line;
    int mode = R2_COPYPEN; // only set where the result depends on the background
    DrawnClips clips;
};

// One line of text. Lines that underline it or strike it out are passed as shapes.
struct DrawnText {
    std::string text;             // UTF-8
    RealPoint start;              // on the baseline, at the first letter
    std::vector<double> advances; // the distance from each character to the next
    bool hasRightToLeft = false;  // if true, `advances` don't tell where each character is
    double width = 0;             // of the line
    LOGFONT font;                 // its height and width are in the caller's units: use `em` and `stretch` instead
    double em = 0;                // height of the em square
    double stretch = 1;           // horizontal scale of the letters, compared with the font
    double angle = 0;             // angle of the baseline in radians, counter-clockwise
    COLORREF color = 0;
    DrawnClips clips;
    // The outline of the characters between two byte positions, for receivers that can't write them as text.
    std::function<Outline(size_t first, size_t last)> outline;
};

struct DrawnPicture {
    Pixels pixels;         // 32 bits, top row first
    bool hasAlpha = false; // in the fourth byte; not premultiplied
    RealPoint upperLeft, upperRight, lowerLeft;
    DWORD rop = SRCCOPY; // pixels that the operation leaves unchanged are transparent already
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
    virtual void lostPicture() {} // called if a picture is too large to be passed on
    // Return false to receive the text or gradient as shapes: letters with their curves, gradients divided into areas
    // of one colour.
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
