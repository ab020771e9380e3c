// Angles in steps of 15 degrees, and the control points on both sides of a node.
#pragma once

#include "platform/base/types.h"

class IVnxDocument;
struct SnapRules;

// The direction from q to p in degrees: 0 is left, 90 down, 180 right, 270 up.
double PointAngleDeg(POINT p, POINT q);
int RoundAngle15(double degrees); // rounds to a multiple of 15, from 0 to 345
// Rotates the point about the anchor to the nearest multiple of 15 degrees. Returns that angle, counted from +x towards
// -y.
int ConstrainAngle15(POINT anchor, POINT& point);
// Snaps the point. If constrained, its direction from the anchor is a multiple of 15 degrees.
POINT SnapWithAngleConstraint(IVnxDocument& document, const SnapRules& rules, POINT anchor, POINT point,
                              bool constrained);

// The control points of a curve that looks like a straight line.
void SplitInThirds(POINT a, POINT b, POINT& first, POINT& second);

enum class NodeKind { symmetric = 1, smooth, cusp }; // symmetric: both control points have the same distance
NodeKind ClassifyNodeSmoothness(POINT before, POINT node, POINT behind);
// Moves the control points so that the node becomes smooth. Their distances stay, or become the same if it is
// symmetric.
void MakeNodeSmooth(NodeKind kind, POINT node, POINT& before, POINT& behind);
// The new position of `control` after the control point on the other side was moved to `other`.
POINT MirrorControlPoint(NodeKind kind, POINT control, POINT node, POINT other);

void RefreshCursorAtPointer(); // makes the window below the pointer set its cursor again
