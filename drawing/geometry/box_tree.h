// Finds the boxes that intersect a given box. It is fast if neighbours in the list are close together, like the edges
// of an outline.
#pragma once

#include <algorithm>
#include <vector>

#include "platform/base/types.h"

class BoxTree {
public:
    explicit BoxTree(std::vector<RECT> boxes) {
        levels.push_back(std::move(boxes));
        while (levels.back().size() > fan) {
            std::vector<RECT> level;
            for (const RECT& box : levels.back())
                if (size_t(&box - levels.back().data()) % fan == 0)
                    level.push_back(box);
                else
                    level.back() = around(level.back(), box);
            levels.push_back(std::move(level));
        }
    }

    // Calls `visit` with the index of each box that intersects or touches the given one. Starts at the index `first`.
    template <typename Visit>
    void visit(const RECT& box, size_t first, const Visit& visit) const {
        visitWhere([&](const RECT& other) { return meet(other, box); }, first, visit);
    }
    // Visits the boxes for which `holds` is true. If it is true for a box, it must be for all boxes that contain it.
    template <typename Holds, typename Visit>
    void visitWhere(const Holds& holds, size_t first, const Visit& visit) const {
        size_t width = 1;
        for (size_t i = 1; i < levels.size(); ++i)
            width *= fan;
        search(levels.size() - 1, width, 0, holds, first, visit);
    }

    // Boxes without width or height aren't empty.
    static RECT around(const RECT& a, const RECT& b) {
        return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
                std::max(a.bottom, b.bottom)};
    }
    static bool meet(const RECT& a, const RECT& b) {
        return a.left <= b.right && b.left <= a.right && a.top <= b.bottom && b.top <= a.bottom;
    }

private:
    static constexpr size_t fan = 8;

    template <typename Holds, typename Visit>
    void search(size_t level, size_t width, size_t begin, const Holds& holds, size_t first, const Visit& visit) const {
        const std::vector<RECT>& boxes = levels[level];
        for (size_t i = begin; i < std::min(begin + fan, boxes.size()); ++i) {
            if ((i + 1) * width <= first || !holds(boxes[i])) continue;
            if (level == 0)
                visit(i);
            else
                search(level - 1, width / fan, i * fan, holds, first, visit);
        }
    }

    std::vector<std::vector<RECT>> levels; // level 0: the boxes; each higher level: the bounds of eight boxes in a row
};
