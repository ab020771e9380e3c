// Bitmap files with 1 to 32 bits, run-length encoding, channel masks, and all headers since the first one of 12 bytes.
#include <algorithm>
#include <bit>
#include <cstring>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/codecs.h"
#include "imaging/core/formats.h"
#include "imaging/core/masks.h"
#include "imaging/core/palettes.h"
#include "imaging/core/texts.h"
#include "platform/base/reader.h"

using namespace KXL5Res_ids;

namespace {
// The numbers are those in the file, so the order matters.
enum Compression : uint32_t { plain, rle8, rle4, bitFields };

// Extracts a channel from a pixel by its mask, and scales it to 0 to 255.
class Channel {
public:
    // The mask 0x7C00 gives a shift of 10 and 5 bits, so values go up to 31: 31 becomes 255, and
    // 16 becomes (16 * 510 + 31) / 62 = 132. The added half of the divisor rounds. An empty mask
    // gives 0 bits, and the channel is then 0 for every pixel.
    explicit Channel(uint32_t mask)
        : shift(mask ? std::countr_zero(mask) : 0) {
        bits = std::countr_one(mask >> shift);
        // Only the upper 8 bits of a wider channel are used, so that the table needs no more than
        // 256 entries. With 10 bits the shift grows by 2.
        if (bits > 8) {
            shift += bits - 8;
            bits = 8;
        }
        const int highest = (1 << bits) - 1;
        // Without bits, highest is 0, and the second condition prevents a division by zero.
        for (int i = 0; i <= highest && bits > 0; ++i)
            levels[size_t(i)] = uint8_t((i * 255 * 2 + highest) / (highest * 2));
    }
    uint8_t of(uint32_t pixel) const { return levels[pixel >> shift & ((1u << bits) - 1)]; }

private:
    int shift, bits = 0;
    std::array<uint8_t, 256> levels{};
};

// What the headers say about the file. readHeader fills it and throws if the values can't be used,
// so the code that reads pixels relies on them without further checks.
struct BmpFile {
    // 64 bits, because the lowest height of 32 bits has no positive counterpart in its own type.
    int64_t width = 0, height = 0;
    bool topDown = false;
    int bits = 0;
    uint32_t compression = plain;
    uint32_t dataSize = 0, dataStart = 0;
    // The defaults are those for 16 bits, with 5 bits per channel.
    std::array<uint32_t, 3> masks{0x7C00, 0x3E0, 0x1F}; // red, green, blue
    uint32_t alphaMask = 0;
    std::vector<RGBQUAD> colors;

    size_t rowBytes() const { return rowBytesFor(int(width), bits); }
    bool runLengths() const { return compression == rle8 || compression == rle4; }
    void readHeader(ByteStream& from);

private:
    static constexpr uint32_t oldestHeader = 12; // has sizes of two bytes, and supports only uncompressed pixels
    uint32_t readFields(ByteReader& reader, uint32_t headerSize); // returns the number of colours; 0: all
    void readMasks(ByteReader& reader, uint32_t headerSize);
    void check() const;
    void readColors(ByteStream& from, uint32_t start, size_t entryBytes, uint32_t used);
};

// The order of the steps matters: the sign of the height must be removed before check, which
// refuses values below 1, and readColors needs a depth that check has accepted, since it shifts by
// it.
void BmpFile::readHeader(ByteStream& from) {
    from.seek(0);
    // 14 bytes of the file header and 56 of the longest part that is used. A shorter file just
    // delivers less.
    std::array<uint8_t, 70> head{}; // up to and including the masks
    const size_t length = from.read(head.data(), head.size());
    ByteReader reader({head.data(), length});
    if (reader.text(2) != "BM") throw KxlError::wrongFormat;
    reader.skip(8);
    dataStart = reader.u32();
    const uint32_t headerSize = reader.u32();
    const uint32_t used = readFields(reader, headerSize);
    if (reader.failed()) throw KxlError::read;
    // A negative height means that the top row comes first.
    topDown = height < 0;
    height = topDown ? -height : height;
    readMasks(reader, headerSize);
    check();
    if (bits <= 8) readColors(from, 14 + headerSize, headerSize == oldestHeader ? 3 : 4, used);
}

// The order of the calls is the layout of the header, so each skip must stay in its place.
uint32_t BmpFile::readFields(ByteReader& reader, uint32_t headerSize) {
    if (headerSize == oldestHeader) {
        width = reader.u16();
        height = reader.u16();
        reader.skip(2);
        bits = reader.u16();
        return 0;
    }
    // Sizes between 12 and 40 have no known layout here.
    if (headerSize < 40) throw KxlError::read;
    width = reader.i32();
    height = reader.i32();
    reader.skip(2);
    bits = reader.u16();
    compression = reader.u32();
    dataSize = reader.u32();
    reader.skip(8);
    const uint32_t used = reader.u32();
    reader.skip(4);
    return used;
}

// The reader stands at byte 54, where the masks follow the 40 bytes of the basic header.
void BmpFile::readMasks(ByteReader& reader, uint32_t headerSize) {
    if (bits == 32) masks = {0xFF0000, 0xFF00, 0xFF};
    // Without bit fields the fixed masks apply, and alphaMask stays 0, so the fourth byte of 32
    // bits is ignored.
    if (compression != bitFields) return;
    for (uint32_t& mask : masks)
        mask = reader.u32();
    if (headerSize >= 56) alphaMask = reader.u32();
}

void BmpFile::check() const {
    const int depths[] = {1, 4, 8, 16, 24, 32};
    if (std::find(std::begin(depths), std::end(depths), bits) == std::end(depths)) throw KxlError::damaged;
    // Run lengths need exactly their own depth, and masks need 16 or 32 bits.
    const bool fits = compression == plain || (compression == rle8 && bits == 8) ||
                      (compression == rle4 && bits == 4) || (compression == bitFields && (bits == 16 || bits == 32));
    if (!fits) throw KxlError::unsupported;
    // The later conversions to int rely on these limits.
    if (width < 1 || height < 1 || width > maxSide || height > maxSide) throw KxlError::damaged;
}

// Reads as many colours as the header specifies, but only those before the pixels.
void BmpFile::readColors(ByteStream& from, uint32_t start, size_t entryBytes, uint32_t used) {
    // The palette has its full size even if the file lists fewer colours; the missing ones are
    // black, and no index is outside.
    colors.resize(size_t(1) << bits);
    size_t count = used > 0 && used < colors.size() ? used : colors.size();
    // With 8 bits, colours from 54 and pixels from 118, only (118 - 54) / 4 = 16 entries are read.
    if (dataStart > start) count = std::min(count, (dataStart - start) / entryBytes);
    from.seek(start);
    const std::vector<uint8_t> table = from.readBlock(count * entryBytes);
    for (size_t i = 0; i < table.size() / entryBytes; ++i) {
        const uint8_t* entry = table.data() + i * entryBytes;
        // The oldest files have no fourth byte, so it is set here for both kinds.
        colors[i] = {entry[0], entry[1], entry[2], 0};
    }
}

// Pixels without data have index 0. If the data end early, the rows so far are kept.
class RunLengths {
public:
    RunLengths(ByteStream& from, const BmpFile& file, PixelMemory& pixels)
        : from(from)
        , four(file.compression == rle4)
        , topDown(file.topDown)
        , pixels(pixels) {}

    // Data come in pairs. A first byte above 0 repeats the second one; after a 0, the second is a
    // command: 0 ends the row, 1 ends the picture, 2 moves on, and higher values announce that
    // many single pixels. y is checked before each pair, so put needs to check only x.
    void decode(const Transfer& transfer) {
        for (;;) {
            const int count = from.getByte(), value = from.getByte();
            if (count < 0 || value < 0 || y >= pixels.height) return;
            if (count > 0) {
                // With 4 bits the two halves of the byte alternate: a count of 5 with 0x12 gives
                // 1, 2, 1, 2, 1.
                for (int i = 0; i < count; ++i)
                    put(four ? (i % 2 ? value & 15 : value >> 4) : value);
            } else if (value > 2) {
                copy(value);
            } else if (value == 2) {
                // Moves right and then down, in this order in the file. Skipped pixels keep index
                // 0.
                x += std::max(from.getByte(), 0);
                y += std::max(from.getByte(), 0);
            } else if (value == 1) {
                return;
            } else {
                x = 0;
                transfer.report(y++, pixels.height - 1);
            }
        }
    }

private:
    void copy(int count) {
        int byte = 0;
        for (int i = 0; i < count; ++i) {
            if (!four || i % 2 == 0) byte = std::max(from.getByte(), 0);
            put(four ? (i % 2 ? byte & 15 : byte >> 4) : byte);
        }
        // 5 pixels of 4 bits take 3 bytes, so one more follows. Without reading it, all later
        // pairs would be shifted by a byte.
        if ((four ? (count + 1) / 2 : count) % 2) from.getByte(); // padding to 16 bits
    }
    // Pixels beyond the right edge are dropped and don't continue in the next row.
    void put(int index) {
        if (x >= pixels.width) return;
        uint8_t* row = pixels.row(topDown ? y : pixels.height - 1 - y);
        // Two pixels share a byte, so the second must keep the first. This needs cleared memory;
        // the position never moves back, so no pixel is set twice.
        if (four)
            row[x / 2] |= uint8_t(x % 2 ? index : index << 4);
        else
            row[x] = uint8_t(index);
        ++x;
    }

    ByteStream& from;
    const bool four, topDown;
    PixelMemory& pixels;
    int x = 0, y = 0; // y counts the rows in the order of the file
};

// Turns a row of 16 or 32 bits into 24 bits, and writes the opacity to a row of its own unless
// that is null.
void convertMasked(const BmpFile& file, const std::array<Channel, 4>& channels, const uint8_t* row, uint8_t* out,
                   uint8_t* opacity) {
    const bool wide = file.bits == 32;
    for (int64_t x = 0; x < file.width; ++x, row += wide ? 4 : 2, out += 3) {
        const uint32_t pixel =
            uint32_t(row[0] | row[1] << 8) | (wide ? uint32_t(row[2] << 16) | uint32_t(row[3]) << 24 : 0);
        // Channel 0 is red, but the picture stores blue first, hence the reversed index. The pixel
        // 0x7C00 with the default masks gives 0, 0, 255.
        for (size_t i = 0; i < 3; ++i)
            out[2 - i] = channels[i].of(pixel);
        if (opacity) opacity[x] = channels[3].of(pixel);
    }
}

void readPlain(ByteStream& from, const BmpFile& file, PixelMemory& pixels, PixelMemory* alpha,
               const Transfer& transfer) {
    // 3 pixels of 24 bits need 9 bytes, but take 12 with the padding.
    const size_t bytes = file.rowBytes(), needed = (size_t(file.width) * size_t(file.bits) + 7) / 8;
    // Stays empty if the file has the depth of the picture; the rows are then read directly into
    // it. Otherwise they pass through this buffer and convertMasked.
    std::vector<uint8_t> buffer(file.bits == pixels.bitsPerPixel ? 0 : bytes);
    const std::array channels{Channel(file.masks[0]), Channel(file.masks[1]), Channel(file.masks[2]),
                              Channel(file.alphaMask)};
    for (int y = 0; y < pixels.height; ++y) {
        const int line = file.topDown ? y : pixels.height - 1 - y;
        uint8_t* out = pixels.row(line);
        uint8_t* row = buffer.empty() ? out : buffer.data();
        if (from.read(row, bytes) < needed) throw KxlError::read; // the padding of the last row may be missing
        if (!buffer.empty()) convertMasked(file, channels, row, out, alpha ? alpha->row(line) : nullptr);
        transfer.report(y, pixels.height - 1);
    }
}

class BmpCodec final : public RowCodec, public StreamReader {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        BmpFile file;
        file.readHeader(from);
        header.description = resourceText(file.compression == rle8   ? HeldRle8Bits
                                          : file.compression == rle4 ? HeldRle4Bits
                                                                     : HeldUncompressed);
        header.width = int(file.width);
        header.height = int(file.height);
        header.bpp = file.bits;
        header.flags = file.runLengths() ? 0x40 : 0;
        header.fileSize = from.size();
        std::copy(file.colors.begin(), file.colors.end(), header.palette.begin());
    }

    void read(ByteStream& from, KblLoadRequest& request, const Transfer& transfer) const override {
        BmpFile file;
        file.readHeader(from);
        request.format = bmpFormat;
        request.options = file.runLengths() ? 2 : 1;
        request.width = int(file.width);
        request.height = int(file.height);
        request.bpp = file.bits;
        request.count = 1;
        // The information above is filled in even if nobody wants the pixels.
        if (!request.wants(requestImage | requestPreview)) return;

        // Refuses files that are much too short before memory is allocated. The last row isn't
        // counted, since its padding may be missing; readPlain checks it exactly. The length of
        // run-length data can't be predicted.
        if (!file.runLengths() && from.size() < file.dataStart + file.rowBytes() * size_t(file.height - 1))
            throw KxlError::read;
        const Pixels pixels = pixelsFor(from, file.width, file.height, std::min(file.bits, 24));
        pixels->colors = file.colors;
        Pixels alpha = file.alphaMask ? newPixels(file.width, file.height, 8) : nullptr;
        // Reading the header and colours has left the stream elsewhere, and there may be a gap
        // before the pixels.
        from.seek(file.dataStart);
        if (file.runLengths())
            RunLengths(from, file, *pixels).decode(transfer);
        else
            readPlain(from, file, *pixels, alpha.get(), transfer);
        if (alpha && isEmptyAlpha(*alpha)) alpha = nullptr;
        // If the caller can't use transparency, the picture is laid over white. The exchange also
        // empties alpha, so that no mask is attached below.
        if (alpha && !request.wants(requestTransparency)) layOver(*pixels, *std::exchange(alpha, nullptr), white);
        request.image = createImage(pixels);
        if (!alpha) return;
        setGreyRamp(*alpha);
        WriteLock(request.image.get())->alphaImage = createImage(alpha);
    }

    // Writes the basic header of 40 bytes without compression.
    void writeRows(ByteStream& to, const KblCodecHeader& header, const RowSource& rows) const override {
        if (header.imageIndex != 0) return; // the file can hold only one picture
        const size_t colors = rows.depth() <= 8 ? size_t(1) << rows.depth() : 0;
        // 14 + 40 bytes of headers, then 4 per colour: 1078 with 8 bits, 54 with 24.
        const auto dataStart = uint32_t(54 + 4 * colors);
        const auto size = uint32_t(dataStart + rows.rowBytes() * size_t(header.height));
        to.write("BM", 2);
        const uint32_t fileHeader[] = {size, 0, dataStart};
        to.write(fileHeader, sizeof fileHeader);
        const BITMAPINFOHEADER info{
            .biWidth = header.width, .biHeight = header.height, .biBitCount = WORD(rows.depth())};
        to.write(&info, sizeof info);
        to.write(header.palette.data(), 4 * colors);
        // The height is written as a positive number, so the bottom row must come first.
        for (int y = header.height - 1; y >= 0; --y)
            to.write(rows.row(y), rows.rowBytes());
    }
};
const BmpCodec codec;
} // namespace

// The same object serves both interfaces. It keeps no state, since read and readInfo each use a
// BmpFile of their own.
FormatCodec bmpCodec() {
    return {.id = bmpFormat,
            .names = {{".bmp", FormatBmpPicture}, {".dib", FormatDibPicture}, {".rle", FormatRunLengthBitmap}},
            .abilities = {.saved = true, .options = {1, 1, 1, 1}, .usualOption = 1},
            .recognises = [](const FirstBytes& bytes) { return startsWith(bytes, "BM"); },
            .rows = &codec,
            .reader = &codec};
}
