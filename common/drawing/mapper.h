// Converts between document units (1/25400 inch) and the pixels of a view.
#pragma once

#include "platform/geometry/matrix.h"
#include "platform/objects/unknown.h"

struct tagFMEGAPPLINE;
struct tagFPOINT;
struct tagFRECT;
struct tagMEGAPPLINE;

// The direction and options of a conversion; by default from the document to the view.
struct MapRoute {
    uint32_t flags = 0;                           // IVnxMapper::Flags
    const tagTRANSFORMMATRIX2D* before = nullptr; // applied before the conversion
    const tagTRANSFORMMATRIX2D* after = nullptr;
};

#pragma GCC visibility push(default)

class IVnxMapper : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE461, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    using Matrix = tagTRANSFORMMATRIX2D;
    enum Flags : uint32_t {
        toDocument = 1,     // otherwise from the document to the view
        vectors = 2,        // for vectors: ignores the origins
        boundingBox = 4,    // only for the first rectangle: returns the bounding box of its four converted corners
        enlarge = 8,        // with toDocument: enlarges the first rectangle by 1 on each side
        firstIsY = 0x10,    // for coordinates: the first value is a y, otherwise an x
        alternateXY = 0x20, // for coordinates: x and y alternate
    };
    virtual HRESULT CreateChildMapper(IVnxMapper** child, bool independent) = 0;
    // Source and target may be the same array.
    virtual HRESULT TransformPoints(const POINT* source, POINT* target, uint32_t count, const MapRoute& route = {}) = 0;
    virtual HRESULT TransformPointsToFloat(const POINT* source, tagFPOINT* target, uint32_t count,
                                           const MapRoute& route = {}) = 0;
    virtual HRESULT TransformRects(const RECT* source, RECT* target, uint32_t count, const MapRoute& route = {}) = 0;
    virtual HRESULT TransformRectsToFloat(const RECT* source, tagFRECT* target, uint32_t count,
                                          const MapRoute& route = {}) = 0;
    // Free the copy with FreeMegaline().
    virtual HRESULT TransformMegaline(const tagMEGAPPLINE* source, tagMEGAPPLINE** copy,
                                      const MapRoute& route = {}) = 0;
    virtual HRESULT TransformMegalineInplace(tagMEGAPPLINE* outline, const MapRoute& route = {}) = 0;
    virtual HRESULT TransformMegalineToFloat(const tagMEGAPPLINE* source, tagFMEGAPPLINE** copy,
                                             const MapRoute& route = {}) = 0;
    virtual HRESULT TransformFMegalineInplace(tagFMEGAPPLINE* outline, const MapRoute& route = {}) = 0;
    virtual HRESULT FreeMegaline(tagMEGAPPLINE* copy) = 0;
    virtual HRESULT FreeMegaline(tagFMEGAPPLINE* copy) = 0;
    virtual HRESULT ScaleCoordinates(const int32_t* source, int32_t* target, uint32_t count, uint32_t flags) = 0;
    virtual HRESULT ScaleCoordinatesToFloat(const int32_t* source, float* target, uint32_t count, uint32_t flags) = 0;
    // Moves the point to the next higher step of the rounding grid, even if it lies on a step. S_FALSE: there is no
    // grid, or neither coordinate is to be rounded.
    virtual HRESULT RoundPoint(const POINT* in, POINT* out, POINT* delta, bool roundX, bool roundY) = 0;
    virtual HRESULT GetRoundingOrigin(POINT* origin) = 0;
    // The origin of the rulers. IVnxUnit needs it to convert coordinates to displayed values.
    HRESULT GetSheetUnit(POINT* origin) { return GetRoundingOrigin(origin); }
    virtual HRESULT ModifyMapping(const Matrix* before, const Matrix* after, const POINT* documentShift,
                                  const POINT* viewShift, float factor) = 0;
    virtual HRESULT SaveRestoreState(bool push) = 0;
};

#pragma GCC visibility pop
