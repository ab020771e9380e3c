/*
 * Decodes rows of black and white fax data, stored as run lengths or as differences from the row
 * above. Each row is kept as the positions where its colour changes, because the next row may
 * refer to them, and its pixels are painted once it is complete. One reader runs through all rows,
 * so they must be read in order, and the first damaged row ends the decoding.
 */
#include <algorithm>

#include "graphic_filters/driver_support/fax_codes.h"
#include "graphic_filters/framework/filter_results.h"
#include "graphic_filters/import/tiffimport/strip_decoder.h"

namespace {
class BitReader {
public:
    explicit BitReader(std::span<const uint8_t> bytes)
        : bytes(bytes) {}
    uint32_t peek(int count) const { // count: at most 24; zeros follow the last byte
        uint32_t window = 0;
        for (size_t i = 0; i < 4; ++i)
            window = window << 8 | (at / 8 + i < bytes.size() ? bytes[at / 8 + i] : 0u);
        // Up to 7 bits of the window belong to earlier codes, which leaves at least 25. At bit 10,
        // the window starts with byte 1 and loses its first 2 bits.
        return window << at % 8 >> (32 - count);
    }
    void skip(int count) { at += size_t(count); }
    void toWholeByte() { at = (at + 7) / 8 * 8; }
    bool isAtEnd() const { return at >= bytes.size() * 8; }
    bool isBehindEnd() const { return at > bytes.size() * 8; }

private:
    std::span<const uint8_t> bytes;
    size_t at = 0;
};

// The positions in a row where the colour changes, beginning with the first black pixel.
class Changes {
public:
    void clear() { places.clear(); }
    void add(int place) { // two changes at the same position cancel each other
        if (!places.empty() && places.back() == place)
            places.pop_back();
        else
            places.push_back(place);
    }
    // The index of the first change behind `place` that ends the given colour.
    size_t behind(int place, bool fromBlack) const {
        // Changes at even indexes begin black and those at odd ones end it. With changes at 3 and
        // 7, place 3 gives index 1 in black; in white it gives 2, which `at` turns into the width.
        size_t i = size_t(std::ranges::upper_bound(places, place) - places.begin());
        if (i % 2 != size_t(fromBlack)) ++i;
        return i;
    }
    int at(size_t index, int width) const { return index < places.size() ? places[index] : width; }

    // Sets bits for black and clears none, so the row must be filled with zeros before.
    void paint(uint8_t* row, int width) const {
        for (size_t i = 0; i < places.size(); i += 2)
            for (int x = places[i]; x < at(i + 1, width); ++x)
                row[x / 8] |= uint8_t(0x80 >> x % 8);
    }

private:
    std::vector<int> places;
};

struct Mode {
    int bits, length;
    enum Kind { Pass, Horizontal, Vertical } kind;
    int shift = 0;
};
// No code is the beginning of another one, so the order of the search doesn't matter.
constexpr Mode modes[] = {
    {0b1, 1, Mode::Vertical, 0},       {0b011, 3, Mode::Vertical, 1},     {0b010, 3, Mode::Vertical, -1},
    {0b001, 3, Mode::Horizontal},      {0b0001, 4, Mode::Pass},           {0b000011, 6, Mode::Vertical, 2},
    {0b000010, 6, Mode::Vertical, -2}, {0b0000011, 7, Mode::Vertical, 3}, {0b0000010, 7, Mode::Vertical, -3}};

class FaxDecoder {
public:
    FaxDecoder(std::span<const uint8_t> bytes, int width)
        : in(bytes)
        , width(width) {}

    bool readRow(const TiffPicture& picture) {
        bool isFlat = picture.compression != TiffPicture::Fax4;
        if (picture.compression == TiffPicture::Fax3) {
            skipEndOfLine();
            if (picture.isTwoDimensional) isFlat = takeBit();
        }
        // The first row is compared with an empty one, which means all white.
        above = std::exchange(row, {});
        isBlack = false;
        const bool isWhole = isFlat ? readRuns() : readDifferences();
        if (picture.compression == TiffPicture::Huffman) in.toWholeByte();
        return isWhole && !in.isBehindEnd();
    }
    const Changes& current() const { return row; }

private:
    bool takeBit() {
        const bool bit = in.peek(1);
        in.skip(1);
        return bit;
    }

    // Skips at least eleven zeros and the following one. No other code has that many zeros.
    void skipEndOfLine() {
        constexpr int zeros = 11;
        // Without these zeros nothing is skipped, so the mark may be missing. The loop has to test
        // for the end, because the reader gives zeros there forever.
        if (in.peek(zeros) != 0) return;
        while (!in.isAtEnd() && !takeBit())
            ;
    }

    int readRun(bool isBlack) { // -1: invalid code
        int run = 0;
        // Codes of 64 or more are followed by another one: 128 and 5 make a run of 133, and a run
        // of exactly 64 needs a 0 after it.
        for (;;) {
            const auto& found = FaxCodes::of(isBlack).find(in.peek(FaxCodes::longestCode));
            if (found.run < 0 || in.isAtEnd()) return -1;
            in.skip(found.length);
            run += found.run;
            if (run > width) return -1;
            if (found.run < 64) return run;
        }
    }

    bool readRuns() {
        // Rows begin in white, so one that starts in black has a white run of 0 first. With a
        // width of 8, runs of 0, 5 and 3 store changes at 0 and 5.
        for (int place = 0; place < width;) {
            const int run = readRun(isBlack);
            if (run < 0 || place + run > width) return false;
            change(place += run);
        }
        return true;
    }

    bool readDifferences() {
        int place = -1; // before the first pixel
        while (place < width) {
            const auto* mode =
                std::ranges::find_if(modes, [&](const Mode& each) { return int(in.peek(each.length)) == each.bits; });
            if (mode == std::end(modes) || in.isAtEnd()) return false;
            in.skip(mode->length);
            // With changes at 3 and 7 above, a white start finds index 0: a pass then moves to 7
            // and keeps the colour, while a shift of 1 changes it at 4.
            const size_t next = above.behind(place, isBlack);
            if (mode->kind == Mode::Pass) {
                place = above.at(next + 1, width);
            } else if (mode->kind == Mode::Vertical) {
                const int to = above.at(next, width) + mode->shift;
                // Going back would break the rising order that the binary search in Changes needs.
                if (to < std::max(place, 0) || to > width) return false;
                change(place = to);
            } else {
                for (int i = 0; i < 2; ++i) {
                    const int run = readRun(isBlack);
                    if (run < 0 || std::max(place, 0) + run > width) return false;
                    change(place = std::max(place, 0) + run);
                }
            }
        }
        return true;
    }

    void change(int place) {
        isBlack = !isBlack;
        if (place < width) row.add(place);
    }

    BitReader in;
    const int width;
    Changes above, row;
    bool isBlack = false;
};
} // namespace

Decoded decodeFax(const TiffPicture& picture, std::span<const uint8_t> bytes, std::span<uint8_t> out, int width) {
    FaxDecoder decoder(bytes, width);
    const size_t rowBytes = picture.rowBytes(width);
    for (size_t at = 0; at < out.size(); at += rowBytes) {
        // The damaged row is neither painted nor counted.
        if (!decoder.readRow(picture)) return {at, damagedCode};
        decoder.current().paint(&out[at], width);
    }
    return {out.size(), 0};
}
