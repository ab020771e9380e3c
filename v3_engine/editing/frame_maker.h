// Draws new objects that have a frame: it is pulled open from corner to corner, with Shift from its middle, with Ctrl
// as a square. Derive from it for a kind of object, and give it a row in editors.cpp.
#pragma once

#include "v3_engine/editing/editor.h"
#include "v3_engine/geometry/node_path.h"

class V3FrameMaker : public V3Editor {
public:
    V3FrameMaker(CV3DocData& document, V3EditView& view)
        : V3Editor(document, view) {}

    bool Press(const V3Mouse& mouse) final;
    void Move(const V3Mouse& mouse) final;
    void Release(const V3Mouse& mouse) final;
    void Drop() final;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse&) const override { return StockCursor::Cross; }

protected:
    // The frame begins with the corner where it was pulled from, which may be any. Null: nothing comes of it.
    virtual std::shared_ptr<CV3Object> Make(const Frame& frame) = 0;
    virtual std::shared_ptr<CV3Object> MakeAt(POINT) { return nullptr; } // somebody has only clicked
    virtual double GetProportion() const { return 1; }                   // width to height, with Ctrl
    // It is on the page and selected. The next one can be drawn, unless somebody else is to edit from here on.
    virtual void OnMade(const CV3Place&) {}
    virtual NodePath GetOutline(const Frame& pixels) const { return rectanglePath(pixels); }
    virtual void ShowSize(SIZE size) const;
    void ClearSize() const;

private:
    void pullTo(const V3Mouse& mouse);
    bool isTooSmall() const;

    struct Pull {
        POINT start, end; // opposite corners
        POINT center;
        bool isFromCenter = false;
    };
    std::optional<Pull> pull; // while the button is down
};
