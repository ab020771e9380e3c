// A set of pixels, stored as rectangles in bands: all rectangles of a band have the same top and bottom, and bands are
// sorted from top to bottom.
#pragma once

#include <memory>
#include <pixman.h>
#include <span>

#include "platform/base/types.h"
#include "platform/graphics/fixed.h"
#include "platform/graphics/runs.h"

// The outlines whose intersection forms a region, for devices that clip with outlines instead of pixels.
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
    explicit Region(std::span<const RECT> rects); // in any order; they may overlap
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
    // The rectangles from the first band on that ends below y.
    std::span<const RECT> from(int y) const;

    // The outlines that the region was made from; null for rectangles and for results of operations that don't preserve
    // them.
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
