// Draws new polygons and stars by a drag from their centre to a corner.
#pragma once

#include "v3_engine/editing/editor.h"

class CV3PolygonShape;

class V3PolygonMaker : public V3Editor {
public:
    V3PolygonMaker(CV3DocData& document, V3EditView& view)
        : V3Editor(document, view) {}

    bool Press(const V3Mouse& mouse) override;
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse&) const override { return StockCursor::Cross; }

protected:
    virtual std::shared_ptr<CV3PolygonShape> Make() const; // with the default number of corners

private:
    std::shared_ptr<CV3PolygonShape> shape; // only while the button is pressed
};

class V3StarMaker final : public V3PolygonMaker {
public:
    using V3PolygonMaker::V3PolygonMaker;

private:
    std::shared_ptr<CV3PolygonShape> Make() const override;
};

// Draws a dotted outline with a cross at the centre.
void drawPolygon(HDC dc, const CV3Mapper& mapper, const CV3PolygonShape& shape, POINT center, POINT vertex);
