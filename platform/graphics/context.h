// A device context: the selected objects, modes, mapping and current path. It converts logical units to device pixels;
// its sink does the drawing.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/graphics/mapping.h"
#include "platform/graphics/metafiles/recorder.h"
#include "platform/graphics/objects.h"
#include "platform/graphics/sink.h"

// The state that SaveDC() saves.
struct DrawState {
    Mapping mapping;
    SelectedObject<HPEN, const Pen> pen;
    SelectedObject<HBRUSH, const Brush> brush;
    SelectedObject<HFONT, const Font> font; // null: the interface font
    SelectedObject<HBITMAP, const BitmapObject> bitmap;
    SelectedObject<HPALETTE, const Palette> palette;
    std::shared_ptr<const Region> clip; // in device pixels; null: not clipped
    POINT position;                     // logical units
    POINT brushOrigin;                  // device pixels
    int patternScale = 1;
    int rop2 = R2_COPYPEN;
    int backgroundMode = OPAQUE, fillMode = ALTERNATE, stretchMode = COLORONCOLOR;
    UINT textAlign = 0;
    int characterExtra = 0;
    float miterLimit = 10;
    COLORREF textColor = RGB(0, 0, 0), backgroundColor = RGB(255, 255, 255);

    PatternColors patternColors() const { return {textColor, backgroundColor, backgroundMode == OPAQUE}; }
};

class Context {
public:
    explicit Context(std::unique_ptr<Sink> sink, std::shared_ptr<Recorder> recorder = nullptr);
    ~Context();

    DrawState state;
    HBITMAP initialBitmap = nullptr; // the bitmap that a memory context begins with; deleted with the context

    Sink& sink() { return *output; }
    const Sink& sink() const { return *output; }
    Recorder* recorder() { return listener.get(); }
    void replaceSink(std::unique_ptr<Sink> sink);

    int save();
    bool restore(int number);
    void setClip(std::shared_ptr<const Region> clip);

    // Draws the figure. Between BeginPath() and EndPath() it is added to the path instead.
    bool draw(const Figure& figure, Paint parts);
    bool draw(const RoundBox& box, Paint parts);

    // The current path, in device units. Lines that start at the current position continue its last open contour.
    struct Path {
        Contours contours;
        bool open = true;
        void moveTo(FixedPoint point);
    };
    std::optional<Path> path;
    bool makesPath() const { return path && path->open; }

    // Passes the call on to the recorder, if there is one.
    void record(DrawCall call, std::initializer_list<int> values) {
        if (listener) listener->numbers(call, {values.begin(), values.size()});
    }
    void record(DrawCall call, std::span<const POINT> points, std::span<const int> counts = {}) {
        if (listener) listener->points(call, points, counts);
    }

private:
    std::unique_ptr<Sink> output;
    std::shared_ptr<Recorder> listener;
    std::vector<DrawState> saved;
};

using ContextPointer = std::shared_ptr<Context>;

int clipToPath(Context& context, const Region& path, int mode); // also reported to the recorder, as SelectClipPath()
