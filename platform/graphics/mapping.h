// From logical units to device pixels and back.
#pragma once

#include "platform/base/types.h"
#include "platform/graphics/fixed.h"

class Mapping {
public:
    // Pixels in each direction for an inch, needed by the modes with fixed units.
    void setMode(int mode, SIZE dotsPerInch, SIZE screenPixels);
    int mode() const { return mapMode; }

    const POINT& windowOrigin() const { return windowOrg; }
    const POINT& viewportOrigin() const { return viewportOrg; }
    const SIZE& windowExtent() const { return windowExt; }
    SIZE viewportExtent() const; // in the isotropic mode the smaller scale counts for both directions
    void setWindowOrigin(POINT point) { windowOrg = point; }
    void setViewportOrigin(POINT point) { viewportOrg = point; }
    // False where the mode fixes the extents, or for 0.
    bool setWindowExtent(SIZE extent);
    bool setViewportExtent(SIZE extent);

    FixedPoint toDevice(POINT point) const;
    POINT toPixel(POINT point) const; // halves up, whatever the origins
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
