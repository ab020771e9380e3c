// What is seen of a curve's nodes while they are edited. Devices invert.
#pragma once

#include "drawing_tools/curves/node_drag.h"
#include "platform/graphics/gdi.h"

class IVnxMapper;

// All nodes. Of a single selected one also its control points and the segment that begins there, unless they move.
void PaintNodes(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, bool withControls);
// What a drag makes of the curve, or its frame, with the selected pen.
void PaintNodeDrag(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, const NodeDrag& drag);
