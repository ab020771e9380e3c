// Maps between document units and the pixels of a view. The mapping consists of a zoom and two origins. Child mappers
// receive the changes of their parent, so that all views of a document have the same mapping. A mapper must be used by
// one thread only; other threads create children.
#pragma once

#include <vector>

#include "common/drawing/mapper.h"
#include "drawing/geometry/matrix.h"
#include "platform/base/guarded_list.h"
#include "platform/objects/component.h"

class XVnxMapper final : public Component<IVnxMapper> {
public:
    // view = (document - documentOrigin) * zoom + viewOrigin
    struct Mapping {
        tagTRANSFORMMATRIX2D forward, inverse;
        tagTRANSFORMMATRIX2D vector, inverseVector; // without translation
        double zoom = 1;                            // never 0
        POINT documentOrigin, viewOrigin;
    };

    XVnxMapper() = default;
    XVnxMapper(double zoom, POINT viewOrigin, POINT documentOrigin, int roundingStep, POINT roundingOrigin,
               bool readOnly);
    XVnxMapper(const Mapping& mapping, int roundingStep, POINT roundingOrigin, bool readOnly);
    ~XVnxMapper() override; // public since CMapper has one as a member, which is never released to 0

    // These functions also change all children. Zoom 0 becomes 1; rounding step 0 disables rounding.
    void SetMapping(double zoom, POINT viewOrigin, POINT documentOrigin, int roundingStep);
    void SetRoundingOrigin(POINT origin);

    void RegisterChild(XVnxMapper* child);
    void UnregisterChild(XVnxMapper* child);
    void Unregister();

    tagTRANSFORMMATRIX2D GetMatrix(const MapRoute& route) const;

    HRESULT CreateChildMapper(IVnxMapper** child, bool independent) override;
    HRESULT TransformPoints(const POINT* source, POINT* target, uint32_t count, const MapRoute& route = {}) override;
    HRESULT TransformPointsToFloat(const POINT* source, tagFPOINT* target, uint32_t count,
                                   const MapRoute& route = {}) override;
    HRESULT TransformRects(const RECT* source, RECT* target, uint32_t count, const MapRoute& route = {}) override;
    HRESULT TransformRectsToFloat(const RECT* source, tagFRECT* target, uint32_t count,
                                  const MapRoute& route = {}) override;
    HRESULT TransformMegaline(const tagMEGAPPLINE* source, tagMEGAPPLINE** copy, const MapRoute& route = {}) override;
    HRESULT TransformMegalineInplace(tagMEGAPPLINE* outline, const MapRoute& route = {}) override;
    HRESULT TransformMegalineToFloat(const tagMEGAPPLINE* source, tagFMEGAPPLINE** copy,
                                     const MapRoute& route = {}) override;
    HRESULT TransformFMegalineInplace(tagFMEGAPPLINE* outline, const MapRoute& route = {}) override;
    HRESULT FreeMegaline(tagMEGAPPLINE* copy) override;
    HRESULT FreeMegaline(tagFMEGAPPLINE* copy) override;
    HRESULT ScaleCoordinates(const int32_t* source, int32_t* target, uint32_t count, uint32_t flags) override;
    HRESULT ScaleCoordinatesToFloat(const int32_t* source, float* target, uint32_t count, uint32_t flags) override;
    HRESULT RoundPoint(const POINT* in, POINT* out, POINT* delta, bool roundX, bool roundY) override;
    HRESULT GetRoundingOrigin(POINT* origin) override;
    // Changes only the matrix from the document to the view. The inverse and the origins don't change until the next
    // SetMapping().
    HRESULT ModifyMapping(const Matrix* before, const Matrix* after, const POINT* documentShift, const POINT* viewShift,
                          float factor) override;
    HRESULT SaveRestoreState(bool push) override;

private:
    Mapping mapping;
    int roundingStep = 1;
    POINT roundingOrigin;
    const bool readOnly = false;
    std::vector<Mapping> saved;
    XVnxMapper* parent = nullptr;
    CFlagList<XVnxMapper*> children;
};
