// Curves that were picked up from the page, to be taken away from others.
#pragma once

#include "common/drawing/selection.h"

class TakenShapes {
public:
    TakenShapes() = default;
    ~TakenShapes() { drop(); }
    TakenShapes(const TakenShapes&) = delete;

    bool take(IVnxSelection& from, int fromPage); // false: what is selected has no outlines
    HRESULT subtractFrom(IVnxSelection& selection, bool keepsSources) const;
    void drop();
    void draw(HDC dc, IVnxMapper& mapper) const;

    int page = -1; // on which they were; -1: there are none

private:
    Holder<IVnxSelection> owner;
    tagVNXTRANSPORTHEADER** records = nullptr;
    uint32_t count = 0;
};
