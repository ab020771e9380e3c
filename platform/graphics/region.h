// A set of pixels as boxes in bands: the boxes of a band share top and bottom, bands follow from the top.
#pragma once

#include <memory>
#include <pixman.h>
#include <span>

#include "platform/base/types.h"
#include "platform/graphics/fixed.h"
#include "platform/graphics/runs.h"

// Outlines that all have to be within, for devices that clip with them rather than with pixels.
struct RegionShape {
    struct Part {
        Contours outline;
        bool winding;
    };
    std::vector<std::shared_ptr<const Part>> parts;
    RECT box;
};

class Region {
public:
    Region();
    explicit Region(const RECT& rect);
    explicit Region(std::span<const RECT> rects); // in any order, also overlapping
    explicit Region(const Runs& runs);
    Region(const Region& other);
    Region(Region&& other) noexcept;
    Region& operator=(Region other) noexcept;
    ~Region();

    bool empty() const;
    RECT box() const;
    std::span<const RECT> rects() const;
    bool contains(int x, int y) const;
    bool touches(const RECT& rect) const;
    bool operator==(const Region& other) const;
    // Those from the first band that reaches below y.
    std::span<const RECT> from(int y) const;

    // What it was made of; null for boxes, and where nobody knows any more.
    const std::shared_ptr<const RegionShape>& shape() const { return madeOf; }
    void setShape(Contours outline, bool winding);

    void offset(int x, int y);
    Region& operator&=(const Region& other);
    Region& operator|=(const Region& other);
    Region& operator-=(const Region& other);
    Region& operator^=(const Region& other);

private:
    pixman_region32_t* data() const { return const_cast<pixman_region32_t*>(&region); }
    std::shared_ptr<const RegionShape> shapeWithin(const Region& other) const;
    pixman_region32_t region;
    std::shared_ptr<const RegionShape> madeOf;
};
