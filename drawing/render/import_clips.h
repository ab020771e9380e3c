// Cuts imported outlines by the clips of their drawing. Places are pixels of the recording context on one side,
// document units on the other.
#pragma once

#include <map>

#include "drawing/geometry/outline.h"
#include "platform/graphics/metafiles/outline_recorder.h"

class ImportClips {
public:
    ImportClips(const RECT& target, double scale)
        : target(target)
        , scale(scale) {}

    POINT place(RealPoint point) const;
    double length(double pixels) const { return pixels * scale; }
    OutlineHolder outlineOf(const Outline& drawn) const;
    enum Kind { Area, Line }; // where lines run along a clip's edge, they stay
    OutlineHolder cut(OutlineHolder outline, const DrawnClips& clips, Kind kind); // null: nothing is left
    bool showAll(const RECT& box, const DrawnClips& clips);

private:
    using Clip = std::shared_ptr<const DrawnClip>;
    const tagMEGAPPLINE* shapeOf(const Clip& clip, Kind kind);

    const RECT target;
    const double scale; // document units for a pixel
    std::map<std::pair<Clip, Kind>, OutlineHolder> shapes;
};

RECT boxOf(const tagMEGAPPLINE& outline);
// What the winding rule fills. Null where outlines in drawings, which have holes in each other, are the same.
OutlineHolder fullAreaOf(const tagMEGAPPLINE& outline);
OutlineHolder outlineOf(const RECT& box);
