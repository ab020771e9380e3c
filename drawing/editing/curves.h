// Curves made of the outlines of other objects.
#pragma once

#include <optional>

#include "drawing/document/draw_object.h"
#include "drawing/document/object_data.h"

class IVnxDocument;

std::optional<StyledShape> curveOf(const CCustomObject& object);         // empty: it can't give one
std::optional<StyledShape> curveOf(const tagVNXTRANSPORTHEADER& record); // without styles; empty: it is damaged or none

// A new object that looks so, next to the place; a place without a node is the layer's end.
HRESULT createCurve(IVnxDocument& document, const StyledShape& shape, const tagOBJECTDATA& where, int place,
                    tagOBJECTDATA* out);

StyledShape lineBetween(POINT from, POINT to); // without styles, so that nobody sees it
HRESULT reverseCurve(IVnxDrawObject& curve);
