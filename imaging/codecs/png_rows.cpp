/*
 * Filters and compresses the rows of a picture in bands on several threads, and writes them as the
 * data chunks of a PNG file. pack() makes each band a piece of raw deflate data, primed with the
 * filtered rows before it, so that the pieces joined in order form one stream. packRows() adds the
 * zlib header and the combined checksum around them, then ends the file. Whatever must precede the
 * picture data has to be written before that call.
 */
#include "imaging/codecs/png_rows.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include <zlib.h>

#include "platform/base/parallel.h"

void PngRows::copy(int y, uint8_t* to) const {
    const uint8_t* from = pixels.row(y);
    // Pictures below 24 bits are copied as they are. Pixels of 24 bits are stored blue first,
    // while PNG wants red first, followed by the opacity if there is any.
    if (pixels.bitsPerPixel < 24) {
        std::memcpy(to, from, pixels.rowBytes);
        return;
    }
    const uint8_t* opacity = alpha ? alpha->row(y) : nullptr;
    for (int x = 0; x < pixels.width; ++x, from += 3) {
        *to++ = from[2];
        *to++ = from[1];
        *to++ = from[0];
        if (opacity) *to++ = opacity[x];
    }
}

namespace {
constexpr size_t window = 32 << 10; // the maximum distance of repetitions in compressed data
constexpr size_t bandBytes = 512 << 10;

// ---- filters: the differences of a row from neighbouring pixels -----------------------------------------------------

int nearestNeighbour(int left, int above, int corner) {
    // The guess is left + above - corner, and the nearest neighbour wins. With left 10, above 20
    // and corner 12 the guess is 18, the distances are 8, 2 and 6, and the result is 20. Ties must
    // go to left, then above, since readers repeat this choice.
    const int toLeft = std::abs(above - corner), toAbove = std::abs(left - corner);
    const int toCorner = std::abs(left + above - 2 * corner);
    return toLeft <= toAbove && toLeft <= toCorner ? left : toAbove <= toCorner ? above : corner;
}

// Returns the sum of the absolute differences. Rows must begin with a pixel of zeros.
template <typename Guess>
unsigned filter(const uint8_t* row, const uint8_t* above, size_t step, size_t count, uint8_t* __restrict to,
                Guess&& guess) {
    unsigned sum = 0;
    for (size_t i = 0; i < count; ++i) {
        // Differences wrap at 256, and readers undo this by adding with the same wrap. For the
        // first pixel, row[i - step] falls on the zeros in front of the row.
        const auto difference = uint8_t(row[i] - guess(row[i - step], above[i], above[i - step]));
        to[i] = difference;
        // Taken as signed, a difference of 250 is -6 and counts as 6.
        sum += unsigned(std::abs(int8_t(difference)));
    }
    return sum;
}

class Filters {
public:
    explicit Filters(const PngRows& rows)
        : rows(rows)
        , step(rows.alpha ? 4 : 3)
        , count(size_t(rows.pixels.width) * step)
        , row(step + std::max(count, rows.bytes()))
        , above(row.size())
        , tried(1 + count)
        , best(1 + count) {}

    std::vector<uint8_t> filtered(int from, int to) {
        std::vector<uint8_t> all;
        all.reserve((1 + count) * size_t(to - from));
        // The first swap turns this row into the one above. It must be zeros at the top of the
        // picture; further down it is replaced by the real previous row. copy() starts behind the
        // first pixel, which therefore stays zero in both buffers.
        std::ranges::fill(row, 0);
        if (from > 0) rows.copy(from - 1, &row[step]);
        for (int y = from; y < to; ++y) {
            row.swap(above);
            rows.copy(y, &row[step]);
            choose();
            all.insert(all.end(), best.begin(), best.end());
        }
        return all;
    }

private:
    // Chooses the filter with the smallest differences, which nearly always compresses best.
    void choose() {
        unsigned least = UINT_MAX;
        uint8_t number = 0;
        const auto attempt = [&](auto guess) {
            // Each attempt overwrites `tried` completely, and a swap keeps it if it is strictly
            // better, so a tie goes to the earlier filter. The byte in front of the row is the
            // filter's number.
            const unsigned sum = filter(&row[step], &above[step], step, count, &tried[1], guess);
            tried[0] = number++;
            if (sum >= least) return;
            least = sum;
            best.swap(tried);
        };
        // The order of these attempts gives the numbers 0 to 4 that PNG assigns to the filters, so
        // it must not change.
        attempt([](int, int, int) { return 0; });
        attempt([](int left, int, int) { return left; });
        attempt([](int, int above, int) { return above; });
        attempt([](int left, int above, int) { return (left + above) / 2; });
        attempt(nearestNeighbour);
    }

    const PngRows& rows;
    // Members are initialized in this order: the buffers take their sizes from `step` and `count`,
    // and `above` from `row`.
    const size_t step, count;
    std::vector<uint8_t> row, above, tried, best;
};

// ---- compression: in bands, each of which can refer to the end of the previous one ----------------------------------

struct Band {
    std::vector<uint8_t> packed;
    uLong checksum = 0;
    size_t size = 0; // of the uncompressed data
};

Band pack(const PngRows& rows, int from, int to) {
    Filters filters(rows);
    // Enough earlier rows to fill the window: with 3000 bytes a row, 32768 / 3001 + 1 = 11 rows.
    // Filtering them again gives the same bytes as in the previous band, because the choice
    // depends only on a row and the one above it. The first band has none.
    const int known = std::min(from, int(window / (rows.bytes() + 1)) + 1);
    std::vector<uint8_t> before = filters.filtered(from - known, from), all = filters.filtered(from, to);
    const size_t used = std::min(before.size(), window);
    const bool isLast = to == rows.pixels.height;

    z_stream stream{};
    // The negative window size asks for raw deflate data, without the header and checksum that
    // only the joined stream may have.
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -15, 8, Z_FILTERED) != Z_OK)
        throw KxlError::outOfMemory;
    if (used) deflateSetDictionary(&stream, before.data() + before.size() - used, uInt(used));
    // The 16 extra bytes leave room for the empty block which Z_SYNC_FLUSH appends.
    Band band{.packed = std::vector<uint8_t>(deflateBound(&stream, uLong(all.size())) + 16),
              .checksum = adler32_z(1, all.data(), all.size()),
              .size = all.size()};
    stream.next_in = all.data();
    stream.avail_in = uInt(all.size());
    stream.next_out = band.packed.data();
    stream.avail_out = uInt(band.packed.size());
    // A sync flush ends on a whole byte without marking the end of the stream, so that the next
    // band can follow. Only the last band may finish it.
    const int result = deflate(&stream, isLast ? Z_FINISH : Z_SYNC_FLUSH);
    // Output that fills the buffer completely may be cut off, so some room must be left over.
    const bool isWhole = result == (isLast ? Z_STREAM_END : Z_OK) && stream.avail_in == 0 && stream.avail_out > 0;
    band.packed.resize(band.packed.size() - stream.avail_out);
    deflateEnd(&stream);
    if (!isWhole) throw KxlError::write;
    return band;
}

void writeChunk(PngFile& file, const char* name, const std::vector<uint8_t>& data) {
    file.run([&] { png_write_chunk(file.png, reinterpret_cast<const png_byte*>(name), data.data(), data.size()); });
}
} // namespace

void packRows(PngFile& file, const PngRows& rows, const Transfer& transfer) {
    // Adding 1 keeps at least one row in a band, however long the rows are. With 3000 bytes a row
    // a band has 175 rows, and 400 rows make 3 bands.
    const int height = rows.pixels.height, bandRows = int(bandBytes / (rows.bytes() + 1)) + 1;
    const int bandCount = (height + bandRows - 1) / bandRows, threads = threadsFor(size_t(bandCount), 1);
    uLong checksum = 1;
    std::vector<Band> bands(size_t(threads) * 4); // a few for each core, to limit the memory
    for (int first = 0; first < bandCount; first += int(bands.size())) {
        const int count = std::min(int(bands.size()), bandCount - first);
        inParallel(count, threads, [&](int from, int to) {
            for (int i = from; i < to; ++i) {
                // Every task writes only to its own element of `bands`, so no lock is needed.
                const int top = (first + i) * bandRows;
                bands[size_t(i)] = pack(rows, top, std::min(top + bandRows, height));
            }
        });
        for (int i = 0; i < count; ++i) {
            auto& [packed, sum, size] = bands[size_t(i)];
            // Each band's checksum was started afresh at 1. Combining them needs the uncompressed
            // sizes and the order of the picture.
            checksum = adler32_combine(checksum, sum, z_off_t(size));
            if (first + i == 0) packed.insert(packed.begin(), {0x78, 0x9C}); // the zlib header
            // The checksum ends the zlib stream, highest byte first. A picture with a single band
            // gets both the header and this.
            if (first + i == bandCount - 1)
                for (const int shift : {24, 16, 8, 0})
                    packed.push_back(uint8_t(checksum >> shift));
            writeChunk(file, "IDAT", packed);
            transfer.report(std::min((first + i + 1) * bandRows, height) - 1, height);
        }
    }
    writeChunk(file, "IEND", {});
}
