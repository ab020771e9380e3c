/*
 * Divides weighted colours into boxes in two passes. The first keeps cutting the heaviest box that
 * can still be divided, using a plane between two frequent colours, and joins boxes whose means
 * coincide. If this ends with too few boxes, the second pass cuts at the mean of one channel. Both
 * work on the same list of boxes, whose order and indexes change after each plane cut, and all
 * boxes are measured by weight at the end.
 */
#include "imaging/effects/colors/color_boxes.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {
// The inverse of how much blue, green and red contribute to the visible difference of colours.
constexpr double stretch[3] = {1 / 0.1144, 1 / 0.5866, 1 / 0.2989};
constexpr double largestShare = 0.66; // the largest share of a box's pixels that may be on one side of a cut

bool sameMean(const ColorBox& a, const ColorBox& b) { return std::equal(a.mean, a.mean + 3, b.mean); }

class BoxCutter {
public:
    BoxCutter(std::vector<ColorEntry> colors, size_t wanted)
        : wanted(wanted) {
        boxes.reserve(wanted + 1);
        boxes.emplace_back().entries = std::move(colors);
        boxes[0].measure();
    }

    std::vector<ColorBox> run() {
        while (boxes.size() < wanted) {
            // After a successful cut the boxes are sorted by weight with the divisible ones first,
            // so the first match is the heaviest.
            const auto box = std::find_if(boxes.begin(), boxes.end(),
                                          [](const ColorBox& one) { return one.splittable && one.entries.size() > 1; });
            if (box == boxes.end()) break;
            if (cutByPlane(size_t(box - boxes.begin()))) {
                failures = 0;
                // The next cut may concern another box, so all axes are open again.
                std::fill_n(tried, 3, false);
            } else if (++failures == 3) {
                failures = 0;
                std::fill_n(tried, 3, false);
                // A failed cut leaves the list as it was, so the iterator is still valid here. The
                // box is given up after three failures, and the search goes on with the next one.
                box->splittable = false;
            }
        }
        // After a cut the index stays, so the same box is cut further until it can't be divided or
        // there are enough boxes.
        for (size_t i = 0; i < boxes.size() && boxes.size() < wanted;)
            if (!cutAtMedian(i)) ++i;
        // A failed cutAtMedian() leaves a mean that ignores the weights, so the weighted one is
        // restored here.
        for (ColorBox& box : boxes)
            box.measure();
        return std::move(boxes);
    }

private:
    int longestAxis() const {
        int range[3];
        // Axes that already failed count as having no length, so the next longest one gets its
        // turn. Green wins a tie with blue, and red has to be longer than both.
        for (int i = 0; i < 3; ++i)
            range[i] = tried[i] ? 0 : longest().range[i];
        if (range[2] > range[1] && range[2] > range[0]) return 2;
        return range[1] >= range[0] ? 1 : 0;
    }
    const ColorBox& longest() const { return boxes[current]; }

    // Cuts between the most frequent colours on both sides of the mean.
    bool cutByPlane(size_t index) {
        current = index;
        const int axis = longestAxis();
        tried[axis] = true;
        ColorBox& box = boxes[index];
        const ColorEntry *low = nullptr, *high = nullptr;
        for (const ColorEntry& entry : box.entries) {
            const ColorEntry*& side = entry.level[axis] <= box.mean[axis] ? low : high;
            if (!side || entry.count > side->count) side = &entry;
        }
        // All levels can be on the low side, since means are rounded: levels 10 and 11 with equal
        // weights have the mean 11, and neither is above it.
        if (!low || !high) return false;
        int normal[3], border = 0;
        for (int i = 0; i < 3; ++i) {
            // The plane is perpendicular to the line between the two colours, after stretching. A
            // difference of 10 counts 87 in blue, 17 in green and 33 in red.
            normal[i] = int((high->level[i] - low->level[i]) * stretch[i]);
            border += ((low->level[i] + high->level[i]) >> 1) * normal[i];
        }
        // Once `far` has reached this weight, the remaining colours go to `near`, even if they lie
        // beyond the plane. With a total of 1000, `far` takes no more colours from 660 on.
        const auto cap = uint32_t(largestShare * box.total);
        ColorBox near, far;
        for (const ColorEntry& entry : box.entries) {
            const int place = entry.level[0] * normal[0] + entry.level[1] * normal[1] + entry.level[2] * normal[2];
            ColorBox& side = far.total < cap && place > border ? far : near;
            side.entries.push_back(entry);
            side.total += entry.count;
        }
        // The entries were copied, so the box is still complete if the cut fails.
        if (near.entries.empty() || far.entries.empty()) return false;
        far.measure();
        near.measure();
        // joinEqualMeans() relies on these places: one new box at `index`, the other at the end.
        box = std::move(far);
        boxes.push_back(std::move(near));
        joinEqualMeans(index);
        std::stable_sort(boxes.begin(), boxes.end(), [](const ColorBox& a, const ColorBox& b) {
            return a.splittable != b.splittable ? a.splittable : a.splittable && a.total > b.total;
        });
        return true;
    }

    // Joins boxes with the same mean, which would waste a palette entry. If the two new boxes equal each other, the box
    // can't be divided.
    void joinEqualMeans(size_t index) {
        const size_t added = boxes.size() - 1;
        const std::optional<size_t> equal = equalTo(index);
        if (equal) join(index, *equal);
        // join() has moved the united box back to `index`. Cutting it again would give the same
        // two halves.
        if (equal == added) {
            boxes[index].splittable = false;
            return;
        }
        // If the first new box was joined to an older one, the second has moved from the end to
        // `index`.
        const size_t place = equal ? index : added;
        if (const std::optional<size_t> other = equalTo(place)) join(place, *other);
    }
    std::optional<size_t> equalTo(size_t index) const {
        for (size_t i = 0; i < boxes.size(); ++i)
            if (i != index && sameMean(boxes[i], boxes[index])) return i;
        return std::nullopt;
    }
    void join(size_t from, size_t to) {
        std::vector<ColorEntry>& entries = boxes[from].entries;
        entries.insert(entries.end(), boxes[to].entries.begin(), boxes[to].entries.end());
        boxes[to].entries = std::move(entries);
        boxes[to].measure();
        // The last box fills the gap, so its index changes. If `from` is the last one itself,
        // removing it is enough.
        if (from != boxes.size() - 1) boxes[from] = std::move(boxes.back());
        boxes.pop_back();
    }

    // Cuts along the axis that divides the pixels most evenly.
    bool cutAtMedian(size_t index) {
        ColorBox& box = boxes[index];
        if (box.entries.size() < 2) return false;
        // Here each colour counts once for the mean, however frequent it is. The total still has
        // the weights, so the shares below refer to pixels.
        box.measure(false);
        double uneven[3];
        for (int i = 0; i < 3; ++i) {
            double below = 0;
            for (const ColorEntry& entry : box.entries)
                if (entry.level[i] <= box.mean[i]) below += entry.count;
            // 0 means that the pixels are divided evenly, 0.5 that all are on one side. Green is
            // preferred in a tie, then blue.
            uneven[i] = std::abs(below / box.total - 0.5);
        }
        const int axis = uneven[1] <= uneven[0] && uneven[1] <= uneven[2] ? 1 : uneven[2] < uneven[0] ? 2 : 0;
        const auto border = std::stable_partition(box.entries.begin(), box.entries.end(), [&](const ColorEntry& entry) {
            return entry.level[axis] <= box.mean[axis];
        });
        if (border == box.entries.begin() || border == box.entries.end()) return false;
        ColorBox other;
        other.entries.assign(border, box.entries.end());
        box.entries.erase(border, box.entries.end());
        box.measure();
        other.measure();
        boxes.push_back(std::move(other));
        return true;
    }

    const size_t wanted;
    std::vector<ColorBox> boxes;
    size_t current = 0;
    int failures = 0;
    bool tried[3] = {}; // axes that were tried for the current box
};
} // namespace

// Rounds the means to the nearest level. `weighted` affects the means but not the total. Without
// entries, the total becomes 0 while mean and range keep their values.
void ColorBox::measure(bool weighted) {
    uint64_t sums[3] = {}, weight = 0;
    int low[3] = {255, 255, 255}, high[3] = {};
    total = 0;
    for (const ColorEntry& entry : entries) {
        const uint32_t part = weighted ? entry.count : 1;
        total += entry.count;
        weight += part;
        for (int i = 0; i < 3; ++i) {
            sums[i] += uint64_t(entry.level[i]) * part;
            low[i] = std::min<int>(low[i], entry.level[i]);
            high[i] = std::max<int>(high[i], entry.level[i]);
        }
    }
    for (int i = 0; i < 3 && weight > 0; ++i) {
        mean[i] = int((sums[i] + weight / 2) / weight);
        range[i] = high[i] - low[i];
    }
}

std::vector<ColorBox> cutColors(std::vector<ColorEntry> colors, size_t wanted) {
    // Without colours, the first box would keep its mean of -1, which is no level. With 0 wanted,
    // there would still be one box.
    if (colors.empty() || wanted == 0) return {};
    return BoxCutter(std::move(colors), wanted).run();
}
