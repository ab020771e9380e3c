/*
 * Brings runs into a sorted form without overlaps and subtracts one such set from another in a
 * single pass over both.
 */
#include "platform/graphics/runs.h"

#include <algorithm>

void normalize(Runs& runs) {
    auto before = [](const Run& a, const Run& b) { return a.y != b.y ? a.y < b.y : a.left < b.left; };
    if (!std::is_sorted(runs.begin(), runs.end(), before)) std::sort(runs.begin(), runs.end(), before);
    size_t kept = 0;
    for (const Run& run : runs) {
        if (run.left >= run.right) continue;
        // Touching runs are merged as well: 2-5 and 5-8 become 2-8.
        if (kept && runs[kept - 1].y == run.y && run.left <= runs[kept - 1].right)
            runs[kept - 1].right = std::max(runs[kept - 1].right, run.right);
        else
            runs[kept++] = run;
    }
    runs.resize(kept);
}

Runs difference(const Runs& runs, const Runs& taken) {
    Runs rest;
    auto cut = taken.begin();
    for (Run run : runs) {
        while (cut != taken.end() && (cut->y < run.y || (cut->y == run.y && cut->right <= run.left)))
            ++cut;
        // Starts from a copy of `cut`, as a hole may reach into the next run of the row. Run 0-10
        // with holes 2-4 and 6-12 leaves 0-2 and 4-6.
        for (auto hole = cut; hole != taken.end() && hole->y == run.y && hole->left < run.right; ++hole) {
            if (hole->left > run.left) rest.push_back({run.y, run.left, hole->left});
            run.left = std::max(run.left, hole->right);
        }
        if (run.left < run.right) rest.push_back(run);
    }
    return rest;
}
