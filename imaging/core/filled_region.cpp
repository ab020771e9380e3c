/*
 * Finds the area of matching pixels that is connected to a seed point, as a mask with one bit a
 * pixel. filledRegion() lets maskOf() mark the pixels of the entry's colour, and SpanFill then
 * copies the connected part of that mask into a second one. The second mask also records what has
 * been visited, so it must be empty at the start.
 */
#include <vector>

#include "imaging/core/masks.h"

namespace {
// Finds all connected set bits of `ground` and sets them in `region`, a span of a row at a time.
class SpanFill {
public:
    SpanFill(const PixelMemory& ground, PixelMemory& region)
        : ground(ground)
        , region(region) {}

    void from(POINT seed) {
        open.push_back(seed);
        while (!open.empty()) {
            const POINT at = open.back();
            open.pop_back();
            // A span can be queued from above and from below; the second point ends here.
            if (isSet(region.row(at.y), at.x)) continue;
            const uint8_t* row = ground.row(at.y);
            int left = at.x, right = at.x;
            while (left > 0 && isSet(row, left - 1))
                --left;
            while (right + 1 < ground.width && isSet(row, right + 1))
                ++right;
            uint8_t* out = region.row(at.y);
            for (int x = left; x <= right; ++x)
                out[x / 8] |= uint8_t(0x80 >> x % 8);
            // The neighbouring rows are searched only between left and right, so pixels that touch
            // diagonally aren't connected.
            if (at.y > 0) look(at.y - 1, left, right);
            if (at.y + 1 < ground.height) look(at.y + 1, left, right);
        }
    }

private:
    static bool isSet(const uint8_t* row, int x) { return row[x / 8] & 0x80 >> x % 8; }

    // Adds a point for each span that touches the range from left to right.
    void look(int y, int left, int right) {
        const uint8_t *row = ground.row(y), *done = region.row(y);
        bool inside = false;
        for (int x = left; x <= right; ++x) {
            const bool fits = isSet(row, x);
            // Only the first pixel of a run is queued: for the bits 1101, x = 0 and x = 3. from()
            // widens each to its full span.
            if (fits && !inside && !isSet(done, x)) open.push_back({x, y});
            inside = fits;
        }
    }

    const PixelMemory& ground;
    PixelMemory& region;
    std::vector<POINT> open;
};
} // namespace

Pixels filledRegion(const PixelMemory& source, const KblTransparencyEntry& entry) {
    if (entry.seedX < 0 || entry.seedY < 0 || entry.seedX >= source.width || entry.seedY >= source.height)
        return nullptr;
    KblTransparencyEntry color = entry;
    color.kind = KblTransparencyEntry::color;
    const Pixels ground = maskOf(source, {&color, 1});
    // A seed outside the mask has no region.
    if (!(ground->row(entry.seedY)[entry.seedX / 8] & 0x80 >> entry.seedX % 8)) return nullptr;
    const Pixels region = newPixels(source.width, source.height, 1);
    SpanFill(*ground, *region).from({entry.seedX, entry.seedY});
    return region;
}
