// A set of pixels as boxes in bands: the boxes of a band share top and bottom, bands follow from the top.
#pragma once

#include <pixman.h>
#include <span>

#include "platform/base/types.h"
#include "platform/graphics/runs.h"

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

    void offset(int x, int y);
    Region& operator&=(const Region& other);
    Region& operator|=(const Region& other);
    Region& operator-=(const Region& other);
    Region& operator^=(const Region& other);

private:
    pixman_region32_t* data() const { return const_cast<pixman_region32_t*>(&region); }
    pixman_region32_t region;
};
