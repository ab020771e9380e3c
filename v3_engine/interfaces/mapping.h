// Converts between pixels and the coordinates of a part of the document that is fitted into the middle of a rectangle.
#pragma once

#include "platform/geometry/real_point.h"
#include "platform/objects/unknown.h"
#include "v3_engine/geometry/mapper.h"

class IV3Mapping : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2618, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr IID otherIid = iid;
    // Depending on toDocument, computes one of the two positions from the other.
    virtual HRESULT MapPoint(const RECT* deviceRect, const RulerRect* documentRect, POINT* point,
                             RealPoint* documentPoint, BOOL toDocument) = 0;
    virtual HRESULT MapRect(const RECT* deviceRect, const RulerRect* documentRect, RECT* rect,
                            RulerRect* documentRectOut, BOOL toDocument) = 0;
    virtual HRESULT MapSize(const RECT* deviceRect, const RulerRect* documentRect, SIZE* size, RealPoint* documentSize,
                            BOOL toDocument) = 0;
};
