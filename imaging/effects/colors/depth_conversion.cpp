/*
 * Converts an image to another depth, row by row, into newly allocated pixels. The exported
 * function turns its arguments into a Wish. Unless 24 bits are wanted, the conversion then settles
 * the palette first, because the indices refer to it, and fills the rows with a grey ramp, the
 * nearest entries or dithered ones. Rows are independent of each other except in dithering, which
 * has to see them in order. The palette is copied to the target last.
 */
#include <algorithm>
#include <span>

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/palettes.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/colors/dither_rows.h"
#include "imaging/effects/colors/frequent_colors.h"
#include "imaging/effects/row_ticks.h"

namespace {
constexpr int reserveFlag = 128;

struct Wish {
    int depth = 24, dither = 0;
    bool fitted = false, reserveLast = false, grey = false;
    const PALETTEENTRY* palette = nullptr;
    KblYield progress = nullptr;
};

// The weights add up to 100, so dividing by 100 keeps a grey level: three bytes of 128 give 12800
// and then 128.
int greySum(const uint8_t* pixel) { return 30 * pixel[2] + 59 * pixel[1] + 11 * pixel[0]; }
// A divisor below 100 lightens, and the limit applies before the cast could wrap. With 85, a level
// of 128 becomes 150, while 255 gives 300 and is cut to 255.
uint8_t greyOf(const uint8_t* pixel, int divisor, int most = 255) {
    return uint8_t(std::min(greySum(pixel) / divisor, most));
}

class DepthConversion {
public:
    // Fitting a palette takes a pass over the rows of its own, so the ticks have to know whether
    // one or two passes come.
    DepthConversion(const PixelMemory& source, const Wish& wish)
        : source(source)
        , wish(wish)
        , ticks(wish.progress, wish.fitted ? 2 : 1)
        , target(newPixels(source.width, source.height, wish.depth)) {}

    Pixels run() {
        if (wish.depth == 24) return expand();
        palette = choosePalette();
        if (wish.grey)
            eachRow(&DepthConversion::greyRow);
        else if (wish.dither == 0)
            pickNearest();
        else if (wish.dither <= 3)
            dither(Dither(wish.dither));
        std::copy(palette.begin(), palette.end(), target->colors.begin());
        return target;
    }

private:
    Pixels expand() {
        ticks.rows(source.height, target->rowBytes, [&](int from, int to) {
            for (int y = from; y < to; ++y)
                trueColorRow(source, source.row(y), target->row(y));
        });
        return target;
    }

    std::vector<RGBQUAD> choosePalette() {
        // The flag counts as 1, so a reserved entry leaves 15 or 255 colours and no search in them
        // can return the last index.
        const size_t used = target->colors.size() - wish.reserveLast;
        if (!wish.grey && wish.fitted)
            return frequentColors(source, wish.depth, wish.dither != 0, wish.reserveLast, [&] { ticks.row(); });
        std::vector<RGBQUAD> colors(target->colors.begin(), target->colors.begin() + ptrdiff_t(used));
        // A given palette is read up to this count, so the caller's array needs at least that many
        // entries.
        for (size_t i = 0; i < used; ++i) {
            if (wish.grey)
                colors[i] = {BYTE(i), BYTE(i), BYTE(i), 0};
            else if (wish.palette)
                colors[i] = {wish.palette[i].peBlue, wish.palette[i].peGreen, wish.palette[i].peRed, 0};
        }
        return colors;
    }

    void eachRow(void (DepthConversion::*convert)(const uint8_t* row, uint8_t* buffer, uint8_t* indices) const) {
        ticks.rows(source.height, source.rowBytes * 2, [&](int from, int to) {
            // Each range has its own buffers, so ranges share no memory that they write to.
            std::vector<uint8_t> buffer(size_t(source.width) * 3), indices(size_t(source.width));
            for (int y = from; y < to; ++y) {
                (this->*convert)(source.row(y), buffer.data(), indices.data());
                packIndices(indices.data(), wish.depth, source.width, target->row(y));
            }
        });
    }

    void greyRow(const uint8_t* row, uint8_t* buffer, uint8_t* indices) const {
        // With a reserved entry the ramp has 255 greys, so white becomes 254 instead of 255.
        const int most = int(palette.size()) - 1;
        trueColorRow(source, row, buffer);
        for (int x = 0; x < source.width; ++x)
            indices[x] = greyOf(buffer + 3 * x, 100, most);
    }
    void colorRow(const uint8_t* row, uint8_t* buffer, uint8_t* indices) const {
        // Rows of 24 bits already have the right layout and are read in place. Nothing is written
        // through the pointer after the cast.
        if (source.bitsPerPixel == 24)
            buffer = const_cast<uint8_t*>(row);
        else
            trueColorRow(source, row, buffer);
        for (int x = 0; x < source.width; ++x)
            indices[x] = nearest(buffer + 3 * x);
    }
    // Relies on the map that pickNearest() fills beforehand.
    void indexRow(const uint8_t* row, uint8_t*, uint8_t* indices) const {
        unpackIndices(row, source.bitsPerPixel, source.width, indices);
        for (int x = 0; x < source.width; ++x)
            indices[x] = map[indices[x]];
    }

    void pickNearest() {
        if (source.colors.empty()) {
            nearest = NearestTable(palette);
            return eachRow(&DepthConversion::colorRow);
        }
        // Searching once for each colour of the source, at most 256 times, replaces a search for
        // each pixel.
        for (size_t i = 0; i < source.colors.size(); ++i)
            map[i] = uint8_t(nearestColor(palette, source.colors[i]));
        eachRow(&DepthConversion::indexRow);
    }

    // Starts at the bottom row, which is the first one in memory.
    void dither(Dither kind) {
        nearest = NearestTable(palette);
        const bool grey = wish.depth == 1;
        const auto rows = grey ? ditherGrey(kind, source.width) : ditherColors(kind, source.width, palette, nearest);
        std::vector<uint8_t> current(size_t(source.width) * 3), following(current), indices(size_t(source.width));
        loadRow(source.height - 1, grey, current);
        for (int y = source.height - 1; y >= 0; --y) {
            // Error diffusion changes the row below as well, so that row has to be loaded before
            // this one is dithered. The swap then makes it the current one without loading it
            // again.
            if (y > 0) loadRow(y - 1, grey, following);
            rows->next(current.data(), y > 0 ? following.data() : nullptr, indices.data());
            packIndices(indices.data(), wish.depth, source.width, target->row(y));
            current.swap(following);
            ticks.row();
        }
    }

    // Dithered greys are slightly lighter than others, so that shadows keep their details in print.
    void loadRow(int y, bool grey, std::vector<uint8_t>& out) const {
        trueColorRow(source, source.row(y), out.data());
        if (!grey) return;
        const int divisor = source.colors.empty() ? 85 : 90;
        // Works in place: the grey of pixel x goes to byte x, which is never behind the three
        // bytes just read at 3 * x.
        for (int x = 0; x < source.width; ++x)
            out[size_t(x)] = greyOf(out.data() + 3 * x, divisor);
    }

    const PixelMemory& source;
    const Wish wish;
    RowTicks ticks;
    const Pixels target;
    std::vector<RGBQUAD> palette;
    NearestTable nearest;
    std::array<uint8_t, 256> map{}; // maps indices of the source to the new palette
};
} // namespace

HIMAGE KBLColorConvert(HIMAGE source, int bitsPerPixel, int dither, int paletteMode, int grey,
                       const PALETTEENTRY* palette, KblYield progress) {
    return kxlExported([&]() -> HIMAGE {
        const ReadLock reading(source);
        if (!reading) return 0;
        Wish wish{.progress = progress};
        // A source with 32 bits keeps the defaults and becomes 24 bits, whatever the other
        // arguments are.
        if (reading.pixels().bitsPerPixel != 32) {
            wish.depth = grey ? 8 : std::min(24, normalDepth(int16_t(bitsPerPixel)));
            wish.grey = grey;
            wish.dither = grey || wish.depth == 24 ? 0 : uint16_t(dither);
            // With 1 bit, a reserved entry would leave a single colour, so the flag has no effect
            // there.
            wish.reserveLast = (paletteMode & reserveFlag) && (wish.depth == 4 || wish.depth == 8);
            // The reserve flag is masked out before the comparison, so that 129 means a fitted
            // palette with a free last entry.
            wish.fitted = (paletteMode & 0x7FFF & ~reserveFlag) == 1 && wish.depth < 24 && !grey;
            wish.palette = palette;
        }
        return createImage(DepthConversion(reading.pixels(), wish).run()).release();
    });
}
