/*
 * Draws a page in horizontal bands on several threads and supplies its rows as red, green and blue
 * bytes. row() starts the band it needs and the following ones, one for each buffer, waits for its
 * own and returns a pointer into the buffer. The buffers are used in turn, so a pointer is valid
 * only until a later band takes its buffer. The draw callback must be able to run on several
 * threads at once.
 */
#include "graphic_filters/export/tiffexport/page_painting.h"

#include "platform/base/parallel.h"
#include "platform/base/vector_loops.h"
#include "platform/graphics/pattern_scale.h"

namespace {
constexpr int screen = 96; // dots per inch

VECTOR_LOOP void takeColors(const uint8_t* __restrict from, uint8_t* __restrict to, int count) {
    for (int x = 0; x < count; ++x) {
        to[3 * x] = from[4 * x + 2]; // red comes first
        to[3 * x + 1] = from[4 * x + 1];
        to[3 * x + 2] = from[4 * x];
    }
}

void takeMeans(const uint8_t* upper, const uint8_t* lower, uint8_t* to, int count) {
    for (int x = 0; x < count; ++x, to += 3, upper += 8, lower += 8)
        for (int part = 0; part < 3; ++part)
            to[2 - part] = uint8_t((upper[part] + upper[part + 4] + lower[part] + lower[part + 4] + 2) / 4);
}
} // namespace

PagePainting::PagePainting(SIZE size, int dotsPerInch, Edges edges, Draw draw, Ask ask)
    : whole(size)
    , edges(edges)
    , patternScale(std::clamp((dotsPerInch * edges + screen / 2) / screen, 1, 64))
    , draw(std::move(draw))
    , ask(std::move(ask)) {
    constexpr int64_t fewPixels = 1 << 21, mostPixels = 1 << 22; // in a band
    const int64_t rowPixels = int64_t(size.cx) * edges * edges;
    const int threads = threadsFor(size_t(rowPixels * size.cy), fewPixels);
    // Limits the memory of a band, but also its share of the page, so that each thread gets work.
    // For 1000 by 1000 pixels with `edges` 2 and two threads, 1048 rows would be allowed, and 500
    // are taken.
    bandRows = int(std::clamp<int64_t>(mostPixels / rowPixels, 1, (size.cy + threads - 1) / threads));
    bands.resize(size_t(threads));
    for (Band& band : bands)
        band.pixels = createPixels({size.cx * edges, bandRows * edges, 32, true});
}

const uint8_t* PagePainting::row(int y) {
    const int number = y / bandRows, count = int(bands.size());
    Band& band = bands[size_t(number % count)];
    if (number != current) {
        current = number;
        // begin() ignores bands that are under way, so moving on by one band starts just one new
        // one, in the buffer of the band left behind.
        for (int next = number; next < number + count && next * bandRows < whole.cy; ++next)
            begin(bands[size_t(next % count)], next);
        if (band.painting.valid()) { // otherwise the band is finished
            while (band.painting.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready)
                ask();
            // Passes on an exception from drawing and makes the future invalid, which marks the
            // band as finished.
            band.painting.get();
        }
    }
    return band.pixels->bits + size_t(whole.cx) * 3 * size_t(y % bandRows);
}

void PagePainting::begin(Band& band, int number) {
    if (band.number == number) return;
    band.number = number;
    // The task refers to the band and reads its number, so the number must be set before and
    // `bands` must not be resized later.
    band.painting = std::async(std::launch::async, [this, &band] { drawBand(band.pixels, band.number * bandRows); });
}

void PagePainting::drawBand(const Pixels& band, int top) const {
    const HDC dc = CreateCompatibleDC(nullptr);
    const CBitmap bitmap = bitmapFromPixels(band);
    SelectObject(dc, HBITMAP(bitmap));
    FillSolidRect(dc, {0, 0, band->width, band->height}, RGB(255, 255, 255));
    // Shifts the page up, so that the band's first row lands at the top of its bitmap: row 200
    // with `edges` 2 gives -400.
    SetViewportOrgEx(dc, 0, -top * edges);
    SetBrushOrgEx(dc, 0, -top * edges); // continues patterns from the band above
    SetPatternScale(dc, patternScale);
    draw(dc, {whole.cx * edges, whole.cy * edges});
    DeleteDC(dc);

    // A separate row is needed because takeColors() requires that its source and target don't
    // overlap.
    std::vector<uint8_t> colors(size_t(whole.cx) * 3);
    uint8_t* to = band->bits;
    for (int y = 0; y < bandRows; ++y) {
        if (edges == Smooth)
            takeMeans(band->row(2 * y), band->row(2 * y + 1), colors.data(), whole.cx);
        else
            takeColors(band->row(y), colors.data(), whole.cx);
        to = std::ranges::copy(colors, to).out; // overwrites only pixels that were read already
    }
}
