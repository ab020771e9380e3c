// What is seen of a curve's nodes while they are edited. Devices invert.
#pragma once

#include "drawing_tools/curves/node_drag.h"
#include "platform/graphics/gdi.h"

class IVnxMapper;

// All nodes. Of a single selected one also its control points and the segment that begins there, unless they move.
void PaintNodes(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, bool withControls);
// A path that is still drawn, and the tangents at its last node; with that of a next curve.
void PaintUnfinished(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, bool withNextCurve);
// What a drag makes of the curve, or its frame, with the selected pen.
void PaintNodeDrag(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, const NodeDrag& drag);
