// The interface that a context draws through. All coordinates are device pixels, and each call gets the current state
// of the context.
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
    SIZE physical; // for printers: the whole sheet in pixels, and the offset of the printable area
    POINT offset;
};

enum class Paint { Outline = 1, Inside = 2, Both = 3 }; // with the pen, with the brush, or both
constexpr bool has(Paint parts, Paint part) { return (int(parts) & int(part)) != 0; }

// Contours of straight lines; curves were flattened before. Open contours are closed only for filling.
struct Figure {
    Contours contours;
    bool winding = false; // the fill rule; false: even-odd
    bool eachOnce = true; // each pixel is drawn once even if the outline crosses itself; false: once for each line
};

// A rectangle, a rounded rectangle, or an ellipse (whose corners are as large as the box). Right and bottom are
// excluded.
struct RoundBox {
    RECT box;
    SIZE corner; // size of the whole ellipse that forms the four corners
};

// The coverage of each pixel by a letter, 0 to 255, rows from the top. The position is in device pixels.
struct GlyphImage {
    int left = 0, top = 0, width = 0, height = 0;
    size_t rowBytes = 0;
    const uint8_t* coverage = nullptr; // null for a space
};

// Letters that are ready to be drawn. The font engine derives from it; sinks that store text as text use the derived
// class.
class TextRun {
public:
    virtual ~TextRun() = default;
    virtual size_t count() const = 0;
    virtual GlyphImage image(size_t index) const = 0; // valid as long as this object
};

class Sink {
public:
    virtual ~Sink() = default;
    virtual DeviceInfo device() const = 0;
    virtual void clipChanged(const DrawState&) {}
    // Not restricted by the clip of the context.
    virtual Region visibleArea() const {
        DeviceInfo info = device();
        return Region(RECT{0, 0, info.pixels.cx, info.pixels.cy});
    }
    // Null if pixels can't be read back. They may be read only while the lock is held.
    virtual const Bitmap* pixels() const { return nullptr; }
    virtual std::recursive_mutex* lock() const { return nullptr; }
    virtual bool keepsCurves() const { return false; } // the sink draws curves itself, see Contour
    virtual bool selectBitmap(const BitmapObject&) { return false; }

    virtual bool draw(const DrawState& state, const Figure& figure, Paint parts) = 0;
    virtual bool draw(const DrawState& state, const RoundBox& box, Paint parts) = 0;
    // The rectangles don't overlap. The pen and the raster mode of the state are ignored.
    virtual bool fill(const DrawState& state, std::span<const RECT> rects, const Brush& brush, BinaryTable table) = 0;
    virtual bool copy(const DrawState& state, const BlockCopy& copy) = 0;
    virtual bool blend(const DrawState& state, const BlockCopy& copy) = 0;
    // Uses the text colour of the state; the raster mode is ignored.
    virtual bool text(const DrawState& state, const TextRun& run) = 0;
    // Inserts PostScript into the page unchanged; false if the device doesn't support it.
    virtual bool postScript(std::string_view) { return false; }
};
