// What a PostScript document paints. Places are in points, with y upwards, unless a cell holds them.
#pragma once

#include <memory>
#include <unordered_map>
#include <variant>
#include <vector>

#include "graphic_filters/import/psimport/event_line.h"

struct Ink {
    ColorValue color;
    int pattern = 0; // the cell or gradient that paints in place of the colour; 0: none
};

// Cuts everything outside of it off, and what its parent does.
struct Clip {
    Path path;
    bool isEvenOdd = false;
    int parent = 0; // 0: none
    Bounds bounds;  // with the parents'
};

struct FillEvent {
    Path path;
    bool isEvenOdd = false;
    int clip = 0;
    Ink ink;
};

struct StrokeEvent {
    Path path;
    int clip = 0;
    double width = 1;
    int cap = 0, join = 0; // PostScript and the operations count them alike
    Affine pen;            // what the width goes through
    double dashOffset = 0;
    std::vector<double> dashes; // lengths of lines and gaps
    Ink ink;
};

struct Spacing {
    Affine units;
    // To each advance, and to that of one character.
    double x = 0, y = 0, characterX = 0, characterY = 0;
    int character = -1;
    // Or in place of the advances: 1 x, 2 y, 3 both in turn.
    int which = 0;
    std::vector<double> moves;
};

struct TextEvent {
    int font = 0;
    int clip = 0;
    Bytes codes;
    Affine matrix; // from the font's own units
    Spacing spacing;
    Ink ink;
};

struct ImageEvent {
    int clip = 0;
    Affine place; // of the cells: the first one lies between 0, 0 and 1, 1
    std::shared_ptr<const Cells> cells;
    Ink ink; // of masks
};

struct GradientEvent {
    int clip = 0;
    Affine matrix;
    std::shared_ptr<const Value> shading;
};

using PaintEvent = std::variant<FillEvent, StrokeEvent, TextEvent, ImageEvent, GradientEvent>;

// Painted again and again: a glyph, or the tile of a pattern.
struct Cell {
    std::vector<PaintEvent> events;
    bool hasOwnColors = true; // else all of it takes the colour of what uses it
    double stepX = 0, stepY = 0;
    Bounds box;
    Affine matrix;                         // of a pattern: where its steps lead
    std::shared_ptr<const Value> gradient; // in place of events
};

struct Glyph {
    Path outline; // in units of the font
    RealPoint advance;
    int character = -1;               // what it stands for; -1: nobody knows
    std::shared_ptr<const Cell> cell; // in place of the outline
};

struct Font {
    int type = 1;
    double units = 1000;    // to those of the font's matrix
    bool isLatin = false;   // A to Z stand where ASCII has them
    double strokeWidth = 0; // its glyphs are outlined with such lines; 0: filled
    std::string name;
    std::unordered_map<int, Glyph> glyphs; // by their codes
};

// What paint events name by numbers.
struct PaintTables {
    std::unordered_map<int, Clip> clips;
    std::unordered_map<int, Font> fonts;
    std::unordered_map<int, std::shared_ptr<const Cell>> patterns;
};

class PaintListener {
public:
    virtual ~PaintListener() = default;
    virtual void paint(const PaintEvent& event, const PaintTables& tables) = 0;
    virtual void endPage(double width, double height) = 0;
};
