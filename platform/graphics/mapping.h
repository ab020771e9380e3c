// Converts between logical units and device pixels.
#pragma once

#include "platform/base/types.h"
#include "platform/graphics/fixed.h"

class Mapping {
public:
    // The modes with fixed units need the resolution in dots per inch.
    void setMode(int mode, SIZE dotsPerInch, SIZE screenPixels);
    int mode() const { return mapMode; }

    const POINT& windowOrigin() const { return windowOrg; }
    const POINT& viewportOrigin() const { return viewportOrg; }
    const SIZE& windowExtent() const { return windowExt; }
    SIZE viewportExtent() const; // in isotropic mode, reduced so that both axes have the same scale
    void setWindowOrigin(POINT point) { windowOrg = point; }
    void setViewportOrigin(POINT point) { viewportOrg = point; }
    // False if the mode has fixed extents, or if one is 0.
    bool setWindowExtent(SIZE extent);
    bool setViewportExtent(SIZE extent);

    FixedPoint toDevice(POINT point) const;
    POINT toPixel(POINT point) const; // rounds halves up, independent of the origins
    POINT toLogical(POINT pixel) const;
    double scaleX() const;
    double scaleY() const;
    bool isPlain() const { return windowExt == viewportExt; }

private:
    bool freeExtents() const;

    int mapMode = 1;
    POINT windowOrg, viewportOrg;
    SIZE windowExt{1, 1}, viewportExt{1, 1};
};
