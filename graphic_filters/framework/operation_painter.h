// Draws operations on a device context. On a recording one it makes pages of what an import filter performs; on any
// other it lets export filters see a picture as pixels.
#pragma once

#include <map>

#include "graphic_filters/driver_support/attributes.h"
#include "graphic_filters/driver_support/outline_gatherer.h"
#include "platform/classes/gdi_objects.h"

// From the operations' units, with y upwards, to those of the context.
struct PaintPlace {
    double scaleX = 1, scaleY = -1;
    double left = 0, top = 0; // where the operations' origin lies

    double x(double value) const { return left + value * scaleX; }
    double y(double value) const { return top + value * scaleY; }
    POINT point(const RealPoint& point) const;
    double length(double units) const; // whatever its direction
};

class OperationPainter : public OperationDevice {
public:
    // The context is the caller's. Its clip is this object's until the end.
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
    double miterLimit = 10; // that the context has
    CBrush brush;
    CFont font;
    Names fonts;
    std::vector<ColorValue> colors;
    std::map<int, std::vector<double>> dashes; // by their line type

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
    std::vector<TextRun> texts; // of one line, until its last piece comes

    Cells band; // the picture that comes in bands
    bool takesBands = false;
};
