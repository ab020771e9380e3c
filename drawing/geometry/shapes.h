// Outlines made from a frame: the four corners of a drawing object, in order. It may be rotated or distorted.
#pragma once

#include "drawing/geometry/outline.h"

enum CornerKind : uint32_t { cornerPlain = 1, cornerRound, cornerInvertedRound, cornerChamfer };

#pragma GCC visibility push(default)
extern "C" {

// The corner's size is relative to half the shortest side.
tagMEGAPPLINE* CreateMegaPPLineAsRectangle(const POINT* p1, const POINT* p2, const POINT* p3, const POINT* p4,
                                           unsigned kind, float ratio);
// The ellipse that touches the centres of the sides. If the angles (radians) differ, an arc of it or a pie.
tagMEGAPPLINE* CreateMegaPPLineAsCircle(const POINT* p1, const POINT* p2, const POINT* p3, const POINT* p4, float start,
                                        float end, int open);
// Returns the square around `center` for which `point` is the centre of the side from q2 to q3.
void mrCountRectFromCenterAndAngle(const POINT* center, const POINT* point, POINT* q1, POINT* q2, POINT* q3, POINT* q4);

} // extern "C"

constexpr int frameEllipsePoints = 121;
// The frame's ellipse as points, for gradients. It starts at the centre of the first side and has 30 steps per quarter.
void SampleFrameEllipse(const POINT* corners, POINT* out);

// Maps a point along with a frame that changes. Relative positions have no sign, so points outside of the old frame are
// reflected into it. In a frame without an area a point keeps its relative position on the line.
POINT MapPointBetweenFrames(const POINT* from, const POINT* to, const POINT* point);

// The intersection of the lines between the centres of opposite sides, or noPoint if there is none.
POINT frameCenter(const POINT* corners);

#pragma GCC visibility pop
