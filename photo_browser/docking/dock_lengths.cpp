/*
 * Shares the pixels of a line among its panes in whole numbers, so that they add up exactly.
 * fitLengths() scales first, then lets takePixels() correct what fixed and minimum lengths have
 * changed.
 */
#include "photo_browser/docking/dock_lengths.h"

#include <algorithm>
#include <cstdint>
#include <numeric>

int sumOf(const DockLengths& all) {
    return std::accumulate(all.begin(), all.end(), 0, [](int sum, const DockLength& one) { return sum + one.length; });
}

int takePixels(DockLengths& all, int amount) {
    const int step = amount < 0 ? -1 : 1;
    // A round without any change means that every length is fixed or, when reducing, at its
    // minimum.
    for (bool changed = true; amount != 0 && changed;) {
        changed = false;
        for (DockLength& one : all) {
            if (amount == 0) break;
            if (one.fixed || (step > 0 && one.length <= one.minimum)) continue;
            one.length -= step;
            amount -= step;
            changed = true;
        }
    }
    return amount;
}

void fitLengths(DockLengths& all, int total) {
    if (all.empty()) return;
    const int64_t before = sumOf(all);
    const auto scaled = [&](int length) {
        return before > 0 ? int((2 * int64_t(length) * total + before) / (2 * before)) : total / int(all.size());
    };
    int rest = total;
    DockLength* last = &all.back();
    for (DockLength& one : all) {
        if (!one.fixed) {
            one.length = scaled(one.length);
            last = &one;
        }
        // Fixed lengths count as if scaled, so the rest is just the rounding error. For 240
        // (fixed) and 1040 in 1400, the second gets 1138 - 1 = 1137; takePixels() then adds the
        // missing 23.
        rest -= one.fixed ? scaled(one.length) : one.length;
    }
    if (!last->fixed) last->length += rest;
    for (DockLength& one : all)
        if (!one.fixed) one.length = std::max(one.length, one.minimum);

    // If fixed and minimum lengths together exceed the total, shorten the panes at the end.
    int missing = takePixels(all, sumOf(all) - total);
    // If all are fixed and too short, the number is negative and the last one grows: 240 alone in
    // 1280 gets 1040 more.
    for (size_t i = all.size(); missing != 0 && i-- > 0;) {
        const int taken = std::min(missing, all[i].length);
        all[i].length -= taken;
        missing -= taken;
    }
}

int availableLength(const DockLengths& all, int total) {
    // A single fixed pane has grown with the window, so it can shrink to its minimum.
    for (const DockLength& one : all)
        total -= one.fixed && all.size() > 1 ? one.length : one.minimum;
    return total;
}
