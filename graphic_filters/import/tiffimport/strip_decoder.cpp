/*
 * Turns the compressed bytes of a strip or tile into complete rows. decodeStrip first limits the
 * rows to what the bytes could hold, then lets the decoder for the compression fill them, cuts off
 * an incomplete last row and finally undoes the predictor. Errors are returned along with the rows
 * that were decoded before them.
 */
#include "graphic_filters/import/tiffimport/strip_decoder.h"

#include <algorithm>

#include "graphic_filters/framework/filter_results.h"

namespace {
// The number of rows that these bytes can contain at most, so that damaged files don't allocate much memory.
int possibleRows(const TiffPicture& picture, size_t bytes, const StripShape& shape) {
    // Two bytes of PackBits give at most 128, and a fax row takes at least one bit, so a byte
    // holds up to 8 rows.
    constexpr size_t mostOfLzw = 4096, mostOfPackBits = 64, rowsOfFaxByte = 8;
    const auto upTo = [&](size_t rows) { return int(std::min<size_t>(size_t(shape.rows), rows)); };
    switch (picture.compression) {
    case TiffPicture::Lzw: return upTo(bytes * mostOfLzw / shape.rowBytes + 1);
    case TiffPicture::PackBits: return upTo(bytes * mostOfPackBits / shape.rowBytes + 1);
    case TiffPicture::Plain: return upTo(bytes / shape.rowBytes);
    default: return upTo(bytes * rowsOfFaxByte);
    }
}

Decoded copyPlain(std::span<const uint8_t> bytes, std::span<uint8_t> out) {
    const size_t count = std::min(bytes.size(), out.size());
    std::copy_n(bytes.begin(), count, out.begin());
    return {count, count < out.size() ? int(missingData) : 0};
}

void addLeftNeighbours(std::span<uint8_t> row, size_t samples) {
    // Works from left to right because each sum needs the finished byte before it. With 3 samples,
    // 10 20 30 1 2 3 becomes 10 20 30 11 22 33; sums wrap at 256.
    for (size_t i = samples; i < row.size(); ++i)
        row[i] = uint8_t(row[i] + row[i - samples]);
}
} // namespace

Decoded decodePackBits(std::span<const uint8_t> bytes, std::span<uint8_t> out, size_t rowBytes) {
    size_t in = 0, at = 0;
    while (at < out.size()) {
        if (in >= bytes.size()) return {at, missingData};
        // Heads from 0 copy head + 1 bytes; negative ones repeat the next byte, so -2 gives it 3
        // times.
        const int head = int8_t(bytes[in++]);
        if (head == -128) continue;
        const size_t leftInRow = rowBytes - at % rowBytes; // no run continues in the next row
        const size_t count = std::min<size_t>(size_t(head < 0 ? 1 - head : head + 1), leftInRow);
        const size_t needed = head < 0 ? 1 : count;
        if (needed > bytes.size() - in) return {at, missingData};
        if (head < 0)
            std::fill_n(out.begin() + long(at), count, bytes[in]);
        else
            std::copy_n(bytes.begin() + long(in), count, out.begin() + long(at));
        in += needed;
        at += count;
    }
    return {at, 0};
}

DecodedStrip decodeStrip(const TiffPicture& picture, std::span<const uint8_t> bytes, const StripShape& shape) {
    DecodedStrip strip;
    const int rows = possibleRows(picture, bytes.size(), shape);
    // New bytes are zero, which the fax decoder relies on, as it sets black pixels only.
    strip.rows.resize(shape.rowBytes * size_t(rows));
    Decoded decoded;
    switch (picture.compression) {
    case TiffPicture::Lzw: decoded = decodeLzw(bytes, strip.rows); break;
    case TiffPicture::PackBits: decoded = decodePackBits(bytes, strip.rows, shape.rowBytes); break;
    case TiffPicture::Plain: decoded = copyPlain(bytes, strip.rows); break;
    default: decoded = decodeFax(picture, bytes, strip.rows, shape.width);
    }
    strip.error = decoded.error ? decoded.error : rows < shape.rows ? int(missingData) : 0;
    // With rows of 100 bytes, 250 decoded bytes keep 200.
    strip.rows.resize(decoded.filled / shape.rowBytes * shape.rowBytes);
    // This must wait until the strip is decoded, because LZW copies strings from its earlier
    // output. Separate planes have one sample per pixel.
    if (picture.predictor == 2 && picture.compression == TiffPicture::Lzw)
        for (size_t at = 0; at < strip.rows.size(); at += shape.rowBytes)
            addLeftNeighbours(std::span(strip.rows).subspan(at, shape.rowBytes),
                              size_t(picture.isPlanar ? 1 : picture.samples));
    return strip;
}
