// What a PostScript document paints. Places are in points, with y upwards, unless a cell holds them.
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
    const Cell* pattern = nullptr;      // paints in place of the colour
    const Transfer* transfer = nullptr; // for the gradient of such a pattern; the colour has gone through it
};

// Cuts everything outside of it off, and what its parent does.
struct Clip {
    Outline path;
    bool isEvenOdd = false;
    const Clip* parent = nullptr;
    RealBox bounds; // with the parents'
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
    int cap = 0, join = 0; // PostScript and the operations count them alike
    double miterLimit = 10;
    Matrix pen; // what the width goes through
    double dashOffset = 0;
    std::vector<double> dashes; // lengths of lines and gaps
    Ink ink;
};

struct Font {
    std::string name;
    bool isLatin = false;   // A to Z stand where ASCII has them
    double strokeWidth = 0; // its glyphs are outlined with such lines; 0: filled
};

struct PlacedGlyph {
    const Glyph* glyph;
    RealPoint at;
};

struct TextEvent {
    const Font* font = nullptr;
    const Clip* clip = nullptr;
    Matrix matrix; // of each glyph, which has 1000 units to the em
    std::vector<PlacedGlyph> glyphs;
    RealPoint end;
    Ink ink;
};

struct ImageEvent {
    const Clip* clip = nullptr;
    Matrix place; // its first row runs from 0, 0 to 1, 0, its last one ends at 1, 1
    std::shared_ptr<Cells> cells;
    Ink ink; // of masks
};

struct GradientEvent {
    const Clip* clip = nullptr;
    Matrix matrix;
    std::shared_ptr<const Value> shading;
    const Transfer* transfer = nullptr;
};

using PaintEvent = std::variant<FillEvent, StrokeEvent, TextEvent, ImageEvent, GradientEvent>;

// In memory, about.
size_t bytesOf(const Outline& path);
size_t bytesOf(const Value& value);
size_t bytesOf(const PaintEvent& event);

// Painted again and again: a glyph, or the tile of a pattern.
struct Cell {
    std::vector<PaintEvent> events;
    bool hasOwnColors = true; // else all of it takes the colour of what uses it
    double stepX = 0, stepY = 0;
    RealBox box;
    Matrix matrix;                         // of a pattern: where its steps lead
    std::shared_ptr<const Value> gradient; // in place of events
};

struct Glyph {
    Outline outline;
    RealBox bounds; // of the outline
    RealPoint advance;
    int character = -1;         // what it stands for; -1: nobody knows
    const Cell* cell = nullptr; // in place of the outline
};

class PaintListener {
public:
    virtual ~PaintListener() = default;
    // What the event points to lives as long as the reader that tells it.
    virtual void paint(PaintEvent event) = 0;
    virtual void usePaper(RealPoint size) = 0; // in points: of this page, if it has begun, and the next ones
    virtual void endPage() = 0;
};
