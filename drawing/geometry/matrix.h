// Affine transforms: x' = m11 x + m21 y + dx, y' = m12 x + m22 y + dy. Positive angles rotate from +x towards -y.
#pragma once

#include "drawing/geometry/outline.h"
#include "platform/geometry/matrix.h"

class IVnxMapper;

#pragma GCC visibility push(default)
extern "C" {

// These functions write the matrix and its inverse; each may be null. Where the parameter is named `unused`, no inverse
// is written.
tagTRANSFORMMATRIX2D* mtMakeIdentityMatrix(tagTRANSFORMMATRIX2D* matrix);
void mtMakeOffsetMatrix(tagTRANSFORMMATRIX2D* matrix, tagTRANSFORMMATRIX2D* inverse, int dx, int dy);
void mtMakeRotationMatrix(tagTRANSFORMMATRIX2D* matrix, tagTRANSFORMMATRIX2D* inverse, int cx, int cy, double degrees);
void mtMakeRotationMatrixRad(tagTRANSFORMMATRIX2D* matrix, tagTRANSFORMMATRIX2D* inverse, int cx, int cy, double angle);
void mtMakeScaleMatrix(tagTRANSFORMMATRIX2D* matrix, tagTRANSFORMMATRIX2D* inverse, int cx, int cy, double sx,
                       double sy);
tagTRANSFORMMATRIX2D* mtMakeSkewMatrix(tagTRANSFORMMATRIX2D* matrix, tagTRANSFORMMATRIX2D* unused, double kx, double ky,
                                       int cx, int cy);
// Reflects in the line through the two points.
void mtMakeMirrorMatrix(tagTRANSFORMMATRIX2D* matrix, tagTRANSFORMMATRIX2D* unused, int x1, int y1, int x2, int y2);
// Maps one rectangle onto the other without reflection.
void mtMakeRectTrnMatrix(tagTRANSFORMMATRIX2D* matrix, tagTRANSFORMMATRIX2D* inverse, const RECT& from, const RECT& to);
// Rotates around p0 and scales in the direction p0-p1, so that p1 is mapped to p2.
void mtMakeLineScaleMatrix(tagTRANSFORMMATRIX2D* matrix, tagTRANSFORMMATRIX2D* unused, const POINT& p0, const POINT& p1,
                           const POINT& p2);

// Applies `first`, then `second`. The result must be a different object.
void mtCombineTransformMatrix2D(tagTRANSFORMMATRIX2D* result, const tagTRANSFORMMATRIX2D* first,
                                const tagTRANSFORMMATRIX2D* second);
double mtGetAngleRad(int x1, int y1, int x2, int y2);

// Rounds coordinates by adding 0.5 and truncating, so negative ones may change by one: the identity maps -5 to -4.
// Source and target must differ, except for the Inplace functions.
HRESULT mtTransformPoint(const POINT* source, POINT* target, uint32_t count, const tagTRANSFORMMATRIX2D* matrix);
HRESULT mtTransformPointInplace(POINT* points, uint32_t count, const tagTRANSFORMMATRIX2D* matrix);
// Maps two corners of each rectangle, so a rotation may exchange left and right or top and bottom.
HRESULT mtTransformRect(const RECT* source, RECT* target, uint32_t count, const tagTRANSFORMMATRIX2D* matrix);
HRESULT mtTransformMegalineInplace(tagMEGAPPLINE* outline, const tagTRANSFORMMATRIX2D* matrix);

tagMEGAPPLINE* mtDuplicateMegaline(const tagMEGAPPLINE* outline);
tagFMEGAPPLINE* mtDuplicateMegalineFF(const tagFMEGAPPLINE* outline);
void mtFreeMegaline(tagMEGAPPLINE* outline);

} // extern "C"

// Scales by k and maps b to a.
void mtMakeZoomMatrix(tagTRANSFORMMATRIX2D* matrix, tagTRANSFORMMATRIX2D* inverse, double k, int ax, int ay, int bx,
                      int by);
// Scales in the direction from p0 to p1, by a factor or until p1 has that distance from p0.
void mtMakeLineFactorMatrix(tagTRANSFORMMATRIX2D* matrix, const POINT& p0, const POINT& p1, float factor);
void mtMakeLineLengthMatrix(tagTRANSFORMMATRIX2D* matrix, const POINT& p0, const POINT& p1, int length);

// Returns 0 and doesn't write the result if there is no inverse.
int mtInvertMatrix(tagTRANSFORMMATRIX2D* inverse, const tagTRANSFORMMATRIX2D* matrix);
// Whether the matrix maps shapes to almost a line.
int mtIsDegenerateMatrix(const tagTRANSFORMMATRIX2D* matrix);
// Whether horizontal and vertical edges remain horizontal or vertical.
int mtIsMapperRectilinear(IVnxMapper* mapper);

HRESULT mtTransformPointToFloat(const POINT* source, tagFPOINT* target, uint32_t count,
                                const tagTRANSFORMMATRIX2D* matrix);
HRESULT mtTransformRectInplace(RECT* rects, uint32_t count, const tagTRANSFORMMATRIX2D* matrix);
HRESULT mtTransformRectToFloat(const RECT* source, tagFRECT* target, uint32_t count,
                               const tagTRANSFORMMATRIX2D* matrix);
HRESULT mtTransformFMegalineInplace(tagFMEGAPPLINE* outline, const tagTRANSFORMMATRIX2D* matrix);
// Return new outlines. *copy is null on failure.
HRESULT DuplicateMegaPPLine(const tagMEGAPPLINE* source, tagMEGAPPLINE** copy, const tagTRANSFORMMATRIX2D* matrix);
HRESULT mtTransformMegalineToFloat(const tagMEGAPPLINE* source, tagFMEGAPPLINE** copy,
                                   const tagTRANSFORMMATRIX2D* matrix);

#pragma GCC visibility pop
