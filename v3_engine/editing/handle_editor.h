// The base class of editors that change an object by its handles. Derived classes number the handles.
#pragma once

#include "v3_engine/editing/editor.h"

class V3HandleEditor : public V3Editor {
public:
    V3HandleEditor(CV3DocData& document, V3EditView& view, const CV3Place& place)
        : V3Editor(document, view, place.object)
        , place(place) {}

    void Start() override { document.selection.edited = CV3Selection::Edited::shape; }
    bool Press(const V3Mouse& mouse) final;
    void Move(const V3Mouse& mouse) final;
    void Release(const V3Mouse& mouse) final;
    void Drop() override;
    void OnChanging() override { Drop(); } // cancels the drag, since the object may be changed by something else
    StockCursor GetCursor(const V3Mouse& mouse) const override;

protected:
    virtual std::optional<int> FindHandle(POINT pixel) const = 0;
    virtual void Grab(int handle) = 0;
    virtual void Pull(const V3Mouse& mouse) = 0; // called when the pointer has moved noticeably since the press
    virtual void Apply() = 0;                    // stores the result of the last Pull()
    bool IsPulling() const { return hasMoved; }

    const CV3Place place;

private:
    std::optional<POINT> pressed; // pixels; only while a handle is being dragged
    bool hasMoved = false;
};
