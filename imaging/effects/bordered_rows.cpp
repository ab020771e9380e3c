/*
 * Supplies rows that are extended by a margin on both sides, and keeps the latest ones in a ring
 * of 2 * margin + 1 buffers. The constructor works out the source columns for the side margins
 * once, row() picks the buffer, and fill() runs only if that buffer holds another row.
 */
#include "imaging/effects/bordered_rows.h"

#include <algorithm>
#include <climits>
#include <cstring>

BorderedRows::BorderedRows(const ImageView& source, int margin, Beyond beyond, int wholeWidth, int wholeHeight)
    : source(source)
    , margin(margin)
    , beyond(beyond)
    , wholeHeight(wholeHeight) {
    for (int i = 0; i < margin; ++i)
        sides.push_back(placeOf(i - margin, wholeWidth, source.w));
    for (int i = 0; i < margin; ++i)
        sides.push_back(placeOf(source.w + i, wholeWidth, source.w));
    const size_t samples = size_t(source.w + 2 * margin) * size_t(source.channels);
    // INT_MIN marks a buffer that has not been filled, as no valid y has this value.
    rows.assign(size_t(2 * margin + 1), {INT_MIN, std::vector<uint8_t>(samples)});
}

int BorderedRows::placeOf(int position, int whole, int part) const {
    if (position < 0 || position >= whole) {
        if (beyond == Beyond::zero) return -1;
        // With a whole of 300 and a part of 100, position -1 becomes 299 if wrapped and then 99 in
        // the part; with nearest it becomes 0.
        position = beyond == Beyond::nearest ? std::clamp(position, 0, whole - 1) : (position % whole + whole) % whole;
    }
    return position % part;
}

const uint8_t* BorderedRows::row(int y) {
    // Adding the margin keeps the index from being negative for the topmost rows.
    Row& kept = rows[size_t(y + margin) % rows.size()];
    if (kept.y != y) fill(kept.y = y, kept.samples.data());
    return kept.samples.data();
}

void BorderedRows::fill(int y, uint8_t* out) const {
    const int place = placeOf(y, wholeHeight, source.h), channels = source.channels;
    if (place < 0) {
        std::memset(out, 0, size_t(source.w + 2 * margin) * size_t(channels));
        return;
    }
    const uint8_t* in = source.row(place);
    const auto put = [&](int x, int from) {
        for (int i = 0; i < channels; ++i)
            out[(x + margin) * channels + i] = from < 0 ? 0 : in[from * source.stepX + i];
    };
    for (int i = 0; i < margin; ++i) {
        put(i - margin, sides[size_t(i)]);
        put(source.w + i, sides[size_t(margin + i)]);
    }
    if (source.dense()) {
        std::memcpy(out + margin * channels, in, size_t(source.w) * size_t(channels));
    } else {
        for (int x = 0; x < source.w; ++x)
            put(x, x);
    }
}
