// Clips imported outlines. Coordinates are converted from pixels of the recording context into document units.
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
    enum Kind { Area, Line }; // Line: parts on the edge of a clip are kept
    OutlineHolder cut(OutlineHolder outline, const DrawnClips& clips, Kind kind); // returns null if nothing remains
    bool showAll(const RECT& box, const DrawnClips& clips);

private:
    using Clip = std::shared_ptr<const DrawnClip>;
    const tagMEGAPPLINE* shapeOf(const Clip& clip, Kind kind);

    const RECT target;
    const double scale; // document units per pixel
    std::map<std::pair<Clip, Kind>, OutlineHolder> shapes;
};

RECT boxOf(const tagMEGAPPLINE& outline);
// Returns the area that the winding rule fills, as an outline for the even-odd rule. Null if the outline needs no
// change.
OutlineHolder fullAreaOf(const tagMEGAPPLINE& outline);
OutlineHolder outlineOf(const RECT& box);
