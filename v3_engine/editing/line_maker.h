// Draws lines: each click or drag goes on from where the last one ended, until the line is closed or a double click
// ends it. Then the next one can be drawn.
#pragma once

#include "v3_engine/editing/editor.h"

class CV3Polyline;

// Each link is an undo step of its own, so that one can be drawn again without the whole line.
class V3LineMaker final : public V3Editor {
public:
    V3LineMaker(CV3DocData& document, V3EditView& view)
        : V3Editor(document, view) {}

    bool Press(const V3Mouse& mouse) override;
    bool DoublePress(const V3Mouse&) override { return true; } // its release ends the line
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse&) const override { return StockCursor::Cross; }
    void Finish() override;

private:
    CV3Polyline* line() const; // null before it has its first link, and again when that was taken back
    void follow(const V3Mouse& mouse);
    void addLink();

    CV3Place place;
    std::optional<POINT> begun; // by a click, while there is no link yet
    POINT start = {}, end = {}; // of the link that is being drawn
    POINT pressed = {};         // pixels
    bool isDragging = false, isFirst = false;
};
