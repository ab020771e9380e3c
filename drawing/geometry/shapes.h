// Outlines from a frame: the four corners of a drawing object, in order, perhaps turned or distorted.
#pragma once

#include "drawing/geometry/outline.h"

enum CornerKind : uint32_t { cornerPlain = 1, cornerRound, cornerInvertedRound, cornerChamfer };

#pragma GCC visibility push(default)
extern "C" {

// The corner's size is the ratio of half the shortest side.
tagMEGAPPLINE* CreateMegaPPLineAsRectangle(const POINT* p1, const POINT* p2, const POINT* p3, const POINT* p4,
                                           unsigned kind, float ratio);
// The ellipse that touches the middles of the sides. With two different angles (radians) an arc of it, or a pie.
tagMEGAPPLINE* CreateMegaPPLineAsCircle(const POINT* p1, const POINT* p2, const POINT* p3, const POINT* p4, float start,
                                        float end, int open);
// The square around the centre that has the point in the middle of its side from q2 to q3.
void mrCountRectFromCenterAndAngle(const POINT* center, const POINT* point, POINT* q1, POINT* q2, POINT* q3, POINT* q4);

} // extern "C"

constexpr int frameEllipsePoints = 121;
// The frame's ellipse as points, for gradients: from the middle of the first side on, 30 steps to each quarter.
void SampleFrameEllipse(const POINT* corners, POINT* out);

// Where a point of the old frame comes to when the frame becomes the new one. Ratios have no sign, so a point outside
// the old frame is mirrored into it. On a flat frame it keeps its share of the length.
POINT MapPointBetweenFrames(const POINT* from, const POINT* to, const POINT* point);

// Where the lines between the middles of opposite sides meet; noPoint for a frame without a centre.
POINT frameCenter(const POINT* corners);

#pragma GCC visibility pop
