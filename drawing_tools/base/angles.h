// Directions in steps of 15 degrees, and control points on both sides of a node.
#pragma once

#include "platform/base/types.h"

class IVnxDocument;
struct SnapRules;

// From q to p: 0 to the left, 90 down, 180 to the right, 270 up.
double PointAngleDeg(POINT p, POINT q);
int RoundAngle15(double degrees); // 0 to 345
// Turns the point around the anchor to the nearest step, counted from +x towards -y, which it tells.
int ConstrainAngle15(POINT anchor, POINT& point);
// Snaps the point; constrained, it also stays in a direction from the anchor.
POINT SnapWithAngleConstraint(IVnxDocument& document, const SnapRules& rules, POINT anchor, POINT point,
                              bool constrained);

void SplitInThirds(POINT a, POINT b, POINT& first, POINT& second); // control points of a straight curve

enum class NodeKind { symmetric = 1, smooth, cusp }; // symmetric: both handles are equally long
NodeKind ClassifyNodeSmoothness(POINT before, POINT node, POINT behind);
// The control points that the node gets then; they keep their lengths, or share them.
void MakeNodeSmooth(NodeKind kind, POINT node, POINT& before, POINT& behind);
// Where a control point goes when the other one was moved.
POINT MirrorControlPoint(NodeKind kind, POINT control, POINT node, POINT other);

void RefreshCursorAtPointer(); // the window under the mouse sets it anew
