// A matrix that is built step by step, and series of such matrices for copies in a grid or along a curve.
#pragma once

#include "drawing/geometry/matrix.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

// Each step is applied after the previous ones.
class IVnxTransformPath : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE467, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT GetMatrix(tagTRANSFORMMATRIX2D** matrix) = 0; // returns the matrix itself, not a copy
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

// Returns a transform for each copy, relative to the position of the previous copy.
class IVnxTransformPathEnum : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE468, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT Next(IVnxTransformPath** path) = 0; // S_FALSE after the last one
    virtual HRESULT Reset() = 0; // restarts at the first copy; its transform is relative to the last returned position
    virtual HRESULT GetCount(int32_t* count) = 0;
};

// Copies in rows and columns. The source is the first cell, for which no transform is returned.
extern "C" HRESULT mtGetArrayCopyTransformPath(IVnxTransformPathEnum** out, int columns, int rows, int stepX,
                                               int stepY);

// Uses the caller's matrix, which must outlive the object, or its own if null. It is set to the identity.
HRESULT CreateTransformPath(IVnxTransformPath** out, tagTRANSFORMMATRIX2D* matrix);
HRESULT CreateEmptyTransformPath(IVnxTransformPath** out);

// Copies at equal distances along the first polyline. `start` is the current position of the source. If `rotate` is
// set, copies follow the direction of the curve; `halfTurn`: the source counts as rotated by 180 degrees.
HRESULT CreateCurveTransformPathEnum(IVnxTransformPathEnum** out, POINT start, int count, bool rotate, bool halfTurn,
                                     const tagMEGAPPLINE* outline);

#pragma GCC visibility pop
