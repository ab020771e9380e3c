// Draws operations on a device context. PictureRecorder makes pages with it, on a recording context; export filters use
// it to draw pages as pixels.
#pragma once

#include <map>

#include "graphic_filters/driver_support/attributes.h"
#include "graphic_filters/driver_support/outline_gatherer.h"
#include "platform/classes/gdi_objects.h"

// Maps the operations' units, with y upwards, to those of the context.
struct PaintPlace {
    double scaleX = 1, scaleY = -1;
    double left = 0, top = 0; // the position of the operations' origin

    double x(double value) const { return left + value * scaleX; }
    double y(double value) const { return top + value * scaleY; }
    POINT point(const RealPoint& point) const;
    double length(double units) const; // regardless of its direction
};

class OperationPainter : public OperationDevice {
public:
    // The caller keeps the ownership of the context, but must leave its clip region to this object.
    OperationPainter(HDC dc, const PaintPlace& place);
    int perform(const Operation& operation) override;

private:
    enum class Paint { Line, Area };
    void drawShape(const Operation& operation);
    void draw(const Outline& outline, Paint paint);
    bool drawSimple(const Outline& outline, Paint paint);
    void layPath(const Outline& outline);
    void drawGradient(const Outline& outline);
    std::vector<POINT> pointsOf(const Outline::Contour& contour) const;
    void selectPen(Paint paint);
    void selectBrush();
    void useClip();
    bool applyStructure(const Operation& operation);
    void drawMarkers(const Points& points);

    void beginBands(const Shape& shape);
    void takeBand(const Cells& cells);
    void endBands();
    void drawCells(const Cells& cells);

    struct TextFrame;
    TextFrame textFrame() const;
    void selectFont(const TextAttributes& text, const TextFrame& frame);
    std::vector<double> stepsOf(const TextPiece& piece, const TextAttributes& text);
    void takeText(const TextPiece& piece, bool isFirst);
    void drawTexts();
    void drawUnusualPath(const TextFrame& frame, const RealPoint& start, double right, double high);

    COLORREF colorOf(const ColorValue& color) const;

    HDC dc;
    const PaintPlace place;
    Attributes attributes;
    CPen pen;
    double miterLimit = 10; // currently set in the context
    CBrush brush;
    CFont font;
    Names fonts;
    std::vector<ColorValue> colors;
    std::map<int, std::vector<double>> dashes; // by line type

    enum class Gathers { Nothing, Figure, Line, Region } gathers = Gathers::Nothing;
    OutlineGatherer gathered;
    int region = 0;
    struct ClipRegion {
        Outline outline;
        bool isWinding = false, isUsed = false;
    };
    std::map<int, ClipRegion> regions;
    Points clipRectangle;
    bool clipsRectangle = false;

    struct TextRun {
        TextPiece piece;
        TextAttributes attributes;
        std::vector<double> steps = {};
    };
    std::vector<TextRun> texts; // the pieces of the current text

    Cells band; // the picture whose parts are coming (Shape::BeginBands)
    bool takesBands = false;
};
