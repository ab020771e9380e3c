// The common part of drivers for page languages: the extent and colours of the page, figures and regions, which are
// joined from several operations, and nested clips.
#pragma once

#include <map>

#include "graphic_filters/driver_support/outline_gatherer.h"
#include "graphic_filters/driver_support/vector_driver.h"
#include "graphic_filters/geometry/colors.h"
#include "graphic_filters/geometry/transform.h"

class PageDriver : public VectorDriver {
protected:
    virtual ColorTranslation colors() const = 0;
    virtual bool isWinding() const = 0; // the fill rule; false: even-odd
    virtual void paintFigure(const Outline& outline) = 0;
    virtual void clipTo(int index) = 0; // clips to a region, in addition to the current clips
    virtual void unclip(int index) = 0; // ends the clip if it is active; clips that were added later remain active
    virtual ColorValue fillColor() const;
    LineAttributes edgeAsLine() const;
    // True if the miter limit has to be written. Pages begin with the default, so that is needed only after a line with
    // another limit.
    bool tellsMiterLimit(const LineAttributes& line) { return hasMiterLimits |= line.miterLimit != 10; }

    // Handlers for the operation tables of the drivers.
    void takeExtent(const Operation& operation);
    void takeUnit(const Operation& operation);
    void takeBackground(const Operation& operation);
    void takeColors(const Operation& operation);
    void beginFigure(const Operation&);
    void endFigure(const Operation&);
    void newRegion(const Operation&) { gathered.closeContour(); }
    void beginRegion(const Operation& operation);
    void endRegion(const Operation&);
    void switchRegion(const Operation& operation);

    void forgetLooks();                       // resets the attributes at the beginning of a page
    bool gathers(const Operation& operation); // true: within a figure or region, which the operation was added to

    Corners extent{{0, 0}, {32767, 32767}};
    ViewportUnit unit{0, 0};
    Palette indexed{}, palette{}; // for shapes, and for pictures
    bool hasIndexed = false, hasBackground = false;

    OutlineGatherer gathered; // the open figure or region
    struct ClipRegion {
        Outline outline;
        bool isWinding = false;
    };
    std::map<int, ClipRegion> regions;
    std::vector<int> clips; // the active ones, the innermost last

private:
    int region = 0;
    bool hasMiterLimits = false;
};
