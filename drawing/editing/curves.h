// Curves made from the outlines of other objects.
#pragma once

#include <optional>

#include "drawing/document/draw_object.h"
#include "drawing/document/object_data.h"

class IVnxDocument;

std::optional<StyledShape> curveOf(const CCustomObject& object); // empty: it has no curve
// Without styles; empty: the record is damaged or contains no curve.
std::optional<StyledShape> curveOf(const tagVNXTRANSPORTHEADER& record);

// Adds a new object with this outline and these styles next to `where`. If `where` has no node, it is added at the end
// of the layer.
HRESULT createCurve(IVnxDocument& document, const StyledShape& shape, const tagOBJECTDATA& where, int place,
                    tagOBJECTDATA* out);

StyledShape lineBetween(POINT from, POINT to); // has no styles, so it is invisible
HRESULT reverseCurve(IVnxDrawObject& curve);
