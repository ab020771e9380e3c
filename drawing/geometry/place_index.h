// Finds points close to a segment among many.
#pragma once

#include <cmath>
#include <span>

#include "drawing/geometry/box_tree.h"

class PlaceIndex {
public:
    explicit PlaceIndex(std::span<const POINT> places) // sorted by x
        : groups(makeGroups(places)) {}

    // Calls `visit` with the index of each place whose distance from the segment is at most 1, and of some others
    // nearby.
    template <typename Visit>
    void visit(POINT a, POINT b, const Visit& visit) const {
        const double dx = double(b.x) - a.x, dy = double(b.y) - a.y;
        const auto isNear = [&](const RECT& box) {
            const double left = double(box.left) - 1, top = double(box.top) - 1, right = double(box.right) + 1,
                         bottom = double(box.bottom) + 1;
            if (std::max(a.x, b.x) < left || std::min(a.x, b.x) > right || std::max(a.y, b.y) < top ||
                std::min(a.y, b.y) > bottom)
                return false;
            const double fromMiddle = dx * ((top + bottom) / 2 - a.y) - dy * ((left + right) / 2 - a.x);
            return 2 * std::abs(fromMiddle) <= std::abs(dx) * (bottom - top) + std::abs(dy) * (right - left);
        };
        groups.visitWhere(isNear, 0, [&](size_t group) {
            for (size_t i = group * groupSize; i < std::min((group + 1) * groupSize, numbers.size()); ++i)
                visit(numbers[i]);
        });
    }

private:
    static constexpr size_t groupSize = 8;

    // Sorts the places into vertical stripes and groups each stripe by y, so that the groups have compact bounds.
    std::vector<RECT> makeGroups(std::span<const POINT> places) {
        numbers.resize(places.size());
        for (uint32_t i = 0; i < numbers.size(); ++i)
            numbers[i] = i;
        const size_t stripe = groupSize * size_t(std::ceil(std::sqrt(double(places.size()) / groupSize)));
        for (size_t begin = 0; begin < numbers.size(); begin += stripe)
            std::sort(numbers.begin() + long(begin), numbers.begin() + long(std::min(begin + stripe, numbers.size())),
                      [&](uint32_t i, uint32_t j) { return places[i].y < places[j].y; });
        std::vector<RECT> boxes;
        for (size_t i = 0; i < numbers.size(); ++i) {
            const POINT p = places[numbers[i]];
            if (i % groupSize == 0) boxes.push_back({p.x, p.y, p.x, p.y});
            RECT& box = boxes.back();
            box = {std::min(box.left, p.x), std::min(box.top, p.y), std::max(box.right, p.x),
                   std::max(box.bottom, p.y)};
        }
        return boxes;
    }

    // Indices of the places, eight for each group; must be declared before `groups`, whose initialization fills it.
    std::vector<uint32_t> numbers;
    BoxTree groups;
};
