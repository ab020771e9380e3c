// Where a context's drawing goes. Everything arrives in device pixels, with the state that it was drawn in.
#pragma once

#include <mutex>
#include <string_view>

#include "platform/graphics/copy.h"
#include "platform/graphics/fixed.h"
#include "platform/graphics/objects.h"

struct DrawState;

struct DeviceInfo {
    int technology = DT_RASDISPLAY;
    SIZE pixels{1920, 1080};
    SIZE dotsPerInch{96, 96};
    int bitsPerPixel = 32;
    SIZE physical; // printers: the whole sheet in pixels, and where the printable area starts
    POINT offset;
};

enum class Paint { Outline = 1, Inside = 2, Both = 3 }; // with the pen, with the brush
constexpr bool has(Paint parts, Paint part) { return (int(parts) & int(part)) != 0; }

// Straight pieces; curves are flattened before. Open ones are closed for filling only.
struct Figure {
    Contours contours;
    bool winding = false; // fill rule
    bool eachOnce = true; // pixels where the outline crosses itself are touched once; else once for each piece
};

// A rectangle, a rounded one, or an ellipse (corners as large as the box). Right and bottom lie just outside.
struct RoundBox {
    RECT box;
    SIZE corner; // full width and height of the ellipse that the four corners make
};

// Coverage of a letter, 0 to 255, rows from the top. Its place is in device pixels.
struct GlyphImage {
    int left = 0, top = 0, width = 0, height = 0;
    size_t rowBytes = 0;
    const uint8_t* coverage = nullptr; // null for a blank
};

// Letters that are ready to be drawn. The font engine derives from it; sinks that keep text as text find more there.
class TextRun {
public:
    virtual ~TextRun() = default;
    virtual size_t count() const = 0;
    virtual GlyphImage image(size_t index) const = 0; // valid as long as the run
};

class Sink {
public:
    virtual ~Sink() = default;
    virtual DeviceInfo device() const = 0;
    virtual void clipChanged(const DrawState&) {}
    // Without the context's own clip.
    virtual Region visibleArea() const {
        DeviceInfo info = device();
        return Region(RECT{0, 0, info.pixels.cx, info.pixels.cy});
    }
    // Nothing when pixels can't be read back. Reading happens under the lock.
    virtual const Bitmap* pixels() const { return nullptr; }
    virtual std::recursive_mutex* lock() const { return nullptr; }
    virtual bool keepsCurves() const { return false; } // draws them itself: see Contour
    virtual bool selectBitmap(const BitmapObject&) { return false; }

    virtual bool draw(const DrawState& state, const Figure& figure, Paint parts) = 0;
    virtual bool draw(const DrawState& state, const RoundBox& box, Paint parts) = 0;
    // Rectangles that don't overlap. The state's pen and raster mode don't count here.
    virtual bool fill(const DrawState& state, std::span<const RECT> rects, const Brush& brush, BinaryTable table) = 0;
    virtual bool copy(const DrawState& state, const BlockCopy& copy) = 0;
    virtual bool blend(const DrawState& state, const BlockCopy& copy) = 0;
    // In the state's text colour, whatever the raster mode.
    virtual bool text(const DrawState& state, const TextRun& run) = 0;
    // PostScript that goes into the page as it is; false: the device knows none.
    virtual bool postScript(std::string_view) { return false; }
};
