// Draws the nodes of a curve while they are edited. The device inverts.
#pragma once

#include "drawing_tools/curves/node_drag.h"
#include "platform/graphics/gdi.h"

class IVnxMapper;

// Draws all nodes. withControls: if only one node is selected, also its control points and the segment that begins
// there.
void PaintNodes(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, bool withControls);
// Draws the nodes of a path that is still being drawn, and the control points of the last node; withNextCurve: also the
// one for the next segment.
void PaintUnfinished(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, bool withNextCurve);
// Draws the changed segments during a drag, or the selection frame, with the current pen.
void PaintNodeDrag(HDC dc, IVnxMapper& mapper, const CCurveNodeList& nodes, const NodeDrag& drag);
