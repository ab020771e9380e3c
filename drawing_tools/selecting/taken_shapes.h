// Copies of outlines that the user has chosen for subtracting them from other shapes.
#pragma once

#include "common/drawing/selection.h"

class TakenShapes {
public:
    TakenShapes() = default;
    ~TakenShapes() { drop(); }
    TakenShapes(const TakenShapes&) = delete;

    bool take(IVnxSelection& from, int fromPage); // returns false if the selection has no outlines
    HRESULT subtractFrom(IVnxSelection& selection, bool keepsSources) const;
    void drop();
    void draw(HDC dc, IVnxMapper& mapper) const;

    int page = -1; // the page from which they were taken; -1: there are none

private:
    Holder<IVnxSelection> owner;
    tagVNXTRANSPORTHEADER** records = nullptr;
    uint32_t count = 0;
};
