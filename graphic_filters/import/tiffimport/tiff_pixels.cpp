/*
 * Turns the strips or tiles of a picture into one block of cells with a color table or 24-bit
 * colors. PlaneReader decodes them and appends their rows to a Plane, one for all samples together
 * or one for each sample. When the strips are read or an error stops the loop, the rows that every
 * plane has are converted: copyRows takes single samples, copyColors takes plain RGB, and mixRows
 * does the rest through SampleReader. The conversions rely on the number of rows being settled
 * first.
 */
#include "graphic_filters/import/tiffimport/tiff_pixels.h"

#include <algorithm>

#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/framework/filter_results.h"
#include "graphic_filters/import/tiffimport/strip_decoder.h"

namespace {
// The limit for the unpacked rows of all planes together, 1 GiB.
constexpr uint64_t mostBytes = 1ull << 30;

// The rows decoded so far, without padding between them. rowBytes must be set before rows()
// divides by it.
struct Plane {
    std::vector<uint8_t> bytes;
    size_t rowBytes = 0;
    int rows() const { return int(bytes.size() / rowBytes); }
};

// Keeps a reference to the picture and a view of the file, so both must outlive it. Tile width and
// strip rows must not be 0, as they are divisors; the divisions round up, so that a width of 21
// needs 2 tiles of 16.
class PlaneReader {
public:
    PlaneReader(const TiffPicture& picture, std::span<const uint8_t> file)
        : picture(picture)
        , file(file)
        , across(picture.isTiled ? (picture.width + picture.tileWidth - 1) / picture.tileWidth : 1)
        , down((picture.height + picture.stripRows - 1) / picture.stripRows) {}

    int strips() const { return down; }

    // Reads a strip, or a row of tiles. Returns 0 or the first error.
    int read(Plane& plane, int planeIndex, int strip) const {
        const int rowsLeft = picture.height - strip * picture.stripRows;
        // The last strip may be shorter: with 13 rows in strips of 8, strip 1 has 5.
        const int rows = std::min(picture.stripRows, rowsLeft);
        const int width = picture.isTiled ? picture.tileWidth : picture.width;
        // Tiles always have their full size, also at the edges of the picture.
        const StripShape shape{width, picture.isTiled ? picture.stripRows : rows, picture.rowBytes(width)};
        const size_t start = plane.bytes.size();
        // The number of rows that are complete in the tiles read so far. A tile that ends early
        // lowers it for the whole row of tiles, and the resize below then drops the surplus rows
        // of the tiles before it.
        int error = 0, whole = rows;
        for (int tile = 0; tile < across && whole > 0; ++tile) {
            // Offsets run plane by plane, then row by row. With 2 tiles across and 3 down, tile 1
            // of strip 2 in plane 1 has the index 2 * (3 * 1 + 2) + 1 = 11.
            const size_t index = size_t(across) * size_t(down * planeIndex + strip) + size_t(tile);
            if (index >= picture.offsets.size() || picture.offsets[index] >= file.size()) return missingData;
            const DecodedStrip part = decodeStrip(picture, file.subspan(picture.offsets[index]), shape);
            whole = std::min(whole, int(part.rows.size() / shape.rowBytes));
            // A decoder's error counts only if it costs rows that the picture needs; one in the
            // unused lower part of a tile doesn't matter.
            if (whole < rows && !error) error = part.error;
            plane.bytes.resize(start + plane.rowBytes * size_t(whole));
            const size_t left = size_t(tile) * shape.rowBytes;
            // Cuts off what a tile has beyond the right edge. For 21 pixels of 8 bits and tiles of
            // 16, the second tile gives 21 - 16 = 5 bytes. The inner minimum keeps the unsigned
            // subtraction from going below 0.
            const size_t count = std::min(shape.rowBytes, plane.rowBytes - std::min(left, plane.rowBytes));
            for (int row = 0; row < whole; ++row)
                std::copy_n(&part.rows[size_t(row) * shape.rowBytes], count,
                            &plane.bytes[start + plane.rowBytes * size_t(row) + left]);
        }
        return error;
    }

private:
    const TiffPicture& picture;
    std::span<const uint8_t> file;
    const int across, down;
};

class SampleReader {
public:
    SampleReader(const TiffPicture& picture, const std::vector<Plane>& planes)
        : picture(picture)
        , planes(planes) {}

    // Returns a value from 0 to 255.
    uint8_t at(int x, int y, int sample) const {
        const Plane& plane = planes[picture.isPlanar ? size_t(sample) : 0];
        const size_t place = picture.isPlanar ? size_t(x) : size_t(x) * size_t(picture.samples) + size_t(sample);
        const size_t bits = size_t(picture.bitsPerSample), bit = place * bits;
        const int most = (1 << bits) - 1;
        // Samples of 1, 2, 4 or 8 bits never cross a byte, so one byte is enough. For 4 bits at
        // place 3, bit is 12: byte 1 is shifted by 8 - 4 - 4 = 0 and masked with 15. A value of 10
        // then becomes 10 * 255 / 15 = 170.
        const int value = plane.bytes[plane.rowBytes * size_t(y) + bit / 8] >> (8 - bits - bit % 8) & most;
        return uint8_t(value * 255 / most);
    }

private:
    const TiffPicture& picture;
    const std::vector<Plane>& planes;
};

ColorValue gray(int value) { return {ColorValue::Gray, {uint8_t(value)}}; }

Colors colorsOf(const TiffPicture& picture) {
    Colors table;
    const int count = 1 << picture.bitsPerSample;
    if (picture.photometric != TiffPicture::Palette) {
        // The samples stay as they are and the table is reversed instead. With 2 bits it is 0, 85,
        // 170, 255, or the same from 255 down to 0 if white comes first.
        const bool isWhiteFirst = picture.photometric == TiffPicture::WhiteIsZero;
        for (int i = 0; i < count; ++i)
            table.colors.push_back(gray((isWhiteFirst ? count - 1 - i : i) * 255 / (count - 1)));
        return table;
    }
    const std::vector<uint16_t>& map = picture.colorMap;
    const size_t each = map.size() / 3;
    // Color maps normally use the full 16 bits, but some hold values up to 255. If no value is
    // larger, they are taken as they are; otherwise 65535 becomes 255 and 32768 becomes 128.
    const bool hasSmallValues = std::ranges::all_of(map, [](uint16_t value) { return value < 256; });
    const auto part = [&](size_t color, size_t index) {
        const int value = map[color * each + index];
        return uint8_t(hasSmallValues ? value : (value * 255 + 32767) / 65535);
    };
    // A short color map gives a short table rather than reading past its end.
    for (size_t i = 0; i < std::min(each, size_t(count)); ++i)
        table.colors.push_back({ColorValue::Rgb, {part(0, i), part(1, i), part(2, i), 0}});
    return table;
}

void copyRows(Plane& plane, Cells& cells) {
    const size_t rowBytes = cellRowBytes(cells.columns, cells.bits);
    // Rows of equal size need no copy; the plane is empty afterwards. Otherwise each row gets
    // padding: 16 pixels of 1 bit have 2 bytes in the plane, but 4 in the cells.
    if (rowBytes == plane.rowBytes) {
        cells.data = std::move(plane.bytes);
        return;
    }
    cells.data.resize(rowBytes * size_t(cells.rows));
    for (int row = 0; row < cells.rows; ++row)
        std::copy_n(&plane.bytes[plane.rowBytes * size_t(row)], plane.rowBytes, &cells.data[rowBytes * size_t(row)]);
}

// RGB data with 8 bits is copied without conversion.
bool copyColors(const TiffPicture& picture, Plane& plane, Cells& cells) {
    // False means that nothing was written and mixRows has to do the work.
    if (picture.isPlanar || picture.bitsPerSample != 8 || picture.photometric != TiffPicture::Rgb) return false;
    if (picture.samples == 3) return copyRows(plane, cells), true;
    const size_t rowBytes = cellRowBytes(cells.columns, cells.bits);
    cells.data.resize(rowBytes * size_t(cells.rows));
    for (int y = 0; y < cells.rows; ++y) {
        const uint8_t* in = &plane.bytes[plane.rowBytes * size_t(y)];
        uint8_t* out = &cells.data[rowBytes * size_t(y)];
        // Samples after the first three, such as transparency, are stepped over.
        for (int x = 0; x < cells.columns; ++x, in += picture.samples, out += 3)
            std::copy_n(in, 3, out);
    }
    return true;
}

void mixRows(const TiffPicture& picture, const std::vector<Plane>& planes, Cells& cells) {
    const SampleReader samples(picture, planes);
    const size_t rowBytes = cellRowBytes(cells.columns, cells.bits);
    cells.data.resize(rowBytes * size_t(cells.rows));
    const bool isInk = picture.photometric == TiffPicture::Separated;
    for (int y = 0; y < cells.rows; ++y) {
        uint8_t* out = &cells.data[rowBytes * size_t(y)];
        for (int x = 0; x < cells.columns; ++x) {
            // Separated pictures need four samples here, the last being black. For cyan 51 and
            // black 55, light is 200 and red becomes (255 - 51) * 200 / 255 = 160.
            const int light = isInk ? 255 - samples.at(x, y, 3) : 255; // reduced by the black ink
            for (int i = 0; i < 3; ++i) {
                const int value = samples.at(x, y, i);
                *out++ = uint8_t(isInk ? (255 - value) * light / 255 : value);
            }
        }
    }
}
} // namespace

TiffPixels readTiffPixels(const TiffPicture& picture, std::span<const uint8_t> file,
                          const std::function<int(int rows, int all)>& progress) {
    TiffPixels pixels;
    // Checked before anything is allocated, and in 64 bits so that the product of int sizes
    // doesn't overflow an int.
    if (uint64_t(picture.rowBytes(picture.width)) * uint64_t(picture.height) * uint64_t(picture.planes()) > mostBytes)
        return pixels.error = pictureTooLarge, pixels;
    // Declared outside the block because `file` refers to it until the end. Only the bits within a
    // byte are turned (0xB1 becomes 0x8D), so the offsets of the strips stay valid.
    std::vector<uint8_t> reversed;
    if (picture.isBitReversed) {
        reversed.reserve(file.size());
        for (uint8_t byte : file) {
            uint8_t turned = 0;
            for (int bit = 0; bit < 8; ++bit)
                turned |= uint8_t((byte >> bit & 1) << (7 - bit));
            reversed.push_back(turned);
        }
        file = reversed;
    }
    std::vector<Plane> planes(size_t(picture.planes()), Plane{{}, picture.rowBytes(picture.width)});
    // Reserves at most the size of the file, so that damaged files don't allocate much memory.
    for (Plane& plane : planes)
        plane.bytes.reserve(std::min(plane.rowBytes * size_t(picture.height), file.size()));
    const PlaneReader reader(picture, file);
    for (int strip = 0; strip < reader.strips() && !pixels.error; ++strip) {
        // The other planes still get this strip after an error in one of them, so that they keep
        // as many common rows as possible. The first error is the one that is kept.
        for (size_t i = 0; i < planes.size(); ++i)
            if (const int error = reader.read(planes[i], int(i), strip); error && !pixels.error) pixels.error = error;
        if (!pixels.error) pixels.error = progress(planes[0].rows(), picture.height);
    }
    Cells& cells = pixels.cells;
    cells.columns = picture.width;
    cells.rows = picture.height;
    // A row needs all its planes: if one has 10 rows and another 8, the picture has 8.
    for (const Plane& plane : planes)
        cells.rows = std::min(cells.rows, plane.rows());
    cells.bits = picture.samples == 1 ? picture.bitsPerSample : 24;
    if (picture.samples == 1) {
        pixels.colors = colorsOf(picture);
        copyRows(planes[0], cells);
    } else if (!copyColors(picture, planes[0], cells)) {
        mixRows(picture, planes, cells);
    }
    return pixels;
}
