#include "platform/objects/png.h"

#include <zlib.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "platform/base/numbers.h"
#include "platform/base/reader.h"

namespace {

constexpr uint8_t signature[8] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};

enum ColorType { Gray = 0, Colors = 2, Indexed = 3, GrayAlpha = 4, ColorsAlpha = 6 };

// An interlaced picture comes in seven passes, each with some of its pixels.
struct Pass {
    int x, y, stepX, stepY;
};
constexpr Pass passes[] = {{0, 0, 8, 8}, {4, 0, 8, 8}, {0, 4, 4, 8}, {2, 0, 4, 4},
                           {0, 2, 2, 4}, {1, 0, 2, 2}, {0, 1, 1, 2}};
constexpr Pass whole[] = {{0, 0, 1, 1}};

class PngReader {
public:
    Pixels read(std::span<const uint8_t> file) {
        ByteReader reader(file, true);
        if (auto start = reader.bytes(sizeof signature); start.empty() || std::memcmp(start.data(), signature, 8) != 0)
            return nullptr;
        std::vector<uint8_t> packed;
        while (!reader.failed()) {
            const uint32_t length = reader.u32();
            const std::string_view kind = reader.text(4);
            const auto data = reader.bytes(length);
            reader.skip(4); // a checksum; damage shows in the packed data's own
            if (reader.failed()) break;
            if (kind == "IHDR" && !readHeader(data)) return nullptr;
            if (kind == "PLTE") palette.assign(data.begin(), data.end());
            if (kind == "tRNS") transparent.assign(data.begin(), data.end());
            if (kind == "IDAT") packed.insert(packed.end(), data.begin(), data.end());
            if (kind == "IEND") break;
        }
        if (width == 0 || !unpack(packed)) return nullptr;
        Pixels pixels = createPixels({width, height, 32, true});
        return pixels && draw(*pixels) ? pixels : nullptr;
    }

private:
    bool readHeader(std::span<const uint8_t> data) {
        ByteReader reader(data, true);
        const uint32_t columns = reader.u32(), rows = reader.u32();
        depth = reader.u8();
        type = reader.u8();
        reader.skip(2);
        interlaced = reader.u8() != 0;
        constexpr uint32_t largest = 1 << 16;
        if (reader.failed() || columns == 0 || rows == 0 || columns > largest || rows > largest) return false;
        const bool small = depth == 1 || depth == 2 || depth == 4;
        const bool known =
            type == Gray || type == Colors || type == Indexed || type == GrayAlpha || type == ColorsAlpha;
        if (!known || !(depth == 8 || (depth == 16 && type != Indexed) || (small && (type == Gray || type == Indexed))))
            return false;
        width = int(columns);
        height = int(rows);
        channels = type == Colors ? 3 : type == ColorsAlpha ? 4 : type == GrayAlpha ? 2 : 1;
        return true;
    }

    std::span<const Pass> steps() const { return interlaced ? std::span<const Pass>(passes) : whole; }
    static int count(int length, int first, int step) {
        return length > first ? (length - first + step - 1) / step : 0;
    }
    size_t rowBytes(int columns) const { return (size_t(columns) * size_t(channels * depth) + 7) / 8; }

    bool unpack(const std::vector<uint8_t>& packed) {
        size_t size = 0;
        for (const Pass& pass : steps())
            if (const int columns = count(width, pass.x, pass.stepX); columns > 0)
                size += size_t(count(height, pass.y, pass.stepY)) * (rowBytes(columns) + 1);
        // Deflate packs at most about 1 to 1032: less input than that can't fill the rows.
        if (size / 1100 > packed.size() || size > (size_t(1) << 31) || !tryResize(rows, size)) return false;
        uLongf length = size;
        const int result = uncompress(rows.data(), &length, packed.data(), packed.size());
        return result == Z_OK && length == size;
    }

    bool draw(PixelMemory& pixels) {
        uint8_t* row = rows.data();
        for (const Pass& pass : steps()) {
            const int columns = count(width, pass.x, pass.stepX);
            if (columns == 0) continue;
            const size_t length = rowBytes(columns);
            const std::vector<uint8_t> nothing(length);
            const uint8_t* above = nothing.data();
            for (int y = pass.y; y < height; y += pass.stepY) {
                if (!undoFilter(*row, row + 1, above, length)) return false;
                for (int x = 0; x < columns; ++x)
                    if (!putPixel(row + 1, x, pixels.row(y) + size_t(pass.x + x * pass.stepX) * 4)) return false;
                above = row + 1;
                row += length + 1;
            }
        }
        return true;
    }

    // Each byte was written as its difference to a guess from its neighbours.
    bool undoFilter(uint8_t filter, uint8_t* row, const uint8_t* above, size_t length) const {
        const size_t step = std::max<size_t>(1, size_t(channels * depth) / 8);
        for (size_t i = 0; i < length; ++i) {
            const int left = i >= step ? row[i - step] : 0, up = above[i], corner = i >= step ? above[i - step] : 0;
            int guess = 0;
            switch (filter) {
            case 0: return true;
            case 1: guess = left; break;
            case 2: guess = up; break;
            case 3: guess = (left + up) / 2; break;
            case 4: {
                const int toLeft = std::abs(up - corner), toUp = std::abs(left - corner),
                          toCorner = std::abs(left + up - 2 * corner);
                guess = toLeft <= toUp && toLeft <= toCorner ? left : toUp <= toCorner ? up : corner;
                break;
            }
            default: return false;
            }
            row[i] = uint8_t(row[i] + guess);
        }
        return true;
    }

    unsigned sample(const uint8_t* row, int index) const {
        if (depth == 8) return row[index];
        if (depth == 16) return unsigned(row[index * 2]) << 8 | row[index * 2 + 1];
        const int bit = index * depth;
        return row[bit / 8] >> (8 - depth - bit % 8) & ((1u << depth) - 1);
    }
    uint8_t eightBits(unsigned value) const {
        return depth == 16 ? uint8_t(value >> 8) : uint8_t(value * 255 / ((1u << depth) - 1));
    }
    // The one colour that a picture without alpha may declare transparent.
    bool isTransparent(const unsigned* samples, size_t number) const {
        if (transparent.size() < number * 2) return false;
        for (size_t i = 0; i < number; ++i)
            if (samples[i] != (unsigned(transparent[i * 2]) << 8 | transparent[i * 2 + 1])) return false;
        return true;
    }

    bool putPixel(const uint8_t* row, int x, uint8_t* out) const {
        unsigned samples[4] = {};
        for (int i = 0; i < channels; ++i)
            samples[i] = sample(row, x * channels + i);
        if (type == Indexed) {
            const size_t index = samples[0];
            if (index * 3 + 2 >= palette.size()) return false;
            std::reverse_copy(palette.begin() + ptrdiff_t(index * 3), palette.begin() + ptrdiff_t(index * 3 + 3), out);
            out[3] = index < transparent.size() ? transparent[index] : 255;
            return true;
        }
        const bool colored = type == Colors || type == ColorsAlpha;
        for (int i = 0; i < 3; ++i)
            out[i] = eightBits(samples[colored ? 2 - i : 0]);
        if (type == GrayAlpha || type == ColorsAlpha)
            out[3] = eightBits(samples[channels - 1]);
        else
            out[3] = isTransparent(samples, size_t(channels)) ? 0 : 255;
        return true;
    }

    int width = 0, height = 0, depth = 0, type = 0, channels = 0;
    bool interlaced = false;
    std::vector<uint8_t> palette, transparent, rows;
};

void putNumber(std::vector<uint8_t>& out, uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8)
        out.push_back(uint8_t(value >> shift));
}

void putChunk(std::vector<uint8_t>& out, const char* kind, std::span<const uint8_t> data) {
    putNumber(out, uint32_t(data.size()));
    const size_t start = out.size();
    out.insert(out.end(), kind, kind + 4);
    out.insert(out.end(), data.begin(), data.end());
    putNumber(out, uint32_t(crc32(0, out.data() + start, uInt(out.size() - start))));
}

} // namespace

Pixels readPng(std::span<const uint8_t> file) { return PngReader().read(file); }

std::vector<uint8_t> writePng(const PixelMemory& pixels) {
    const size_t step = size_t(pixels.bitsPerPixel) / 8, length = size_t(pixels.width) * 3;
    std::vector<uint8_t> rows, above(length), current(length);
    rows.reserve((length + 1) * size_t(pixels.height));
    for (int y = 0; y < pixels.height; ++y) {
        const uint8_t* from = pixels.row(y);
        for (size_t x = 0; x < size_t(pixels.width); ++x)
            std::reverse_copy(from + x * step, from + x * step + 3, current.begin() + ptrdiff_t(x * 3));
        // Differences to the row above pack well and cost little.
        rows.push_back(2);
        for (size_t i = 0; i < length; ++i)
            rows.push_back(uint8_t(current[i] - above[i]));
        above.swap(current);
    }
    uLongf size = compressBound(rows.size());
    std::vector<uint8_t> packed(size);
    if (compress2(packed.data(), &size, rows.data(), rows.size(), Z_BEST_SPEED) != Z_OK) return {};
    packed.resize(size);

    std::vector<uint8_t> file(std::begin(signature), std::end(signature)), header;
    putNumber(header, uint32_t(pixels.width));
    putNumber(header, uint32_t(pixels.height));
    header.insert(header.end(), {8, Colors, 0, 0, 0});
    putChunk(file, "IHDR", header);
    putChunk(file, "IDAT", packed);
    putChunk(file, "IEND", {});
    return file;
}
