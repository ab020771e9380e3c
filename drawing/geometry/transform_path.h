// A matrix that grows step by step, and series of them for copies in a grid or along a curve.
#pragma once

#include "drawing/geometry/matrix.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

// Every step acts after those before it.
class IVnxTransformPath : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE467, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT GetMatrix(tagTRANSFORMMATRIX2D** matrix) = 0; // the live one, no copy
    virtual HRESULT SetMatrix(const tagTRANSFORMMATRIX2D* matrix) = 0;
    virtual HRESULT Reset() = 0;
    virtual HRESULT Translate(double dx, double dy) = 0;
    virtual HRESULT Rotate(double degrees) = 0;
    virtual HRESULT RotateRad(double angle) = 0;
    virtual HRESULT Scale(double sx, double sy) = 0;
    virtual HRESULT Skew(double degreesX, double degreesY) = 0;
    virtual HRESULT SkewRad(double angleX, double angleY) = 0;
    virtual HRESULT Multiply(const tagTRANSFORMMATRIX2D* matrix) = 0;
};

// One transform for each copy, from the place of the copy before it.
class IVnxTransformPathEnum : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE468, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT Next(IVnxTransformPath** path) = 0; // S_FALSE after the last
    virtual HRESULT Reset() = 0;                        // starts again, going on from the last place
    virtual HRESULT GetCount(int32_t* count) = 0;
};

// Copies in rows and columns; the source itself is the first of them.
extern "C" HRESULT mtGetArrayCopyTransformPath(IVnxTransformPathEnum** out, int columns, int rows, int stepX,
                                               int stepY);

// Works on the caller's matrix, which must outlive it, or on one of its own. Starts with the identity.
HRESULT CreateTransformPath(IVnxTransformPath** out, tagTRANSFORMMATRIX2D* matrix);
HRESULT CreateEmptyTransformPath(IVnxTransformPath** out);

// Copies spread evenly along the first polyline, from the start point on. They turn with the curve when rotate is set;
// with halfTurn the source counts as turned by 180 degrees.
HRESULT CreateCurveTransformPathEnum(IVnxTransformPathEnum** out, POINT start, int count, bool rotate, bool halfTurn,
                                     const tagMEGAPPLINE* outline);

#pragma GCC visibility pop
