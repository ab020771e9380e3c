/*
 * Converts lines to horizontal runs of pixels within a box, either solid or split into dashes and
 * gaps. Walk clips the line along its longer axis and then steps through it with integers; the
 * shorter axis is checked while drawing. The end point is left out, so joined lines don't draw it
 * twice, and the dash state carries on from one line to the next.
 */
#include "platform/graphics/line.h"

#include <cstdlib>

#include "platform/base/types.h"

namespace {

// The part of a line within the box, pixel by pixel along its longer axis.
struct Walk {
    bool steep;
    int sign;                 // direction along the longer axis
    int64_t major, minor;     // coordinates of the current pixel along the longer and the shorter axis
    int64_t length;           // steps of the whole line
    int64_t first, last;      // steps to draw
    int64_t error, errorStep; // remainder of `minor`: 0 <= error < 2 * length
    int minorSign;

    // If no step lies within the box, or both points are equal, first > last and the remaining
    // fields stay unset. Callers must test this before they step or draw. It also keeps a length
    // of 0 away from the divisions.
    Walk(POINT from, POINT to, const RECT& box) {
        int64_t dx = int64_t(to.x) - from.x, dy = int64_t(to.y) - from.y;
        steep = std::llabs(dy) > std::llabs(dx);
        int64_t along = steep ? dy : dx, across = steep ? dx : dy;
        int64_t start = steep ? from.y : from.x, other = steep ? from.x : from.y;
        sign = along < 0 ? -1 : 1;
        minorSign = across < 0 ? -1 : 1;
        length = std::llabs(along);
        int64_t low = steep ? box.top : box.left, high = (steep ? box.bottom : box.right) - 1;
        first = std::max<int64_t>(0, sign > 0 ? low - start : start - high);
        last = std::min<int64_t>(length - 1, sign > 0 ? high - start : start - low);
        if (first > last) return;
        major = start + sign * first;
        // minor = other + across * first / length, halves down: floor((2 * value + length - 1) / (2 * length))
        errorStep = 2 * std::llabs(across);
        // Exact halves go to the smaller coordinate in both directions, so (0, 0) to (2, 1) and
        // the way back both have y = 0 at x = 1.
        int64_t bias = minorSign > 0 ? length - 1 : length;
        // The product can reach about 2^65, too much for 64 bits.
        __int128 value = __int128(errorStep) * first + bias;
        minor = other + minorSign * int64_t(value / (2 * length));
        error = int64_t(value % (2 * length));
    }
    void step() {
        major += sign;
        error += errorStep;
        // One subtraction is enough, because errorStep is at most 2 * length.
        if (error >= 2 * length) {
            error -= 2 * length;
            minor += minorSign;
        }
    }
    void add(Runs& runs, const RECT& box) const {
        int x = int(steep ? minor : major), y = int(steep ? major : minor);
        if (x < box.left || x >= box.right || y < box.top || y >= box.bottom) return;
        // Extends the last run if the pixel adjoins it in the direction of the walk.
        if (!steep && !runs.empty() && runs.back().y == y) {
            Run& run = runs.back();
            if (run.right == x && sign > 0) {
                ++run.right;
                return;
            }
            if (run.left == x + 1 && sign < 0) {
                --run.left;
                return;
            }
        }
        runs.push_back({y, x, x + 1});
    }
};

void addSteepLine(Runs& runs, Walk& walk, const RECT& box) {
    size_t used = runs.size();
    // Makes room for one run per step and cuts off the unused rest afterwards. Rows need no check,
    // as the walk is already limited to the box along y.
    runs.resize(used + size_t(walk.last - walk.first + 1));
    for (int64_t i = walk.first; i <= walk.last; ++i, walk.step())
        if (walk.minor >= box.left && walk.minor < box.right)
            runs[used++] = {int(walk.major), int(walk.minor), int(walk.minor) + 1};
    runs.resize(used);
}

} // namespace

// `left` is what remains of the current length and stays above 0: with lengths 3 and 2, advancing
// 4 from the start leaves 1 of the second. The lengths must have a positive sum, or the loop
// wouldn't end.
void DashState::advance(int64_t pixels) {
    if (pixels > 1000) {
        int64_t round = 0;
        for (int length : lengths)
            round += length;
        // Whole rounds lead back to the same state, so long distances can skip them.
        pixels %= round;
    }
    while (pixels >= left) {
        pixels -= left;
        current = current + 1 == lengths.size() ? 0 : current + 1;
        left = lengths[current];
    }
    left -= int(pixels);
}

void addLine(Runs& runs, POINT from, POINT to, const RECT& box) {
    Walk walk(from, to, box);
    if (walk.first > walk.last) return;
    if (walk.steep) return addSteepLine(runs, walk, box);
    // One run for each row.
    for (int64_t i = walk.first; i <= walk.last;) {
        int64_t y = walk.minor, start = walk.major;
        do {
            walk.step();
            ++i;
        } while (i <= walk.last && walk.minor == y);
        if (y < box.top || y >= box.bottom) continue;
        int64_t end = walk.major;
        // `end` is one step past the last pixel. Walking left over 5, 4 and 3, it is 2, and the
        // run is 3 to 6 with its right side excluded.
        runs.push_back(walk.sign > 0 ? Run{int(y), int(start), int(end)} : Run{int(y), int(end) + 1, int(start) + 1});
    }
}

void addDashedLine(Runs& dashes, Runs& gaps, POINT from, POINT to, const RECT& box, DashState& state) {
    Walk walk(from, to, box);
    // Pixels outside the box still use up the pattern, here and before and after the visible part,
    // so the dashes don't shift with the clipping. In total the state advances by walk.length.
    if (walk.first > walk.last) return state.advance(walk.length);
    state.advance(walk.first);
    for (int64_t i = walk.first; i <= walk.last; ++i, walk.step()) {
        walk.add(state.inGap() ? gaps : dashes, box);
        state.advance(1);
    }
    state.advance(walk.length - 1 - walk.last);
}
