// The base class of editors that draw new objects with a frame. The user drags from corner to corner, with Shift from
// the centre, with Ctrl in fixed proportions. Derive from it for another kind of object, and add a row to editors.cpp.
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
    // The frame begins with the corner where the drag started, which may be any of the four. Null: no object is
    // created.
    virtual std::shared_ptr<CV3Object> Make(const Frame& frame) = 0;
    virtual std::shared_ptr<CV3Object> MakeAt(POINT) { return nullptr; } // called for a click without a drag
    virtual double GetProportion() const { return 1; }                   // width / height, for drags with Ctrl
    // Called when the object is on the page and selected. Afterwards the next one can be drawn, unless this starts
    // another editor.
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
    std::optional<Pull> pull; // only while the button is pressed
};
