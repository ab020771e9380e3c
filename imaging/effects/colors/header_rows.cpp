/*
 * Gives access to the pixels of an image header row by row, whatever its plane layout. The
 * constructor looks up the planes, derives the kind from them and fills a palette of 256 colours,
 * which the colour reader uses for indices, bits and greys. The other methods rely on these
 * results, so callers have to check the kind before they choose between colours and samples.
 */
#include "imaging/effects/colors/header_rows.h"

#include <algorithm>
#include <vector>

#include "imaging/core/index_rows.h"

// The result points into header.planes, so the planes have to stay in place as long as this object
// is used.
KblPlane* HeaderRows::find(int kind) const {
    const auto plane =
        std::find_if(header.planes.begin(), header.planes.end(), [&](const KblPlane& one) { return one.kind == kind; });
    return plane == header.planes.end() ? nullptr : &*plane;
}

HeaderRows::HeaderRows(tagKblImageHeader& header)
    : header(header)
    , blue(find(KblPlane::blue))
    , green(find(KblPlane::green))
    , red(find(KblPlane::red))
    , index(find(KblPlane::grey) ? find(KblPlane::grey) : find(KblPlane::index))
    , mask(nullptr) {
    // Three complete channels win over a grey or index plane. If there is neither, the kind stays
    // unknown, and there is no plane to read colours or samples from.
    if (blue && green && red)
        what = HeaderKind::colors;
    else if (index)
        what = header.bitsPerSample == 1       ? HeaderKind::bits
               : index->kind == KblPlane::grey ? HeaderKind::grey
                                               : HeaderKind::indexed;
    if (header.mask && header.mask->bitsPerSample == 1 && !header.mask->planes.empty() &&
        header.mask->planes[0].kind != KblPlane::index)
        mask = &header.mask->planes[0];
    // Entries beyond a short palette keep the ramp, so each byte value has a colour: with 16
    // palette colours, sample 20 becomes grey level 20.
    for (int i = 0; i < 256; ++i) {
        const BYTE level = header.paletteKind == tagKblImageHeader::invertedRamp ? BYTE(255 - i) : BYTE(i);
        palette[i] = {level, level, level, 0};
        if (header.paletteKind == tagKblImageHeader::colors && size_t(i) < header.palette.size()) {
            const KblPaletteColor& color = header.palette[size_t(i)];
            palette[i] = {color.blue, color.green, color.red, 0};
        }
    }
    // The plain ramp would show a set bit as level 1, which is nearly black.
    if (what == HeaderKind::bits && header.palette.empty()) palette[1] = {255, 255, 255, 0};
}

void HeaderRows::samples(int y, uint8_t* out) const {
    unpackIndices(rowOf(*index, y), header.bitsPerSample, header.width, out);
}

void HeaderRows::colors(int y, uint8_t* out) const {
    if (what == HeaderKind::colors) {
        const uint8_t *b = rowOf(*blue, y), *g = rowOf(*green, y), *r = rowOf(*red, y);
        // One step serves all three channels, so their samples must have the same spacing, whether
        // they are interleaved or in separate planes.
        const int step = blue->sampleStep;
        for (int x = 0; x < header.width; ++x, out += 3, b += step, g += step, r += step) {
            out[0] = *b;
            out[1] = *g;
            out[2] = *r;
        }
        return;
    }
    std::vector<uint8_t> indices(size_t(header.width));
    samples(y, indices.data());
    for (const uint8_t one : indices) {
        *out++ = palette[one].rgbBlue;
        *out++ = palette[one].rgbGreen;
        *out++ = palette[one].rgbRed;
    }
}

void HeaderRows::addHidden(int y, uint8_t* hidden) const {
    std::vector<uint8_t> marks(size_t(header.width));
    if (mask) {
        // The value that a mask bit has for transparent pixels: 1 for transparentBits, otherwise
        // 0.
        const uint8_t set = mask->kind == KblPlane::transparentBits;
        unpackIndices(rowOf(*mask, y), 1, header.width, marks.data());
        for (size_t x = 0; x < marks.size(); ++x)
            hidden[x] |= marks[x] == set;
    }
    if (what == HeaderKind::colors || header.transparentIndex < 0) return;
    samples(y, marks.data());
    for (size_t x = 0; x < marks.size(); ++x)
        hidden[x] |= marks[x] == header.transparentIndex;
}

void HeaderRows::putColors(int y, const uint8_t* colors) {
    uint8_t *b = rowOf(*blue, y), *g = rowOf(*green, y), *r = rowOf(*red, y);
    const int step = blue->sampleStep;
    for (int x = 0; x < header.width; ++x, colors += 3, b += step, g += step, r += step) {
        *b = colors[0];
        *g = colors[1];
        *r = colors[2];
    }
}

void HeaderRows::putSamples(int y, const uint8_t* samples) {
    packIndices(samples, header.bitsPerSample, header.width, rowOf(*index, y));
}

// Expects 0 or 1 per pixel, as addHidden leaves them in a cleared row. They are inverted for masks
// in which 0 means transparent.
void HeaderRows::putHidden(int y, const uint8_t* hidden) {
    if (!mask) return;
    std::vector<uint8_t> bits(hidden, hidden + header.width);
    if (mask->kind != KblPlane::transparentBits)
        for (uint8_t& bit : bits)
            bit = !bit;
    packIndices(bits.data(), 1, header.width, rowOf(*mask, y));
}

void HeaderRows::becomeGrey() {
    index->kind = KblPlane::grey;
    header.paletteKind = tagKblImageHeader::greyRamp;
    // The samples are no longer indices, so a remaining transparent index would hide all pixels of
    // that grey level.
    header.transparentIndex = -1;
    header.writesPalette = true;
    header.paletteCount = int(header.palette.size());
    for (size_t i = 0; i < header.palette.size(); ++i)
        header.palette[i] = {BYTE(i), BYTE(i), BYTE(i)};
}
