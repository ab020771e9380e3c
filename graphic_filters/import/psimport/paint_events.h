// Events for everything that a PostScript document paints. Coordinates are in points, with y upwards, except for events
// in cells.
#pragma once

#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "graphic_filters/import/psimport/event_line.h"
#include "graphic_filters/import/psimport/transfer.h"

struct Cell;
struct Glyph;

struct Ink {
    ColorValue color;
    const Cell* pattern = nullptr;      // replaces the colour
    const Transfer* transfer = nullptr; // for gradients in the pattern; already applied to `color`
};

// Hides everything outside of the path and of the parents' paths.
struct Clip {
    Outline path;
    bool isEvenOdd = false;
    const Clip* parent = nullptr;
    RealBox bounds; // the intersection with those of the parents
};

struct FillEvent {
    Outline path;
    bool isEvenOdd = false;
    const Clip* clip = nullptr;
    Ink ink;
};

struct StrokeEvent {
    Outline path;
    const Clip* clip = nullptr;
    double width = 1;
    int cap = 0, join = 0; // the same numbers as in LineCap and LineJoin
    double miterLimit = 10;
    Matrix pen; // transforms the line's cross-section
    double dashOffset = 0;
    std::vector<double> dashes; // the lengths of dashes and gaps in turn
    Ink ink;
};

struct Font {
    std::string name;
    bool isLatin = false;   // A to Z have their ASCII codes
    double strokeWidth = 0; // the glyphs are drawn as outlines of this width; 0: filled
};

struct PlacedGlyph {
    const Glyph* glyph;
    RealPoint at;
};

struct TextEvent {
    const Font* font = nullptr;
    const Clip* clip = nullptr;
    Matrix matrix; // for each glyph, in 1/1000 em
    std::vector<PlacedGlyph> glyphs;
    RealPoint end;
    Ink ink;
};

struct ImageEvent {
    const Clip* clip = nullptr;
    Matrix place; // maps the unit square, where the first row begins at 0, 0, to the page
    std::shared_ptr<Cells> cells;
    Ink ink; // for masks
};

struct GradientEvent {
    const Clip* clip = nullptr;
    Matrix matrix;
    std::shared_ptr<const Value> shading;
    const Transfer* transfer = nullptr;
};

using PaintEvent = std::variant<FillEvent, StrokeEvent, TextEvent, ImageEvent, GradientEvent>;

// The approximate size in memory.
size_t bytesOf(const Outline& path);
size_t bytesOf(const Value& value);
size_t bytesOf(const PaintEvent& event);

// Events that are painted repeatedly: a glyph, or the tile of a pattern.
struct Cell {
    std::vector<PaintEvent> events;
    bool hasOwnColors = true; // false: it is painted in the current colour
    double stepX = 0, stepY = 0;
    RealBox box;
    Matrix matrix;                         // of a pattern: also applies to its steps
    std::shared_ptr<const Value> gradient; // replaces the events
};

struct Glyph {
    Outline outline;
    RealBox bounds; // of the outline
    RealPoint advance;
    int character = -1;         // its Unicode character; -1: unknown
    const Cell* cell = nullptr; // replaces the outline
};

class PaintListener {
public:
    virtual ~PaintListener() = default;
    // The objects that the event points to live as long as the EventReader.
    virtual void paint(PaintEvent event) = 0;
    // In points; applies to the current page, if one has begun, and to the next ones.
    virtual void usePaper(RealPoint size) = 0;
    virtual void endPage() = 0;
};
