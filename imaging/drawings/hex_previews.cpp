// Previews that are stored as hexadecimal digits in the comments of PostScript files.
#include <algorithm>
#include <cstdio>
#include <cstring>

#include "imaging/core/palettes.h"
#include "imaging/drawings/embedded_previews.h"
#include "platform/base/text.h"

namespace {
// Reads the bytes in a block of comment lines, up to a line that ends the block.
class HexComments {
public:
    HexComments(ByteStream& from, std::initializer_list<std::string_view> ends)
        : from(from)
        , ends(ends) {}

    // Joins two digits to a byte, the high one first, and skips the leading % and other
    // characters. A pending digit is kept across line ends, so a line may have an odd number of
    // digits: "%4" and "%1" give 0x41. A last digit without a partner is dropped. The line that
    // ends the block is consumed too.
    std::vector<uint8_t> read(size_t most) {
        std::vector<uint8_t> bytes;
        int high = -1;
        for (std::string line; bytes.size() < most && ReadTextLine(from, line) && continues(line);)
            for (size_t i = 1; i < line.size() && bytes.size() < most; ++i) {
                const int digit = valueOf(line[i]);
                if (digit < 0) continue;
                if (high >= 0) bytes.push_back(uint8_t(high << 4 | digit));
                high = high < 0 ? digit : -1;
            }
        return bytes;
    }

private:
    bool continues(const std::string& line) const {
        return line.starts_with('%') &&
               std::ranges::none_of(ends, [&](std::string_view end) { return startsWithNoCase(line, end); });
    }
    static int valueOf(char letter) {
        if (letter >= '0' && letter <= '9') return letter - '0';
        // Setting this bit turns A to F into a to f, so both cases share one range check.
        const char small = char(letter | 0x20);
        return small >= 'a' && small <= 'f' ? small - 'a' + 10 : -1;
    }

    ByteStream& from;
    std::vector<std::string_view> ends;
};

struct HexPicture {
    int width = 0, height = 0, depth = 0, lines = 0;
};

// Finds the first line that declares a preview with at least so many numbers and a possible size.
template <typename Fits>
HexPicture findPicture(ByteStream& from, std::string_view key, int numbers, Fits fits) {
    // The stream is left directly behind the matching line, where the callers continue with the
    // data. Lines with too few numbers or an unsuitable size are passed over, and the end of the
    // stream counts as a wrong format.
    for (std::string line; ReadTextLine(from, line);) {
        HexPicture found;
        if (startsWithNoCase(line, key) &&
            std::sscanf(line.c_str() + key.size(), "%d %d %d %d", &found.width, &found.height, &found.depth,
                        &found.lines) >= numbers &&
            fits(found))
            return found;
    }
    throw KxlError::wrongFormat;
}

bool isWithin(int side, int least, int most) { return side >= least && side <= most; }

// Expands runs of three bytes: the marker, a count and the value. 41 FD 03 07 becomes 41 07 07 07.
// Other bytes stand for themselves. An incomplete run at the end stops the unpacking, while one
// that would exceed the wanted count is an error.
void unpackRuns(std::span<const uint8_t> packed, std::vector<uint8_t>& pixels, size_t count) {
    constexpr uint8_t run = 0xFD;
    for (size_t at = 0; at < packed.size() && pixels.size() < count; ++at) {
        if (packed[at] != run) {
            pixels.push_back(packed[at]);
            continue;
        }
        if (at + 2 >= packed.size()) return;
        if (pixels.size() + packed[at + 1] > count) throw KxlError::damaged;
        pixels.insert(pixels.end(), packed[at + 1], packed[at + 2]);
        at += 2;
    }
}
} // namespace

OwnedImage ReadEpsiPreview(ByteStream& eps) {
    const auto [width, height, depth, lines] = findPicture(eps, "%%beginpreview:", 4, [](const HexPicture& found) {
        const bool known = found.depth == 1 || found.depth == 2 || found.depth == 4 || found.depth == 8;
        return known && isWithin(found.width, 15, 500) && isWithin(found.height, 15, 500);
    });
    // Each row begins at a whole byte: 15 pixels with 1 bit need 2 bytes.
    const size_t rowBytes = size_t(width * depth + 7) / 8;
    const auto bytes = HexComments(eps, {"%%endpreview", "%%endimage"}).read(rowBytes * size_t(height));
    const Pixels pixels = newPixels(width, height, 8);
    setGreyRamp(*pixels);
    const int white = (1 << depth) - 1;
    // Pixels for which the file has no data stay white, so a truncated preview still gives an
    // image.
    std::fill_n(pixels->bits, pixels->byteCount(), uint8_t(255));
    // 0 is white, the highest value is black. The first row is the top one.
    for (size_t i = 0; i < bytes.size(); ++i) {
        uint8_t* row = pixels->row(int(i / rowBytes));
        // Position of the byte's first pixel in its row. With 2 bits per pixel, the second byte of
        // a row begins at pixel 4.
        const int first = int(i % rowBytes) * 8 / depth;
        // The width limits the loop because the last byte of a row may contain padding bits.
        for (int x = first; x < std::min(width, first + 8 / depth); ++x) {
            // The leftmost pixel is in the highest bits. With a depth of 2 the shifts are 6, 4, 2
            // and 0, and an ink of 2 out of 3 becomes the grey 255 - 170 = 85.
            const int ink = bytes[i] >> (8 - depth - (x - first) * depth) & white;
            row[x] = uint8_t(255 - ink * 255 / white);
        }
    }
    return createImage(pixels);
}

OwnedImage ReadAiThumbnail(ByteStream& ai) {
    const auto [width, height, depth, unused] = findPicture(ai, "%ai7_thumbnail:", 3, [](const HexPicture& found) {
        return isWithin(found.width, 1, 500) && isWithin(found.height, 1, 500) && found.depth == 8;
    });
    std::string line;
    int digits = 0;
    // The data declaration must be on the very next line. It gives the number of hexadecimal
    // digits, two for each byte.
    if (!ReadTextLine(ai, line) || std::sscanf(line.c_str(), "%%%%BeginData: %i", &digits) != 1) return {};
    constexpr size_t paletteBytes = 768;
    const size_t count = size_t(std::max(0, digits)) / 2;
    // Asks for one byte more than declared, so that a block that is too long is noticed as well as
    // one that is too short.
    const auto bytes = HexComments(ai, {"%%enddata"}).read(count + 1);
    if (bytes.size() != count || count < paletteBytes) return {};

    const Pixels pixels = newPixels(width, height, 8);
    for (size_t i = 0; i < 256; ++i)
        pixels->colors[i] = {bytes[i * 3 + 2], bytes[i * 3 + 1], bytes[i * 3], 0};
    std::span<const uint8_t> rest = std::span(bytes).subspan(paletteBytes);
    std::vector<uint8_t> indices;
    const size_t wanted = size_t(width) * size_t(height);
    if (rest.size() >= 3 && std::memcmp(rest.data(), "RLE", 3) == 0)
        unpackRuns(rest.subspan(3), indices, wanted);
    else
        indices.assign(rest.begin(), rest.end());
    // Missing pixels get index 0 and surplus ones are cut off, so the row copies below stay inside
    // the vector.
    indices.resize(wanted);
    for (int y = 0; y < height; ++y)
        std::copy_n(indices.data() + size_t(y) * size_t(width), width, pixels->row(y));
    return createImage(pixels);
}
