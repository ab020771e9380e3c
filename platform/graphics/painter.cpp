/*
 * Fills runs, rectangles and regions of a bitmap with an ink, limited to a clip. An ink changes
 * each byte to (old & keep) ^ flip: keep 0 writes flip, while 0xFF for both inverts. The paint
 * methods cut their shapes to the clip, and fillSpan then chooses a loop for whole 32-bit pixels,
 * whole bytes or parts of bytes. Patterns repeat after a period in bytes and are anchored at the
 * left edge of the bitmap, so neighbouring spans fit together.
 */
#include "platform/graphics/painter.h"

#include <cstring>
#include <cwchar>

namespace {

using Vector [[gnu::vector_size(16), gnu::may_alias]] = uint8_t;

// Copying with memcpy permits any address, as spans may begin at any byte.
Vector load(const uint8_t* from) {
    Vector value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

// Fills whole bytes, beginning at the offset `phase` in the pattern.
void fillBytes(uint8_t* to, size_t count, const Ink::Row& ink, size_t phase, bool overwrites) {
    while (count) {
        // The phase must be less than the period, or this difference would wrap around. With a
        // period of 12, a phase of 8 and 20 bytes to fill, the parts are 4, 12 and 4 bytes long.
        size_t part = std::min(count, size_t(ink.period) - phase);
        const uint8_t *keep = ink.keep + phase, *flip = ink.flip + phase;
        size_t i = 0;
        // The old bytes don't matter here, so the pattern is copied, and both loops below have
        // nothing left to do.
        if (overwrites) {
            std::memcpy(to, flip, part);
            i = part;
        }
        for (; i + 16 <= part; i += 16) {
            Vector value = (load(to + i) & load(keep + i)) ^ load(flip + i);
            std::memcpy(to + i, &value, sizeof value);
        }
        for (; i < part; ++i)
            to[i] = uint8_t((to[i] & keep[i]) ^ flip[i]);
        to += part;
        count -= part;
        phase = 0;
    }
}

void fillLongWords(uint8_t* to, int count, uint32_t keep, uint32_t flip, bool overwrites) {
    static_assert(sizeof(wchar_t) == 4);
    if (overwrites) { // vectorized for the widest registers of the processor
        std::wmemset(reinterpret_cast<wchar_t*>(to), wchar_t(flip), size_t(count));
        return;
    }
    using Words [[gnu::vector_size(32), gnu::may_alias]] = uint32_t;
    // Subtracting a vector of zeros spreads the number over all eight elements.
    Words keeps = keep - Words{}, flips = flip - Words{};
    int i = 0;
    for (; i + 8 <= count; i += 8) {
        Words value;
        std::memcpy(&value, to + 4 * ptrdiff_t(i), sizeof value);
        value = (value & keeps) ^ flips;
        std::memcpy(to + 4 * ptrdiff_t(i), &value, sizeof value);
    }
    // The up to seven pixels that don't fill a vector.
    for (; i < count; ++i) {
        uint32_t value;
        std::memcpy(&value, to + 4 * ptrdiff_t(i), 4);
        value = (value & keep) ^ flip;
        std::memcpy(to + 4 * ptrdiff_t(i), &value, 4);
    }
}

// Inline, since thin lines consist of single pixels, for which a function call would take too long.
inline void fillWords(uint8_t* to, int count, const Ink& ink) {
    // Longer spans are worth the call.
    if (count > 4) return fillLongWords(to, count, ink.keep32(), ink.flip32(), ink.overwrites());
    for (int i = 0; i < count; ++i) {
        uint32_t value;
        std::memcpy(&value, to + 4 * ptrdiff_t(i), 4);
        value = (value & ink.keep32()) ^ ink.flip32();
        std::memcpy(to + 4 * ptrdiff_t(i), &value, 4);
    }
}

// Changes only some pixels of a byte that contains several.
void fillPartly(uint8_t* at, uint8_t mask, uint8_t keep, uint8_t flip) {
    uint8_t value = uint8_t((*at & keep) ^ flip);
    *at = uint8_t((*at & ~mask) | (value & mask));
}

void fillBits(uint8_t* row, int depth, int left, int right, const Ink::Row& ink, bool overwrites) {
    int first = left * depth, last = right * depth; // in bits
    int firstByte = first >> 3, lastByte = last >> 3;
    // The leftmost pixel is in the highest bits. With a depth of 1, the pixels 3 to 17 have the
    // masks 0x1F for byte 0 and 0xC0 for byte 2; byte 1 is filled as a whole.
    uint8_t firstMask = uint8_t(0xFF >> (first & 7)), lastMask = uint8_t(~(0xFF >> (last & 7)));
    auto partly = [&](int byte, uint8_t mask) {
        int phase = byte % ink.period;
        // If the span ends at a byte boundary, lastMask is 0 and lastByte lies behind the span,
        // perhaps behind the row. It must not be touched then.
        if (mask) fillPartly(row + byte, mask, ink.keep[phase], ink.flip[phase]);
    };
    // Both ends are in one byte, so only the bits in both masks change. Pixels 2 to 4 at a depth
    // of 1 give 0x3F & 0xF8 = 0x38.
    if (firstByte == lastByte) return partly(firstByte, firstMask & lastMask);
    if (firstMask != 0xFF) partly(firstByte++, firstMask);
    fillBytes(row + firstByte, size_t(lastByte - firstByte), ink, size_t(firstByte % ink.period), overwrites);
    partly(lastByte, lastMask);
}

inline void fillSpan(const Bitmap& target, uint8_t* row, int left, int right, const Ink& ink, const Ink::Row& inkRow) {
    if (ink.plain32()) {
        fillWords(row + 4 * ptrdiff_t(left), right - left, ink);
    } else if (target.depth < 8) {
        fillBits(row, target.depth, left, right, inkRow, ink.overwrites());
    } else {
        ptrdiff_t bytes = target.depth / 8, phase = (left * bytes) % inkRow.period;
        // The remainder of a negative number is negative in C++. With 3 bytes per pixel and a
        // period of 24, the left edge -1 gives -3 and thus the phase 21.
        if (phase < 0) phase += inkRow.period;
        fillBytes(row + left * bytes, size_t((right - left) * bytes), inkRow, size_t(phase), ink.overwrites());
    }
}

// Finds the rectangles of a region that cross a row. As runs are sorted by rows, the band is usually the previous one
// or its neighbour.
class Bands {
public:
    // There must be at least one rectangle, since crosses reads the first one without a check.
    // Painter::paint returns before this if the clip is empty.
    explicit Bands(std::span<const RECT> rects)
        : rects(rects) {
        take(0);
    }
    std::span<const RECT> at(int y) {
        if (!crosses(y)) move(y);
        return crosses(y) ? rects.subspan(first, last - first) : std::span<const RECT>();
    }

private:
    // One rectangle is enough for the test, as those of a band have the same top and bottom.
    bool crosses(int y) const { return y >= rects[first].top && y < rects[first].bottom; }
    void move(int y) {
        if (y >= rects[first].bottom && last < rects.size() && y < rects[last].bottom) return take(last);
        if (y < rects[first].top && first > 0 && y >= rects[first - 1].top) {
            // The rectangle before the current band is the last of its own band, so the start of
            // that band must be searched.
            size_t above = first - 1;
            while (above > 0 && rects[above - 1].top == rects[above].top)
                --above;
            return take(above);
        }
        // For larger jumps, a binary search finds the first rectangle that ends below the row. It
        // needs bottoms that never decrease in the list.
        auto found =
            std::partition_point(rects.begin(), rects.end(), [y](const RECT& rect) { return rect.bottom <= y; });
        take(std::min(size_t(found - rects.begin()), rects.size() - 1));
    }
    void take(size_t start) {
        first = last = start;
        while (last < rects.size() && rects[last].top == rects[first].top)
            ++last;
    }
    std::span<const RECT> rects;
    size_t first = 0, last = 0;
};

} // namespace

// Runs must not overlap if the ink depends on the old pixels: inverting a pixel twice would
// restore it. A clip of one rectangle is handled apart, without a search for bands.
void Painter::paint(const Runs& runs, const Ink& ink) const {
    auto rects = clip.rects();
    if (rects.empty()) return;
    if (rects.size() == 1) {
        const RECT box = rects[0];
        if (ink.plain32()) {
            for (const Run& run : runs) {
                int left = std::max(run.left, box.left), right = std::min(run.right, box.right);
                if (left >= right || run.y < box.top || run.y >= box.bottom) continue;
                fillWords(target.row(run.y) + 4 * ptrdiff_t(left), right - left, ink);
            }
            return;
        }
        for (const Run& run : runs) {
            int left = std::max(run.left, box.left), right = std::min(run.right, box.right);
            if (left >= right || run.y < box.top || run.y >= box.bottom) continue;
            fillSpan(target, target.row(run.y), left, right, ink, ink.row(run.y));
        }
        return;
    }
    Bands bands(rects);
    for (const Run& run : runs) {
        auto band = bands.at(run.y);
        if (run.left >= run.right) continue;
        uint8_t* row = target.row(run.y);
        auto inkRow = ink.row(run.y);
        for (const RECT& box : band) {
            // Within a band, the rectangles are sorted from left to right, so none of the others
            // can reach the run.
            if (box.left >= run.right) break;
            int left = std::max(run.left, box.left), right = std::min(run.right, box.right);
            if (left < right) fillSpan(target, row, left, right, ink, inkRow);
        }
    }
}

void Painter::paint(const RECT& rect, const Ink& ink) const {
    for (const RECT& box : clip.from(rect.top)) {
        // Rectangles are sorted by their top, so all that follow lie below the area too.
        if (box.top >= rect.bottom) break;
        RECT part = intersection(box, rect);
        for (int y = part.top; y < part.bottom; ++y) {
            // The source is the first row of this part, which the other branch has filled before.
            // Below 8 bits, the bytes at the edges may contain pixels outside the part, which a
            // copy would overwrite.
            if (y > part.top && target.depth >= 8 && ink.overwrites() && ink.sameRows()) {
                // Copying the row above is the fastest way.
                ptrdiff_t start = part.left * ptrdiff_t(target.depth / 8);
                std::memcpy(target.row(y) + start, target.row(part.top) + start,
                            size_t(part.width()) * size_t(target.depth / 8));
            } else {
                fillSpan(target, target.row(y), part.left, part.right, ink, ink.row(y));
            }
        }
    }
}

void Painter::paint(const Region& region, const Ink& ink) const {
    // The rectangles of a region don't overlap, so inks that invert change each pixel just once.
    for (const RECT& rect : region.rects())
        paint(rect, ink);
}
