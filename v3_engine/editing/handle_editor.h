// The base of those who change something by its handles, which are found by numbers of their own.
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
    void OnChanging() override { Drop(); } // whoever else changes the document has the last word
    StockCursor GetCursor(const V3Mouse& mouse) const override;

protected:
    virtual std::optional<int> FindHandle(POINT pixel) const = 0;
    virtual void Grab(int handle) = 0;
    virtual void Pull(const V3Mouse& mouse) = 0; // only once the mouse has really moved
    virtual void Apply() = 0;                    // what the last pull showed
    bool IsPulling() const { return hasMoved; }

    const CV3Place place;

private:
    std::optional<POINT> pressed; // pixels, while a handle is held
    bool hasMoved = false;
};
