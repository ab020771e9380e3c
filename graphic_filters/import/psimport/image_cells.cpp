/*
 * Turns the raw samples of a picture into cells: a stencil of 1 bit, or colours with or without
 * alpha. ImageSamples::begin() decides whether rows can be converted while they arrive; otherwise
 * take() collects the bytes of each source and cellsOf() converts them at the end. There,
 * RowFinder locates samples, PixelMaker turns them into colours, and a separate mask is merged in
 * last. Data that ends early gives fewer rows instead of an error.
 */
#include "graphic_filters/import/psimport/image_cells.h"

#include <map>

#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/import/psimport/color_space.h"
#include "platform/base/numbers.h"
#include "platform/base/vector_loops.h"

namespace {
constexpr uint64_t largestPicture = 1ull << 31; // in bytes

// Rows start at whole bytes, so the size is rounded up: 10 samples of 1 bit take 2 bytes.
size_t bytesFor(size_t samples, int bits) { return (samples * size_t(bits) + 7) / 8; }

// Samples are packed from the highest bit down. The loop also handles those that cross bytes: with
// 12 bits, sample 1 starts in the middle of byte 1.
uint32_t sampleAt(const uint8_t* row, size_t index, int bits) {
    if (bits == 8) return row[index];
    if (bits == 1) return row[index / 8] >> (7 - index % 8) & 1;
    uint32_t value = 0;
    for (size_t at = index * size_t(bits), end = at + size_t(bits); at < end; ++at)
        value = value << 1 | (row[at / 8] >> (7 - at % 8) & 1);
    return value;
}

// Finds the samples of each row, and those of its mask.
class RowFinder {
public:
    // Keeps a reference, so the samples must outlive the finder. With 100 columns, 3 components
    // and 8 bits, a row takes 300 bytes in a single source, but 100 in each of three.
    explicit RowFinder(const ImageSamples& samples)
        : samples(samples)
        , inEach(size_t(samples.components) / samples.sources.size())
        , rowBytes(bytesFor(size_t(samples.columns) * inEach, samples.bits)) {
        if (samples.mask && samples.mask->place == ImageMask::BetweenRows) {
            // The number of mask rows in front of one picture row: 20 mask rows for 10 picture
            // rows give 2.
            maskRows = std::max(samples.mask->rows / samples.rows, 1);
            maskRowBytes = bytesFor(size_t(samples.mask->columns), 1);
        }
    }
    size_t step() const { return rowBytes + maskRowBytes * size_t(maskRows); }
    // The shortest source decides, and a partial row doesn't count: 950 bytes at a step of 100
    // give 9 rows.
    int completeRows() const {
        size_t rows = size_t(samples.rows);
        for (const Bytes& source : samples.sources)
            rows = std::min(rows, source.size() / step());
        return int(rows);
    }
    // The row must be below completeRows(), as nothing is checked here. With three sources,
    // component 2 is the first sample of a pixel in source 2; with one source, it is the third.
    uint32_t sample(int row, int column, size_t component) const {
        const Bytes& source = samples.sources[component / inEach];
        const uint8_t* start = source.data() + size_t(row) * step() + maskRowBytes * size_t(maskRows);
        return sampleAt(start, size_t(column) * inEach + component % inEach, samples.bits);
    }
    // Extracts the mask, whose rows are stored in front of each row of the picture.
    Bytes takeMask() const {
        // The mask ends with the last complete picture row. masked() works out the number of mask
        // rows from this size, so both stay aligned if the data ends early.
        Bytes mask;
        for (int row = 0, rows = completeRows(); row < rows; ++row) {
            const auto start = samples.sources[0].begin() + long(size_t(row) * step());
            mask.insert(mask.end(), start, start + long(maskRowBytes * size_t(maskRows)));
        }
        return mask;
    }

private:
    const ImageSamples& samples;
    size_t inEach, rowBytes, maskRowBytes = 0;
    int maskRows = 0;
};

// Returns null if the size exceeds the limit or memory is short, so callers must check the result.
std::shared_ptr<Cells> emptyCells(int columns, int rows, int bits) {
    auto cells = std::make_shared<Cells>();
    cells->columns = columns;
    cells->rows = rows;
    cells->bits = bits;
    const auto size = (CheckedSize(cellRowBytes(columns, bits)) * uint64_t(rows)).upTo(largestPicture);
    return size && tryResize(cells->data, *size) ? cells : nullptr;
}

// Makes a mask in which ones are painted.
std::shared_ptr<Cells> stencil(const ImageSamples& samples, const RowFinder& finder) {
    const auto cells = emptyCells(samples.columns, finder.completeRows(), 1);
    if (!cells) return nullptr;
    cells->isMask = true;
    // Without decode values, or if they start with 0, zeros are the painted samples, and the bits
    // are inverted below.
    const bool paintsOnes = !samples.decode.empty() && samples.decode[0] != 0;
    // Source and cells have their own row lengths, so rows are copied one by one.
    const size_t to = cellRowBytes(samples.columns, 1), from = finder.step();
    for (int row = 0; row < cells->rows; ++row)
        for (size_t i = 0; i < from; ++i) {
            const uint8_t bits = samples.sources[0][size_t(row) * from + i];
            cells->data[size_t(row) * to + i] = paintsOnes ? bits : uint8_t(~bits);
        }
    // Inverting may have set the unused bits at the end of a row. With 10 columns, two bits of the
    // last byte count: 0xFF00 >> 2 leaves 0xC0 as its low byte.
    if (const int spare = samples.columns % 8)
        for (int row = 0; row < cells->rows; ++row)
            cells->data[size_t(row) * to + from - 1] &= uint8_t(0xFF00 >> spare);
    return cells;
}

// Converts one pixel at a time. The member key holds the raw samples of the current pixel, from
// which both its colour and the decision whether it is painted are taken.
class PixelMaker {
public:
    PixelMaker(const ImageSamples& samples, const RowFinder& finder, size_t firstComponent)
        : samples(samples)
        , finder(finder)
        , first(firstComponent)
        , count(size_t(samples.components) - firstComponent)
        , space(samples.space, count) {
        const double highest = double((uint64_t(1) << samples.bits) - 1);
        // Samples of indexed spaces are entry numbers and must arrive unchanged, so their usual
        // range ends at the highest sample instead of 1.
        const double usual = space.isIndexed() ? highest : 1;
        for (size_t i = 0; i < count; ++i) {
            const size_t at = 2 * (i + first);
            const bool isGiven = at + 1 < samples.decode.size();
            low.push_back(isGiven ? samples.decode[at] : 0);
            // A component is low + step * sample. Limits of 1 and 0 with 8 bits give low 1 and
            // step -1/255, so sample 255 becomes 0.
            step.push_back(((isGiven ? samples.decode[at + 1] : usual) - low.back()) / highest);
        }
        // Here decoding and converting would give back the same bytes, so pixel() copies the
        // samples directly. Comparing the steps exactly works because limits of 0 and 1 go through
        // the same division.
        isPlain = samples.bits == 8 && count == 3 && space.isRgb() && low == std::vector<double>{0, 0, 0} &&
                  step == std::vector<double>(3, 1 / highest);
    }

    // Returns false if the pixel isn't painted.
    bool pixel(int row, int column, uint8_t* out) {
        key.clear();
        for (size_t i = 0; i < count; ++i)
            key.push_back(finder.sample(row, column, i + first));
        if (isPlain) {
            std::copy(key.begin(), key.end(), out);
        } else {
            const ColorValue& color = known(key);
            std::copy_n(color.parts.begin(), 3, out);
        }
        return !isLeftOut();
    }

private:
    // Caches converted colours: most pictures have few, and the functions of tints are slow.
    const ColorValue& known(const std::vector<uint32_t>& key) {
        // Neighbouring pixels are often equal, and this spares them the search in the map. The
        // returned reference is to lastColor, so it holds its value until the next call.
        if (key == lastKey) return lastColor;
        lastKey = key;
        constexpr size_t mostKnown = 1 << 16;
        const auto found = colors.find(key);
        if (found != colors.end()) return lastColor = found->second;
        std::vector<double> parts;
        for (size_t i = 0; i < count; ++i)
            parts.push_back(low[i] + step[i] * key[i]);
        lastColor = space.color(parts);
        // Once the map is full, further colours are still converted but no longer kept, which
        // bounds the memory.
        if (colors.size() < mostKnown) colors.emplace(key, lastColor);
        return lastColor;
    }
    // Compares raw samples, not decoded ones. With 3 components, 3 values name one colour and 6
    // values are three ranges with both ends included. A single component outside its range is
    // enough for the pixel to be painted.
    bool isLeftOut() const {
        const std::vector<double>& masked = samples.maskedColors;
        const bool isRange = masked.size() >= 2 * count;
        if (masked.size() < count) return false;
        for (size_t i = 0; i < count; ++i) {
            const double from = masked[isRange ? 2 * i : i], to = isRange ? masked[2 * i + 1] : from;
            if (key[i] < from || key[i] > to) return false;
        }
        return true;
    }

    const ImageSamples& samples;
    const RowFinder& finder;
    size_t first, count;
    ColorSpace space;
    std::vector<double> low, step;
    bool isPlain = false;
    std::vector<uint32_t> key, lastKey;
    ColorValue lastColor;
    std::map<std::vector<uint32_t>, ColorValue> colors;
};

// The two rows must not overlap, which __restrict promises so that the loop can be vectorized.
VECTOR_LOOP void swapRedAndBlue(const uint8_t* __restrict from, uint8_t* __restrict to, int count) {
    for (int x = 0; x < count; ++x) {
        to[3 * x] = from[3 * x + 2];
        to[3 * x + 1] = from[3 * x + 1];
        to[3 * x + 2] = from[3 * x];
    }
}

std::shared_ptr<Cells> cellsOf(const Pixels& photograph, int rows) {
    auto cells = std::make_shared<Cells>();
    cells->columns = photograph->width;
    cells->rows = rows;
    cells->photograph = photograph;
    // A complete photograph is passed on as it is. Otherwise, the rows that arrived are copied to
    // a shorter one, so that the unfilled rest doesn't appear.
    if (rows == photograph->height) return cells;
    cells->photograph = createPixels({photograph->width, rows, 24});
    for (int y = 0; cells->photograph && y < rows; ++y)
        std::copy_n(photograph->row(y), photograph->rowBytes, cells->photograph->row(y));
    return cells->photograph ? cells : nullptr;
}

// Adds the mask as alpha. The result has the resolution of the finer one of the two.
std::shared_ptr<Cells> masked(const Cells& picture, const ImageMask& mask) {
    const size_t maskRow = bytesFor(size_t(mask.columns), 1);
    // The data may end before the stated number of rows, so only complete rows that are present
    // count.
    const int maskRows = int(std::min<size_t>(size_t(mask.rows), mask.data.size() / maskRow));
    if (picture.rows == 0 || maskRows == 0) return nullptr;
    const auto cells = emptyCells(std::max(picture.columns, mask.columns), std::max(picture.rows, maskRows), 32);
    if (!cells) return nullptr;
    cells->hasAlpha = true;
    const size_t rowBytes = cellRowBytes(picture.columns, picture.bits);
    uint8_t* out = cells->data.data();
    for (int y = 0; y < cells->rows; ++y)
        for (int x = 0; x < cells->columns; ++x, out += 4) {
            // Takes the nearest cell to the left: for 100 picture columns stretched to 400, x = 7
            // reads column 1.
            const size_t column = size_t(x) * size_t(picture.columns) / size_t(cells->columns);
            const size_t row = size_t(y) * size_t(picture.rows) / size_t(cells->rows);
            std::copy_n(&picture.data[row * rowBytes + column * size_t(picture.bits / 8)], 3, out);
            const size_t maskColumn = size_t(x) * size_t(mask.columns) / size_t(cells->columns);
            // The division must come before multiplying by maskRow, because it has to yield a
            // whole row number.
            const uint8_t* bits = &mask.data[size_t(y) * size_t(maskRows) / size_t(cells->rows) * maskRow];
            out[3] = (sampleAt(bits, maskColumn, 1) != 0) == mask.paintsOnes ? 255 : 0;
        }
    return cells;
}
} // namespace

void ImageSamples::begin() {
    // These are the conditions under which a pixel needs nothing but a change of byte order. If
    // createPixels() gives nothing, take() collects the samples and cellsOf() converts them in the
    // general way.
    const bool isUsual = bits == 8 && components == 3 && sources.size() == 1 && !mask && maskedColors.empty() &&
                         ColorSpace(space, 3).isRgb() && decode == std::vector<double>{0, 1, 0, 1, 0, 1};
    if (isUsual) photograph = createPixels({columns, rows, 24});
}

void ImageSamples::take(std::span<const uint8_t> bytes, bool endsPiece) {
    Bytes& source = sources[nextSource];
    const size_t rowBytes = size_t(columns) * 3;
    while (photograph && !bytes.empty() && photographRows < rows) {
        // The source holds the unfinished row between calls. With rows of 300 bytes, a piece of
        // 500 completes one row and leaves 200 bytes for the next call.
        const auto part = bytes.first(std::min(bytes.size(), rowBytes - source.size()));
        source.insert(source.end(), part.begin(), part.end());
        bytes = bytes.subspan(part.size());
        if (source.size() < rowBytes) break;
        swapRedAndBlue(source.data(), photograph->row(photographRows++), columns);
        source.clear();
    }
    // Also drops bytes that come after the last row.
    if (photograph) return;
    // For large pictures, reserves memory for the expected rest, because growing step by step would copy the data
    // repeatedly.
    constexpr size_t much = 1 << 20, mostAhead = 1024;
    if (source.size() >= much && source.size() + bytes.size() > source.capacity()) {
        const size_t all = bytesFor(size_t(columns) * size_t(components) / sources.size(), bits) * size_t(rows);
        // At least doubles the memory, but limits the rest by what has arrived, since the stated
        // size may be far from the real one: after 1 MiB, at most 1 GiB is reserved.
        source.reserve(std::max(source.size() * 2, std::min(all, source.size() * mostAhead)));
    }
    source.insert(source.end(), bytes.begin(), bytes.end());
    // A piece may come in several calls, so the source changes only at its end. Three sources are
    // filled in the order 0, 1, 2, 0.
    if (endsPiece) nextSource = (nextSource + 1) % sources.size();
}

std::shared_ptr<Cells> cellsOf(const ImageSamples& samples) {
    if (samples.photograph)
        return samples.photographRows > 0 ? cellsOf(samples.photograph, samples.photographRows) : nullptr;
    const RowFinder finder(samples);
    const int rows = finder.completeRows();
    if (rows == 0) return nullptr;
    if (samples.space.kind == Value::Null) return stencil(samples, finder);

    // The mask is component 0 of each pixel in this case, so the colours start at component 1.
    const bool isMaskInside = samples.mask && samples.mask->place == ImageMask::InSamples && samples.components > 1;
    const bool hasAlpha = isMaskInside || !samples.maskedColors.empty();
    PixelMaker maker(samples, finder, isMaskInside ? 1 : 0);
    const auto cells = emptyCells(samples.columns, rows, hasAlpha ? 32 : 24);
    if (!cells) return nullptr;
    cells->hasAlpha = hasAlpha;
    const size_t rowBytes = cellRowBytes(cells->columns, cells->bits);
    for (int y = 0; y < rows; ++y) {
        uint8_t* out = cells->data.data() + size_t(y) * rowBytes;
        for (int x = 0; x < samples.columns; ++x, out += cells->bits / 8) {
            bool isPainted = maker.pixel(y, x, out);
            // The mask sample replaces the answer of pixel(), which knows only about masked
            // colours.
            if (isMaskInside) isPainted = (finder.sample(y, x, 0) != 0) == samples.mask->paintsOnes;
            if (hasAlpha) out[3] = isPainted ? 255 : 0;
        }
    }
    if (!samples.mask || isMaskInside) return cells;
    // A copy, because the samples are const and a mask between rows gets its data only now.
    ImageMask mask = *samples.mask;
    if (mask.place == ImageMask::BetweenRows) mask.data = finder.takeMask();
    return masked(*cells, mask);
}
