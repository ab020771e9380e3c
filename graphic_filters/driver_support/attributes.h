// The current attributes of lines, edges, areas, texts and markers, as set by attribute operations.
#pragma once

#include <optional>

#include "graphic_filters/driver_support/operation.h"

// A cap or arrowhead. It is `length` times as wide as the line, and `width` times as long as it is wide.
struct EndStyle {
    int style = 0;
    double length = 1, width = 1;
    bool operator==(const EndStyle&) const = default;
};

struct LineAttributes {
    int type = 1;
    double width = 0; // 0: a hairline
    ColorValue color;
    int join = 0;
    double miterLimit = 10; // for lines and edges
    EndStyle startCap, endCap, startArrow, endArrow;
};

struct EdgeAttributes {
    int type = 1;
    double width = 0;
    ColorValue color;
    int isVisible = 0;
    int join = 0;
};

struct GradientDefinition {
    int kind = 1; // 1 linear, 2 radial, 3 square, 4 conical
    double parameter = 1;
    int angle = 0; // tenths of a degree
    int pad = 0;   // percent
    int centerX = 50, centerY = 50, centerSwitch = 1;
    Stops stops{0, {0}, {ColorValue::rgb(RGB(0, 0, 0)), ColorValue::rgb(RGB(255, 255, 255))}};
};

struct FillAttributes {
    int interior = Interior::Hollow;
    ColorValue color;
    int hatch = 1, pattern = 1;
    int mode = 0; // 1 winding, 0 even-odd
    RealPoint reference;
    Points interpolation;
    GradientDefinition gradient;
};

struct MarkerAttributes {
    int type = 3;
    double size = 0;
    ColorValue color;
};

// Decorations of a text.
struct TextStyle {
    Setting decoration, shadow, outline;
    int script = 0;
    RealPoint reserve;
};

struct TextAttributes {
    int font = 1; // position in the font list, from 1
    int precision = 0;
    double expansion = 1, spacing = 0;
    ColorValue color;
    double height = 1; // of capital letters
    RealPoint up{0, 1}, along{1, 0};
    int path = 0;
    Alignment alignment;
    int characterSet = 0;
    TextStyle style;
};

// A piece of text with the attributes that were current when it came.
struct TextRun {
    TextPiece piece;
    TextAttributes attributes;
};

struct IndexRange {
    int lowest, highest;
    bool has(int value) const { return value >= lowest && value <= highest; }
};

class Attributes {
public:
    // Returns false if the operation sets no attribute. Values out of range are replaced by a default or ignored.
    bool apply(const Operation& operation);

    LineAttributes line;
    EdgeAttributes edge;
    FillAttributes fill;
    MarkerAttributes marker;
    TextAttributes text;
    int colorMode = 0;
    IndexRange hatches{-37, 6}, patterns{0, 32767}; // supported by the driver

private:
    bool applyNumber(Element element, int value);
    bool applyReal(Element element, double value);
    bool applyColor(Element element, const ColorValue& color);
    bool applySetting(Element element, const Setting& setting);
    bool applyGradient(const Operation& operation);
    bool applyEnds(Element element, const LineEnd& end);
};
