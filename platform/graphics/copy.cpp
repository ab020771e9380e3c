/*
 * Copies a rectangle of pixels between bitmaps, with scaling, mirroring, colour conversion and any
 * ternary raster operation. copyBlock() cuts the target to the clip, takes a snapshot of the
 * source if the copy would overwrite what it still has to read, and lets one BlockCopier process
 * the clip's rectangles. Each row is moved as bytes, converted straight into the target, or
 * loaded, converted, combined with the old pixels and pattern, and stored.
 */
#include "platform/graphics/copy.h"

#include <cstring>

#include "platform/graphics/axis.h"
#include "platform/graphics/pixel_rows.h"
#include "platform/graphics/snapshot.h"

namespace {

// The raster operation as exclusive-ors of and-terms: calculates 32 pixels' bits at a time without branches.
class Combination {
public:
    explicit Combination(TernaryTable table)
        : keepsAlpha(readsTarget(table)) {
        // Turns the truth table into the set of and-terms whose exclusive-or gives the same
        // result. Each round folds in one variable. For source | old the table 0xEE becomes 0x0E:
        // the terms old, source and source & old, since s | d equals d ^ s ^ (s & d).
        uint8_t terms = table;
        for (int variable = 1; variable < 8; variable <<= 1)
            for (int i = 0; i < 8; ++i)
                if (i & variable) terms ^= uint8_t((terms >> (i ^ variable) & 1) << i);
        for (int i = 0; i < 8; ++i)
            factor[i] = terms >> i & 1 ? 0xFFFFFFFF : 0;
    }
    void apply(uint32_t* old, const uint32_t* source, const uint32_t* pattern, int count, uint32_t alpha) const {
        // Local copies can't be changed by the writes to `old`, so the factors need not be read
        // again for each pixel.
        auto f = factor;
        bool keepsAlpha = this->keepsAlpha;
        for (int i = 0; i < count; ++i) {
            uint32_t d = old[i], s = source[i], p = pattern[i];
            uint32_t both = s & d;
            uint32_t result =
                f[0] ^ (d & f[1]) ^ (s & f[2]) ^ (both & f[3]) ^ (p & (f[4] ^ (d & f[5]) ^ (s & f[6]) ^ (both & f[7])));
            old[i] = (result & ~alpha) | ((keepsAlpha ? d : s) & alpha);
        }
    }

private:
    std::array<uint32_t, 8> factor;
    bool keepsAlpha; // false: alpha is copied from the source
};

// What a copy needs to process each rectangle of the clip.
class BlockCopier {
public:
    BlockCopier(const Bitmap& target, const BlockCopy& copy, const Ink* pattern, const RECT& visible)
        : target(target)
        , copy(copy)
        , pattern(pattern)
        , columns({copy.from.left, copy.from.width()}, {copy.to.left, copy.to.width()}, copy.mirrorX, visible.left,
                  visible.right, copy.source.bounds.left, copy.source.bounds.right)
        , rows({copy.from.top, copy.from.height()}, {copy.to.top, copy.to.height()}, copy.mirrorY, visible.top,
               visible.bottom, copy.source.bounds.top, copy.source.bounds.bottom)
        , colors(copy.source, target, copy.ones)
        , combination(copy.table)
        , direct(copy.table == 0xCC && columns.plain && colors.changesNothing() && target.depth >= 8)
        , straight(copy.table == 0xCC && columns.plain && target.depth == 32 && copy.source.depth >= 24 &&
                   reinterpret_cast<uintptr_t>(target.origin) % 4 == 0 && !shareMemory(target, copy.source)) {
        // The two short ways write directly to the target and need no row buffers.
        if (direct || straight) return;
        for (auto* row : {&values, &old, &patterns})
            row->resize(columns.places.size());
    }

    void copyBox(const RECT& box) {
        RECT part = intersection(box, {columns.first, rows.first, columns.last, rows.last});
        if (part.empty()) return;
        // The loaded values cover only the columns of one box, so the next box can't reuse them.
        sourceRow = nullptr;
        // Within one bitmap, rows that move down must be copied from the bottom. Moving rows 0 to
        // 4 to rows 2 to 6 from the top would overwrite row 2 before it is read. The sign of the
        // stride makes the comparison of addresses hold for bitmaps stored bottom-up too.
        bool upwards = (target.row(part.top) - rowFor(part.top)) * (target.stride < 0 ? -1 : 1) > 0;
        for (int i = 0; i < part.height(); ++i)
            copyRow(upwards ? part.bottom - 1 - i : part.top + i, part.left, part.right);
    }

private:
    const uint8_t* rowFor(int y) const { return copy.source.row(rows.places[size_t(y - rows.first)]); }

    void copyRow(int y, int left, int right) {
        const uint8_t* from = rowFor(y);
        uint8_t* to = target.row(y);
        int count = right - left, source = columns.places[size_t(left - columns.first)];
        if (direct) {
            ptrdiff_t bytes = target.depth / 8;
            // Source and target may overlap within a row when a bitmap is shifted sideways, which
            // memcpy() would not allow.
            std::memmove(to + left * bytes, from + source * bytes, size_t(count * bytes));
            return;
        }
        if (straight) {
            auto* words = reinterpret_cast<uint32_t*>(to + 4 * ptrdiff_t(left));
            return loadColors(from, copy.source.depth, source, count, colors.addedAlpha(), words);
        }
        // When rows are enlarged, several target rows in succession use the same source row, which
        // is then loaded and converted once. The steps below must therefore leave `values`
        // unchanged; results go to `old`.
        if (from != sourceRow) {
            if (columns.plain)
                loadPixels(from, copy.source.depth, source, count, values.data());
            else
                loadPixels(from, copy.source.depth,
                           std::span(columns.places).subspan(size_t(left - columns.first), size_t(count)),
                           values.data());
            colors.apply(values.data(), count);
            sourceRow = from;
        }
        if (copy.table == 0xCC) return storePixels(to, target.depth, left, count, values.data());
        loadPixels(to, target.depth, left, count, old.data());
        if (readsPattern(copy.table)) loadPattern(y, left, count);
        uint32_t alpha = target.depth == 32 ? 0xFF000000 : 0;
        combination.apply(old.data(), values.data(), patterns.data(), count, alpha);
        if (target.opaque)
            for (int i = 0; i < count; ++i)
                old[size_t(i)] |= 0xFF000000;
        storePixels(to, target.depth, left, count, old.data());
    }

    void loadPattern(int y, int left, int count) {
        Ink::Row row = pattern->row(y);
        // The period is given in bytes. The start is a remainder that is never negative: with a
        // period of 8 pixels, column 19 starts at 3 and column -3 at 5. The first part then ends
        // at the period, and later ones start at 0.
        int period = row.period * 8 / target.depth, at = ((left % period) + period) % period;
        for (int done = 0; done < count; at = 0) {
            int part = std::min(count - done, period - at);
            loadPixels(row.flip, target.depth, at, part, patterns.data() + done);
            done += part;
        }
    }

    const Bitmap& target;
    const BlockCopy& copy;
    const Ink* pattern;
    // Must stay above `direct` and `straight`, together with `colors`: members are initialized in
    // this order, and both flags are calculated from them.
    Axis columns, rows;
    ColorTranslation colors;
    Combination combination;
    const bool direct;   // rows are copied without conversion
    const bool straight; // true colours are converted directly into the target
    std::vector<uint32_t> values, old, patterns;
    const uint8_t* sourceRow = nullptr; // the row whose pixels are in `values`
};

bool nothingToCopy(const BlockCopy& copy) {
    return copy.to.empty() || copy.from.empty() || intersection(copy.source.bounds, copy.from).empty();
}

// A copy within one bitmap would read pixels that it has already changed, unless rows and columns are moved without
// scaling.
bool needsSnapshot(const Bitmap& target, const Region& clip, const BlockCopy& copy) {
    if (!shareMemory(target, copy.source)) return false;
    bool moves = copy.from.width() == copy.to.width() && copy.from.height() == copy.to.height() && !copy.mirrorX &&
                 !copy.mirrorY && target.stride == copy.source.stride;
    // The order of rows protects the source only inside one rectangle. With several, an earlier
    // one could overwrite pixels that a later one reads.
    return !moves || clip.rects().size() > 1;
}

} // namespace

void copyBlock(const Bitmap& target, const Region& clip, BlockCopy copy, const Ink* pattern) {
    RECT visible = intersection(clip.box(), copy.to);
    if (visible.empty() || nothingToCopy(copy)) return;
    std::vector<uint8_t> snapshot;
    if (needsSnapshot(target, clip, copy)) snapshot = takeSnapshot(copy);
    BlockCopier copier(target, copy, pattern, visible);
    for (const RECT& box : clip.from(visible.top)) {
        // Relies on the region giving its rectangles in order of their top edges.
        if (box.top >= visible.bottom) break;
        copier.copyBox(intersection(box, visible));
    }
}
