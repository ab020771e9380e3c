/*
 * Turns rows of red, green and blue into palette indices. The constructor settles the palette:
 * fixed for greys and eight colours, otherwise chosen from the colours counted in the source,
 * which must then allow a second reading. After that, row() converts to grey if needed and either
 * takes the nearest colour or dithers. Dithering carries differences from one row to the next in
 * `lost`, hence the fixed reading order.
 */
#include "graphic_filters/export/tiffexport/reduced_rows.h"

#include <algorithm>
#include <array>

#include "graphic_filters/export/tiffexport/color_count.h"

namespace {
constexpr COLORREF black = RGB(0, 0, 0), white = RGB(255, 255, 255);
const std::vector<COLORREF> eight = {
    white, black, RGB(0, 0, 255), RGB(0, 255, 0), RGB(255, 0, 0), RGB(0, 255, 255), RGB(255, 0, 255), RGB(255, 255, 0)};

// The count must be at least 2. Multiplying RGB(1, 1, 1) by a level puts it into all three parts;
// 16 levels are 17 apart: 0, 17, 34 and so on up to 255.
std::vector<COLORREF> grays(int count) {
    std::vector<COLORREF> all;
    for (int i = 0; i < count; ++i)
        all.push_back(RGB(1, 1, 1) * COLORREF(i * 255 / (count - 1)));
    return all;
}

ColorCount count(PixelRows& source) {
    ColorCount found;
    for (int y = 0; y < source.size().cy; ++y)
        found.add(source.row(y), source.size().cx);
    return found;
}

std::vector<COLORREF> colorsFor(PixelRows& source, PixelFormat format) {
    switch (format) {
    case PixelFormat::BiLevel: return grays(2);
    case PixelFormat::Gray16: return grays(16);
    case PixelFormat::Gray256: return grays(256);
    case PixelFormat::Colors8: return eight;
    case PixelFormat::Colors16: {
        constexpr size_t most = 16;
        const ColorCount found = count(source);
        if (found.hasAtMost(most)) return found.choose(most);
        // Eight chosen colours and the eight fixed ones fill the 16 places.
        std::vector<COLORREF> colors = found.choose(most - eight.size());
        colors.insert(colors.end(), eight.begin(), eight.end());
        return colors;
    }
    default: {
        constexpr size_t most = 256;
        const ColorCount found = count(source);
        if (found.hasAtMost(most)) return found.choose(most);
        std::vector<COLORREF> colors = found.choose(most - 2);
        colors.insert(colors.end(), {black, white}); // for texts and paper
        return colors;
    }
    }
}
} // namespace

// `mixes` must stay declared before `table`, whose initializer reads it.
ReducedRows::ReducedRows(PixelRows& source, PixelFormat format)
    : source(source)
    , isGray(format == PixelFormat::BiLevel || format == PixelFormat::Gray16 || format == PixelFormat::Gray256)
    , mixes(format != PixelFormat::Colors256 && format != PixelFormat::Gray256)
    , table(colorsFor(source, format), mixes ? ColorTable::Own : ColorTable::Any)
    , indices(size_t(source.size().cx)) {
    // The extra entry at each end takes what the edge pixels pass outwards, so mixDots() needs no
    // checks for the borders.
    if (mixes) lost.resize(indices.size() + 2);
}

const uint8_t* ReducedRows::row(int y) {
    const uint8_t* from = source.row(y);
    if (isGray) {
        gray.resize(indices.size() * 3);
        // The weights add up to 100, so white stays 255; pure red becomes 30 * 255 / 100 = 76.
        for (size_t i = 0; i < gray.size(); i += 3)
            std::fill_n(&gray[i], 3, uint8_t((30 * from[i] + 59 * from[i + 1] + 11 * from[i + 2]) / 100));
        from = gray.data();
    }
    if (mixes) {
        mixDots(from);
    } else {
        for (uint8_t& index : indices) {
            index = uint8_t(table.nearest(RGB(from[0], from[1], from[2])));
            from += 3;
        }
    }
    return indices.data();
}

// Dithers a row after R. Floyd and L. Steinberg: the difference between a pixel and its palette colour is passed on to
// its neighbours. Colours of the palette stay unchanged, so that paper and texts remain clean.
void ReducedRows::mixDots(const uint8_t* from) {
    // After the swap, `above` holds what the previous row passed down, and `lost` starts at zero
    // to collect for the next row.
    std::vector<Loss> above(lost.size());
    lost.swap(above);
    Loss before{};
    for (size_t x = 0; x < indices.size(); ++x, from += 3) {
        const int own = table.find(RGB(from[0], from[1], from[2]));
        if (own >= 0) {
            indices[x] = uint8_t(own);
            // Differences that reach a pixel with an exact palette colour end here and aren't
            // passed further.
            before = {};
            continue;
        }
        Loss wanted;
        for (size_t part = 0; part < 3; ++part)
            wanted[part] = std::clamp(from[part] + above[x + 1][part] + before[part], 0, 255);
        indices[x] = uint8_t(table.nearest(RGB(wanted[0], wanted[1], wanted[2])));
        const COLORREF taken = table.colors()[indices[x]];
        for (size_t part = 0; part < 3; ++part) {
            const int missing = wanted[part] - int(taken >> 8 * part & 0xFF);
            // About 7, 5, 3 and 1 sixteenths go right, below, below left and below right: 160 is
            // split into 70, 50, 30 and 10.
            const int most = missing * 7 / 16, step = missing / 8;
            before[part] = most;
            lost[x + 1][part] += most - step;
            lost[x][part] += most - 2 * step;
            lost[x + 2][part] += most - 3 * step;
        }
    }
}
