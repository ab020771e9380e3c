// Draws into pixel memory: a selected bitmap or the buffer of a window.
#pragma once

#include "platform/graphics/painter.h"
#include "platform/graphics/shape_runs.h"
#include "platform/graphics/target.h"

// Combines the size given to setScreenPixels() with a resolution that follows the screen scale,
// such as 144 dots per inch at 1.5.
DeviceInfo screenDevice();

class RasterSink : public Sink {
public:
    RasterSink() = default; // nothing is drawn until a bitmap is selected
    RasterSink(Pixels pixels, ContextOptions options);

    // A bitmap also reports the size and resolution of the screen, not its own.
    DeviceInfo device() const override { return screenDevice(); }
    void clipChanged(const DrawState& state) override;
    Region visibleArea() const override;
    // Null as long as there is no pixel memory, so callers must check it before using the view.
    // The pointer leads into this object and must not outlive it.
    const Bitmap* pixels() const override { return memory ? &view : nullptr; }
    // Stays owned by the options; null if they hold no lock.
    std::recursive_mutex* lock() const override { return options.lock.get(); }
    bool selectBitmap(const BitmapObject& bitmap) override;

    bool draw(const DrawState& state, const Figure& figure, Paint parts) override;
    bool draw(const DrawState& state, const RoundBox& box, Paint parts) override;
    bool fill(const DrawState& state, std::span<const RECT> rects, const Brush& brush, BinaryTable table) override;
    bool copy(const DrawState& state, const BlockCopy& copy) override;
    bool blend(const DrawState& state, const BlockCopy& copy) override;
    bool text(const DrawState& state, const TextRun& run) override;

private:
    class Drawing;
    bool paint(const DrawState& state, ShapeRuns runs);

    Pixels memory;
    Bitmap view;
    ContextOptions options;
    Region visible; // within the bounds of `view`
    bool fixedMemory = false, monochrome = false;
};
