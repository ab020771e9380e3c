// Draws lines. Each click or drag adds a link to the end of the line, until the line is closed or a double click ends
// it. Then the next line can be drawn.
#pragma once

#include "v3_engine/editing/editor.h"

class CV3Polyline;

// Each link is an undo step of its own, so that the last one can be undone without the whole line.
class V3LineMaker final : public V3Editor {
public:
    V3LineMaker(CV3DocData& document, V3EditView& view)
        : V3Editor(document, view) {}

    bool Press(const V3Mouse& mouse) override;
    bool DoublePress(const V3Mouse&) override { return true; } // the release that follows ends the line
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse&) const override { return StockCursor::Cross; }
    void Finish() override;

private:
    CV3Polyline* line() const; // null until the first link was drawn, and if that was undone
    void follow(const V3Mouse& mouse);
    void addLink();

    CV3Place place;
    std::optional<POINT> begun; // the place of a first click, until there is a link
    POINT start = {}, end = {}; // of the link that is being drawn
    POINT pressed = {};         // pixels
    bool isDragging = false, isFirst = false;
};
