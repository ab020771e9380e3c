/*
 * Wraps a pixman region, whose memory each object owns, and keeps next to it the outlines that the
 * pixels came from, as long as they still describe them. Constructors and set operations turn a
 * failed allocation into an exception through must(). Intersection can carry outlines on, by way
 * of shapeWithin(); moving, union and subtraction drop them. The outlines are immutable and
 * shared, so copying a region doesn't duplicate them.
 */
#include "platform/graphics/region.h"

#include <algorithm>
#include <new>
#include <utility>

// Arrays of rectangles go to pixman and back by a pointer cast, so with different sizes everything
// after the first rectangle would be misread.
static_assert(sizeof(pixman_box32_t) == sizeof(RECT)); // both contain left, top, right, bottom

namespace {

// pixman returns false if there isn't enough memory.
void must(pixman_bool_t done) {
    if (!done) throw std::bad_alloc();
}

const pixman_box32_t* boxes(const RECT* rects) { return reinterpret_cast<const pixman_box32_t*>(rects); }

} // namespace

Region::Region() { pixman_region32_init(&region); }

Region::Region(const RECT& rect) {
    if (rect.empty()) {
        pixman_region32_init(&region);
        return;
    }
    pixman_box32_t box{rect.left, rect.top, rect.right, rect.bottom};
    pixman_region32_init_with_extents(&region, &box);
}

Region::Region(std::span<const RECT> rects) {
    must(pixman_region32_init_rects(&region, boxes(rects.data()), int(rects.size())));
}

// Expects the runs sorted by row and, within a row, from left to right, because only neighbouring
// rows are compared.
Region::Region(const Runs& runs) {
    // Merges equal consecutive rows into one rectangle: pixman does that, too, but is slow with a million one-row
    // rectangles.
    std::vector<RECT> rects;
    rects.reserve(runs.size());
    size_t above = 0, current = 0; // indices in `rects` where the last two rows begin
    int y = 0;
    auto joinRows = [&] {
        size_t count = rects.size() - current;
        // Rows can only be joined if they have the same number of runs and the upper one ends
        // where the lower one begins; a skipped row prevents that.
        if (count == 0 || current - above != count || rects[above].bottom != rects[current].top) return;
        for (size_t i = 0; i < count; ++i)
            if (rects[above + i].left != rects[current + i].left || rects[above + i].right != rects[current + i].right)
                return;
        // The lower row is one pixel high, so the band above grows by one. If rows 0 and 1 both
        // have the runs 2-5 and 8-9, four rectangles become two with bottom 2.
        for (size_t i = 0; i < count; ++i)
            ++rects[above + i].bottom;
        rects.resize(current);
        // The joined band counts as the last row now, so the next row is compared with it and can
        // extend it further.
        current = above;
    };
    for (const Run& run : runs) {
        if (run.y != y) {
            joinRows();
            above = current;
            current = rects.size();
            y = run.y;
        }
        rects.push_back({run.left, run.y, run.right, run.y + 1});
    }
    // The loop joins a row only when the next one begins, so the last row is still left.
    joinRows();
    must(pixman_region32_init_rects(&region, boxes(rects.data()), int(rects.size())));
}

Region::Region(const Region& other) {
    pixman_region32_init(&region);
    must(pixman_region32_copy(&region, other.data()));
    madeOf = other.madeOf;
}

Region::Region(Region&& other) noexcept {
    region = other.region;
    // The memory now belongs to this object; the other one becomes empty, so that its destructor
    // doesn't free it.
    pixman_region32_init(&other.region);
    madeOf = std::move(other.madeOf);
}

Region& Region::operator=(Region other) noexcept {
    std::swap(region, other.region);
    std::swap(madeOf, other.madeOf);
    return *this;
}

Region::~Region() { pixman_region32_fini(&region); }

bool Region::empty() const { return !pixman_region32_not_empty(data()); }

RECT Region::box() const {
    auto* extents = pixman_region32_extents(data());
    return {extents->x1, extents->y1, extents->x2, extents->y2};
}

std::span<const RECT> Region::rects() const {
    int count = 0;
    auto* first = pixman_region32_rectangles(data(), &count);
    return {reinterpret_cast<const RECT*>(first), size_t(count)};
}

std::span<const RECT> Region::from(int y) const {
    auto all = rects();
    // The bands are sorted, so a binary search works. With bands 0-4 and 4-9, y = 4 skips the
    // first, whose bottom is excluded.
    auto first = std::partition_point(all.begin(), all.end(), [y](const RECT& rect) { return rect.bottom <= y; });
    return all.subspan(size_t(first - all.begin()));
}

bool Region::contains(int x, int y) const { return pixman_region32_contains_point(data(), x, y, nullptr); }

bool Region::touches(const RECT& rect) const {
    if (rect.empty()) return false;
    pixman_box32_t box{rect.left, rect.top, rect.right, rect.bottom};
    return pixman_region32_contains_rectangle(data(), &box) != PIXMAN_REGION_OUT;
}

bool Region::operator==(const Region& other) const { return pixman_region32_equal(data(), other.data()); }

void Region::offset(int x, int y) {
    pixman_region32_translate(&region, x, y);
    madeOf.reset();
}

// Leaves the pixels as they are, so the caller must pass the outline that they were made from.
void Region::setShape(Contours outline, bool winding) {
    const auto part = std::make_shared<const RegionShape::Part>(RegionShape::Part{std::move(outline), winding});
    constexpr RECT everywhere = {-farthestPixel, -farthestPixel, farthestPixel, farthestPixel};
    madeOf = std::make_shared<const RegionShape>(RegionShape{{part}, everywhere});
}

// The outlines of both regions combined.
std::shared_ptr<const RegionShape> Region::shapeWithin(const Region& other) const {
    if (!madeOf && !other.madeOf) return nullptr;
    RegionShape both;
    both.box = {-farthestPixel, -farthestPixel, farthestPixel, farthestPixel};
    for (const Region* one : {this, &other}) {
        // A region without outlines can only take part as a box, so it must be exactly one
        // rectangle; an L shape or an empty region gives up the outlines.
        if (!one->madeOf && one->rects().size() != 1) return nullptr;
        const RECT box = one->madeOf ? one->madeOf->box : one->box();
        both.box = {std::max(both.box.left, box.left), std::max(both.box.top, box.top),
                    std::min(both.box.right, box.right), std::min(both.box.bottom, box.bottom)};
        if (one->madeOf) both.parts.insert(both.parts.end(), one->madeOf->parts.begin(), one->madeOf->parts.end());
    }
    return std::make_shared<const RegionShape>(std::move(both));
}

Region& Region::operator&=(const Region& other) {
    // Must come before the intersection, as it reads the old rectangles of this region.
    madeOf = shapeWithin(other);
    must(pixman_region32_intersect(&region, &region, other.data()));
    return *this;
}

Region& Region::operator|=(const Region& other) {
    madeOf.reset();
    must(pixman_region32_union(&region, &region, other.data()));
    return *this;
}

Region& Region::operator-=(const Region& other) {
    madeOf.reset();
    must(pixman_region32_subtract(&region, &region, other.data()));
    return *this;
}

Region& Region::operator^=(const Region& other) {
    // The common pixels are needed after the union has overwritten this region.
    Region both = *this;
    both &= other;
    *this |= other;
    return *this -= both;
}
