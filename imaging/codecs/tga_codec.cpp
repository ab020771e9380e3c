// Targa files: true colour, colour maps and greys, uncompressed or run-length encoded.
#include <algorithm>
#include <cstring>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/codecs.h"
#include "imaging/codecs/tga_alpha.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/masks.h"
#include "imaging/core/texts.h"
#include "platform/base/reader.h"

using namespace KXL5Res_ids;

namespace {
// The checked header of a file, with the places of its colour map and pixels. The constructor
// throws if the type or the number of bits isn't one that the code below can handle, so the other
// functions rely on 1, 8, 15, 16, 24 or 32 bits.
struct TgaHeader {
    int type = 0, bits = 0, alphaBits = 0;
    int width = 0, height = 0;
    bool topDown = false, mirrored = false;
    int firstColor = 0, colors = 0, colorBits = 0;
    uint64_t colorsAt = 0, dataAt = 0;

    explicit TgaHeader(ByteStream& from);
    // Types 9, 10 and 11 are the run-length encoded forms of 1, 2 and 3. That is also why the
    // remainder by 8 finds both kinds of grey, 3 and 11.
    bool packed() const { return type >= 9; }
    bool grey() const { return type % 8 == 3; }
    bool greyWithAlpha() const { return grey() && bits == 16; }
    // The depth of the picture in memory, not in the file: 15, 16 and 32 bits become 24, and grey
    // with alpha becomes 8.
    int depth() const { return greyWithAlpha() ? 8 : bits <= 8 ? bits : 24; }
    size_t pixelBytes() const { return size_t(bits + 7) / 8; } // pixels of 1 bit are stored in groups of 8
    // The number of units that packets count. With 1 bit per pixel a unit is a byte of 8 pixels,
    // so a row of 45 pixels has 6.
    int rowPixels() const { return bits == 1 ? (width + 7) / 8 : width; }
};

TgaHeader::TgaHeader(ByteStream& from) {
    uint8_t head[18];
    from.seek(0);
    if (from.read(head, sizeof head) != sizeof head) throw KxlError::wrongFormat;
    ByteReader reader(head);
    const int idLength = reader.u8(), colorMap = reader.u8();
    type = reader.u8();
    firstColor = reader.u16();
    // Without a colour map the count is taken as 0 whatever the field says, so that dataAt below
    // directly follows the identification text.
    colors = colorMap ? reader.u16() : (reader.skip(2), 0);
    colorBits = reader.u8();
    reader.skip(4);
    width = reader.u16();
    height = reader.u16();
    bits = reader.u8();
    const int descriptor = reader.u8();
    alphaBits = descriptor & 15;
    topDown = descriptor & 0x20;
    mirrored = descriptor & 0x10;
    colorsAt = sizeof head + uint64_t(idLength);
    dataAt = colorsAt + uint64_t(colors) * uint64_t((colorBits + 7) / 8);

    const int types[] = {1, 2, 3, 9, 10, 11}, depths[] = {1, 8, 15, 16, 24, 32};
    if (std::ranges::find(types, type) == std::end(types)) throw KxlError::wrongFormat;
    if (std::ranges::find(depths, bits) == std::end(depths)) throw KxlError::unsupported;
}

// Converts a pixel or palette colour of 15 to 32 bits to blue, green and red.
void putColor(const uint8_t* from, int bits, uint8_t* to) {
    if (bits >= 24) {
        std::copy_n(from, 3, to);
        return;
    }
    // Each channel has 5 bits, with blue in the lowest ones. Levels are multiplied by 8, so the
    // brightest is 31 * 8 = 248.
    const int value = from[0] | from[1] << 8;
    for (int i = 0; i < 3; ++i)
        to[i] = uint8_t((value >> 5 * i & 31) * 8);
}

// Reads pixels independently of packets, which may continue in the next row.
class PixelReader {
public:
    PixelReader(ByteStream& from, const TgaHeader& tga)
        : from(from)
        , tga(tga) {}

    void read(uint8_t* out, size_t count) {
        const size_t bytes = tga.pixelBytes();
        if (!tga.packed()) {
            from.readExactly(out, count * bytes);
            return;
        }
        // The rest of a packet stays in left until the next call. With rows of 64 pixels, a packet
        // of 100 fills the first row and leaves 36 for the second. Rows must therefore be read in
        // order and by the same reader.
        while (count > 0) {
            if (left == 0) beginPacket();
            const size_t part = std::min(count, left);
            if (repeated)
                for (size_t i = 0; i < part; ++i)
                    std::copy_n(pixel, bytes, out + i * bytes);
            else
                from.readExactly(out, part * bytes);
            out += part * bytes;
            left -= part;
            count -= part;
        }
    }

private:
    void beginPacket() {
        const int head = from.getByte();
        if (head < 0) throw KxlError::read;
        // The low 7 bits hold the count less one, the highest bit tells a repeated pixel from
        // literal ones: 0x83 means 4 copies of the pixel that follows.
        left = size_t(head & 0x7F) + 1;
        repeated = head & 0x80;
        if (repeated) from.readExactly(pixel, tga.pixelBytes());
    }

    ByteStream& from;
    const TgaHeader& tga;
    size_t left = 0;
    bool repeated = false;
    uint8_t pixel[4]{};
};

void mirrorRow(uint8_t* row, const TgaHeader& tga) {
    // Pixels of 1 bit are unpacked to bytes first. Reversing the bits in place would move the
    // unused bits at the end of the last byte to the left edge.
    if (tga.bits == 1) {
        std::vector<uint8_t> pixels(size_t(tga.width));
        unpackIndices(row, 1, tga.width, pixels.data());
        std::ranges::reverse(pixels);
        packIndices(pixels.data(), 1, tga.width, row);
        return;
    }
    // The row has already been converted, so the size of a pixel follows from the picture's depth
    // and not from the file's.
    const int bytes = tga.depth() / 8;
    for (int left = 0, right = tga.width - 1; left < right; ++left, --right)
        std::swap_ranges(row + left * bytes, row + (left + 1) * bytes, row + right * bytes);
}

// The last byte of each pixel is its alpha.
void layOverWhite(std::vector<uint8_t>& line, size_t pixelBytes) {
    for (size_t at = 0; at < line.size(); at += pixelBytes)
        for (size_t i = 0; i + 1 < pixelBytes; ++i)
            line[at + i] = overLevel(line[at + i], line[at + pixelBytes - 1], 255);
}

class TgaCodec final : public RowCodec {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        const TgaHeader tga(from);
        header.description = resourceText(tga.packed() ? HeldRleCompression : HeldUncompressed);
        header.width = tga.width;
        header.height = tga.height;
        header.bpp = tga.depth();
        header.fileSize = from.size();
        // Pictures of 1 bit use white for set bits; entry 0 stays as it is in the given header.
        // Others take the file's colour map or, if there is none, a grey ramp in which each index
        // is its own level.
        if (tga.bits == 1)
            header.palette[1] = {255, 255, 255, 0};
        else if (tga.colors > 0)
            readColors(from, tga, header.palette);
        else
            for (size_t i = 0; i < 256; ++i)
                header.palette[i] = {BYTE(i), BYTE(i), BYTE(i), 0};
    }

    void readRows(ByteStream& from, KblCodecHeader&, RowSink& rows) const override {
        const TgaHeader tga(from);
        bool alpha = false; // some files declare an alpha channel, but leave it empty
        // The scan reads pixels and may meet damaged data. Its error is dropped here, which leaves
        // alpha false, so that the rows before the damage can still be delivered. The scan also
        // moves the stream, hence the seek afterwards.
        if (tga.alphaBits == 8 && tga.pixelBytes() % 2 == 0) errorOf([&] { alpha = hasTargaAlpha(from); });
        from.seek(tga.dataAt);
        PixelReader pixels(from, tga);
        const size_t encoded = size_t(tga.rowPixels()) * tga.pixelBytes();
        // The row must hold both forms: a pixel of 15 bits takes 2 bytes in the file but 3 in the
        // picture, and one of 32 bits takes 4 and 3.
        std::vector<uint8_t> line(encoded), row(std::max(encoded, rows.rowBytes()));
        for (int y = 0; y < tga.height; ++y) {
            pixels.read(line.data(), size_t(tga.rowPixels()));
            if (alpha) layOverWhite(line, tga.pixelBytes());
            if (tga.bits <= 8)
                std::ranges::copy(line, row.begin());
            else if (tga.greyWithAlpha())
                for (size_t x = 0; x < size_t(tga.width); ++x)
                    row[x] = line[2 * x];
            else
                for (int x = 0; x < tga.width; ++x)
                    putColor(&line[size_t(x) * tga.pixelBytes()], tga.bits, &row[size_t(x) * 3]);
            if (tga.mirrored) mirrorRow(row.data(), tga);
            // Unless the header says otherwise, the bottom row comes first: with a height of 31,
            // the first row read becomes row 30.
            rows.put(row.data(), tga.topDown ? y : tga.height - 1 - y);
        }
    }

    void writeRows(ByteStream& to, const KblCodecHeader& header, const RowSource& rows) const override {
        const int depth = rows.depth(), width = header.width;
        const bool indexed = depth <= 8; // with 1 byte per pixel, since no other program reads Targa files of 1 bit
        uint8_t head[18] = {};
        head[2] = indexed ? 1 : 2;
        if (indexed) {
            head[1] = 1;  // has a colour map
            head[6] = 1;  // with 256 entries
            head[7] = 24; // of 24 bits each
        }
        const uint16_t size[] = {uint16_t(width), uint16_t(header.height)};
        std::memcpy(head + 12, size, sizeof size);
        head[16] = uint8_t(indexed ? 8 : depth);
        head[17] = 0x20; // the top row comes first
        to.write(head, sizeof head);
        // The first three bytes of an RGBQUAD are blue, green and red, the order that Targa uses.
        // For true colour the condition fails at once and no map is written.
        for (size_t i = 0; indexed && i < 256; ++i)
            to.write(&header.palette[i], 3);

        std::vector<uint8_t> indices(size_t(width) * indexed);
        for (int y = 0; y < header.height; ++y) {
            if (indexed) {
                unpackIndices(rows.row(y), depth, width, indices.data());
                to.write(indices.data(), indices.size());
            } else {
                to.write(rows.row(y), size_t(width) * 3);
            }
        }
    }

private:
    static void readColors(ByteStream& from, const TgaHeader& tga, std::array<RGBQUAD, 256>& palette) {
        const int depths[] = {15, 16, 24, 32};
        if (std::ranges::find(depths, tga.colorBits) == std::end(depths)) throw KxlError::unsupported;
        const size_t entryBytes = size_t(tga.colorBits + 7) / 8;
        from.seek(tga.colorsAt);
        const std::vector<uint8_t> table = from.readBlock(size_t(tga.colors) * entryBytes);
        size_t index = size_t(tga.firstColor);
        // Entries that would go beyond index 255 are ignored: a map of 10 colours that starts at
        // 250 fills 6 entries.
        for (size_t at = 0; at + entryBytes <= table.size() && index < 256; at += entryBytes, ++index) {
            uint8_t color[3];
            putColor(&table[at], tga.colorBits, color);
            palette[index] = {color[0], color[1], color[2], 0};
        }
    }
};
const TgaCodec codec;
} // namespace

// Alpha counts only if it differs between pixels or has a value between the extremes. A channel
// that is 0 everywhere or at its maximum everywhere gives false. The scan stops at the first pixel
// that decides, and it moves the stream, so callers must seek again.
bool hasTargaAlpha(ByteStream& file) {
    const TgaHeader tga(file);
    if (tga.bits != 16 && tga.bits != 32) return false;
    file.seek(tga.dataAt);
    PixelReader pixels(file, tga);
    const size_t bytes = tga.pixelBytes();
    // Colours of 16 bits have a single alpha bit, the highest of the second byte. Grey with alpha
    // and 32 bits use the whole last byte.
    const int mask = tga.bits == 16 && !tga.grey() ? 0x80 : 0xFF;
    std::vector<uint8_t> row(size_t(tga.width) * bytes);
    int first = -1;
    for (int y = 0; y < tga.height; ++y) {
        pixels.read(row.data(), size_t(tga.width));
        for (size_t at = bytes - 1; at < row.size(); at += bytes) {
            const int alpha = row[at] & mask;
            if (first < 0) first = alpha;
            if (alpha != first || (alpha != 0 && alpha != mask)) return true; // files without alpha contain only 0
        }
    }
    return false;
}

FormatCodec tgaCodec() {
    return {.id = tgaFormat,
            .names = {{".tga", FormatTargaPicture}},
            .abilities = {.colors = PictureAbilities::all & ~PictureAbilities::sixteenColors,
                          .saved = true,
                          .options = {1, 0, 1, 1},
                          .usualOption = 1},
            .rows = &codec};
}
