// What drivers share that write pages in the operators of a page language: the page's extent and colours, figures and
// regions that are gathered from several operations, and clips, which lie inside of each other.
#pragma once

#include <map>

#include "graphic_filters/driver_support/outline_gatherer.h"
#include "graphic_filters/driver_support/vector_driver.h"
#include "graphic_filters/geometry/colors.h"
#include "graphic_filters/geometry/transform.h"

class PageDriver : public VectorDriver {
protected:
    virtual ColorTranslation colors() const = 0;
    virtual bool isWinding() const = 0; // areas inside of others are no holes
    virtual void paintFigure(const Outline& outline) = 0;
    virtual void clipTo(int index) = 0; // one of the regions, inside of all that hold already
    virtual void unclip(int index) = 0; // those that came later stay. Does nothing when it doesn't clip
    virtual ColorValue fillColor() const;
    LineAttributes edgeAsLine() const;
    // Pages begin with the usual limit, and most keep it: they needn't say it.
    bool tellsMiterLimit(const LineAttributes& line) { return hasMiterLimits |= line.miterLimit != 10; }

    // For the tables of the drivers.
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

    void forgetLooks();                       // the next page begins without any
    bool gathers(const Operation& operation); // inside of a figure or region, whose part it becomes

    Corners extent{{0, 0}, {32767, 32767}};
    ViewportUnit unit{0, 0};
    Palette indexed{}, palette{}; // for shapes, and for pictures
    bool hasIndexed = false, hasBackground = false;

    OutlineGatherer gathered; // of the figure or region
    struct ClipRegion {
        Outline outline;
        bool isWinding = false;
    };
    std::map<int, ClipRegion> regions;
    std::vector<int> clips; // those that are used, the innermost last

private:
    int region = 0;
    bool hasMiterLimits = false;
};
