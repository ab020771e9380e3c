// PCX files with 1, 2, 4, 8 and 24 bits. Each row contains its planes one after the other, run-length encoded.
#include <algorithm>
#include <cstring>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/bilevel_rows.h"
#include "imaging/codecs/codecs.h"
#include "imaging/core/texts.h"

using namespace KXL5Res_ids;

namespace {
// Read and written as one block of memory, so the order and the sizes of the fields must not
// change. The defaults describe a picture with 8 bits; write() adapts them to other depths.
struct PcxHeader {
    uint8_t manufacturer = 10, version = 5, encoding = 1, bits = 8;
    uint16_t left = 0, top = 0, right = 0, bottom = 0;
    uint16_t xDpi = 0, yDpi = 0;
    uint8_t colors[16][3] = {};
    uint8_t reserved = 0, planes = 1;
    uint16_t lineBytes = 0; // of one plane
    uint16_t paletteKind = 1;
    uint8_t unused[58] = {};

    // right and bottom still belong to the picture: 0 to 101 is a width of 102.
    int width() const { return right - left + 1; }
    int height() const { return bottom - top + 1; }
    // Planes of 1 bit add up, so four of them make 4 bits. With 8 bits per plane, three or more
    // planes are true colour, while one or two count as 8 bits.
    int depth() const { return bits == 1 ? planes : bits == 8 && planes >= 3 ? 24 : bits; }
    bool longPalette() const { return depth() == 8 && version >= 5; }
};
static_assert(sizeof(PcxHeader) == 128);

constexpr size_t paletteBytes = 768;
constexpr uint8_t paletteMark = 12;

// The default palette for files of version 3, which contain no colours.
constexpr uint32_t usualColors[16] = {0x000000, 0x000080, 0x008000, 0x008080, 0x800000, 0x800080, 0x808000, 0x808080,
                                      0xC0C0C0, 0x0000FF, 0x00FF00, 0x00FFFF, 0xFF0000, 0xFF00FF, 0xFFFF00, 0xFFFFFF};

PcxHeader readHeader(ByteStream& from) {
    PcxHeader pcx;
    from.seek(0);
    if (from.read(&pcx, sizeof pcx) != sizeof pcx || pcx.manufacturer != 10) throw KxlError::wrongFormat;
    // Refuses what the other functions can't convert. 1 bit allows up to 4 planes, 2 and 4 bits
    // allow one; for other numbers of bits the limit is 0, so they fail with any number of planes.
    const int mostPlanes = pcx.bits == 8 ? 255 : pcx.bits == 1 ? 4 : pcx.bits == 2 || pcx.bits == 4 ? 1 : 0;
    if (pcx.planes == 0 || pcx.planes > mostPlanes) throw KxlError::unsupported;
    return pcx;
}

// The file stores red first, RGBQUAD blue.
void setColors(std::array<RGBQUAD, 256>& palette, const uint8_t* rgb, size_t count) {
    for (size_t i = 0; i < count; ++i, rgb += 3)
        palette[i] = {rgb[2], rgb[1], rgb[0], 0};
}

// Reads at the current position, so the caller has to bring the stream there. The palette changes
// only if the mark and all colours are present.
bool readLongPalette(ByteStream& from, std::array<RGBQUAD, 256>& palette) {
    uint8_t bytes[1 + paletteBytes];
    if (from.read(bytes, sizeof bytes) != sizeof bytes || bytes[0] != paletteMark) return false;
    setColors(palette, bytes + 1, 256);
    return true;
}

void readPalette(ByteStream& from, const PcxHeader& pcx, std::array<RGBQUAD, 256>& palette) {
    // Pictures of 1 bit are shown in black and white, whatever colours the header has.
    if (pcx.depth() == 1) {
        palette[1] = {255, 255, 255, 0};
        return;
    }
    // The long palette is expected in the last 769 bytes. The size is checked first, as the
    // position would otherwise be negative. If the mark isn't there, the 16 colours of the header
    // are used.
    if (pcx.longPalette() && from.size() > paletteBytes) {
        from.seek(from.size() - paletteBytes - 1);
        if (readLongPalette(from, palette)) return;
    }
    setColors(palette, pcx.colors[0], 16);
    if (pcx.version == 3)
        for (size_t i = 0; i < 16; ++i)
            palette[i] = {BYTE(usualColors[i]), BYTE(usualColors[i] >> 8), BYTE(usualColors[i] >> 16), 0};
}

// Runs that exceed the row are truncated.
void readLine(ByteStream& from, uint8_t* to, size_t length) {
    for (size_t at = 0; at < length;) {
        int value = from.getByte(), count = 1;
        // From 0xC0 on, the low 6 bits are a count for the byte after it: 0xC5 7 gives five
        // sevens. Smaller bytes stand for themselves.
        if (value >= 0xC0) {
            count = value & 0x3F;
            value = from.getByte();
        }
        // Checked after both reads, so that a file that ends between count and value fails as
        // well.
        if (value < 0) throw KxlError::read;
        const size_t part = std::min(size_t(count), length - at);
        std::memset(to + at, value, part);
        at += part;
    }
}

// Converts pixels of 2 to 4 bits, in separate planes or combined, to 4 bits.
void packPixels(const PcxHeader& pcx, const uint8_t* line, uint8_t* row) {
    // Pixels are added with |= below, so the row has to be empty first.
    std::fill_n(row, (size_t(pcx.width()) + 1) / 2, uint8_t(0));
    for (int x = 0; x < pcx.width(); ++x) {
        int value = 0;
        // Plane 0 gives the lowest bit of the pixel. Without planes the pixel is cut from its
        // byte: with 2 bits, pixel 5 is in byte 1 and shifted by 8 - 2 - 2 = 4.
        if (pcx.bits == 1)
            for (int plane = 0; plane < pcx.planes; ++plane)
                value |= (line[plane * pcx.lineBytes + x / 8] >> (7 - x % 8) & 1) << plane;
        else
            value = line[x * pcx.bits / 8] >> (8 - pcx.bits - x * pcx.bits % 8) & ((1 << pcx.bits) - 1);
        // The left one of two pixels is in the upper half of the byte.
        row[x / 2] |= uint8_t(x % 2 ? value : value << 4);
    }
}

void writeLine(ByteStream& to, std::span<const uint8_t> line) {
    for (size_t at = 0; at < line.size();) {
        // Example: three fives give a run of 2 and become 0xC2 5, followed by a single 5. The
        // limit of 63 is the largest count that fits in 6 bits.
        size_t run = 0; // number of equal bytes, except for the last one, which is written in the next step
        while (run < 63 && at + run + 1 < line.size() && line[at + run] == line[at + run + 1])
            ++run;
        // Bytes from 0xC0 on need a count even if they are single, as readLine would take them for
        // one.
        if (run > 0 || line[at] >= 0xC0) to.putByte(uint8_t(0xC0 + std::max(run, size_t(1))));
        to.putByte(line[at]);
        at += std::max(run, size_t(1));
    }
}

class PcxCodec final : public RowCodec, public StreamWriter {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        const PcxHeader pcx = readHeader(from);
        header.description = resourceText(HeldRleCompression);
        header.width = pcx.width();
        header.height = pcx.height();
        header.bpp = pcx.depth();
        header.fileSize = from.size();
        readPalette(from, pcx, header.palette);
    }

    void readRows(ByteStream& from, KblCodecHeader& header, RowSink& rows) const override {
        const PcxHeader pcx = readHeader(from);
        // The planes of a row are decoded as one sequence, so a run may go on from one plane to
        // the next.
        const size_t encoded = size_t(pcx.planes) * pcx.lineBytes;
        // lineBytes comes from the file and can be smaller than the width requires, so the buffers
        // have room for a whole row in addition to the planes.
        const size_t needed = size_t(pcx.width()) * 3 + size_t(pcx.planes) * pcx.lineBytes;
        std::vector<uint8_t> line(std::max(needed, rows.rowBytes())), row(std::max(needed, rows.rowBytes()));
        for (int y = 0; y < pcx.height(); ++y) {
            readLine(from, line.data(), encoded);
            if (rows.depth() == 4) {
                packPixels(pcx, line.data(), row.data());
            } else if (rows.depth() == 24) {
                // The planes are red, green and blue, but a row has blue first: plane 0 goes to
                // byte 2 of the pixel. Further planes are ignored.
                for (int x = 0; x < pcx.width(); ++x)
                    for (int plane = 0; plane < 3; ++plane)
                        row[size_t(3 * x + 2 - plane)] = line[size_t(plane * pcx.lineBytes + x)];
            } else {
                std::copy_n(line.data(), row.size(), row.data());
            }
            rows.put(row.data(), y);
        }
        // The stream is now right behind the last row, so the palette is found here even if other
        // data follow it. readPalette looks just at the end of the file, so this must come after
        // the loop.
        header.latePalette = pcx.longPalette() && readLongPalette(from, header.palette);
    }

    void write(ByteStream& to, HIMAGE image, const tagKxlFormatInfo&, const Transfer& transfer) const override {
        const ReadLock reading(image);
        if (!reading) throw KxlError::badArgument;
        const Pixels pixels = opaquePixels(reading);
        const int depth = pixels->bitsPerPixel, width = pixels->width;
        PcxHeader pcx;
        pcx.right = uint16_t(width - 1);
        pcx.bottom = uint16_t(pixels->height - 1);
        // Up to 4 bits, each bit gets a plane of its own and the colours are in the header.
        if (depth <= 4) {
            pcx.version = 2;
            pcx.bits = 1;
        }
        pcx.planes = uint8_t(depth <= 4 ? depth : depth / 8);
        // Rounded up to whole bytes: 102 pixels of 1 bit need 13.
        pcx.lineBytes = uint16_t(depth <= 4 ? (width + 7) / 8 : width);
        for (size_t i = 0; i < std::min<size_t>(16, pixels->colors.size()); ++i) {
            // With 1 bit, the header gets black and white instead of the picture's colours; these
            // go to BilevelRows, which supplies the rows.
            const RGBQUAD& color = depth == 1 ? blackAndWhite[i] : pixels->colors[i];
            const uint8_t rgb[] = {color.rgbRed, color.rgbGreen, color.rgbBlue};
            std::copy_n(rgb, 3, pcx.colors[i]);
        }
        to.write(&pcx, sizeof pcx);

        KblCodecHeader header;
        std::copy(pixels->colors.begin(), pixels->colors.end(), header.palette.begin());
        const RowSource rows(*pixels, transfer);
        BilevelRows bilevel(header, rows);
        std::vector<uint8_t> plane(pcx.lineBytes);
        for (int y = 0; y < pixels->height; ++y) {
            const uint8_t* row = depth == 1 ? bilevel.row(y) : rows.row(y);
            for (int i = 0; i < pcx.planes; ++i) {
                // In 24 bits, plane 0 is red and takes byte 2 of each pixel, the reverse of what
                // readRows does.
                if (depth == 4)
                    takePlane(row, width, i, plane);
                else
                    for (size_t x = 0; x < plane.size(); ++x)
                        plane[x] = depth == 24 ? row[3 * x + 2 - size_t(i)] : row[x];
                writeLine(to, plane);
            }
        }
        // Has to be written last, since readPalette looks for it 769 bytes before the end.
        if (depth == 8) writeLongPalette(to, *pixels);
    }

private:
    // The reverse of packPixels. Example: pixel 3 is the lower half of row byte 1, and its bit
    // goes to bit 4 of plane byte 0.
    static void takePlane(const uint8_t* row, int width, int index, std::vector<uint8_t>& plane) {
        // The same vector is used for every plane, and bits are only added to it.
        std::ranges::fill(plane, 0);
        for (int x = 0; x < width; ++x)
            plane[size_t(x / 8)] |= uint8_t(((x % 2 ? row[x / 2] : row[x / 2] >> 4) >> index & 1) << (7 - x % 8));
    }

    static void writeLongPalette(ByteStream& to, const PixelMemory& pixels) {
        to.putByte(paletteMark);
        for (const RGBQUAD& color : pixels.colors) {
            const uint8_t rgb[] = {color.rgbRed, color.rgbGreen, color.rgbBlue};
            to.write(rgb, sizeof rgb);
        }
    }
};
// Serves as reader and writer at once; it has no fields, so calls share nothing through it.
const PcxCodec codec;
} // namespace

FormatCodec pcxCodec() {
    return {.id = pcxFormat,
            .names = {{".pcx", FormatPcxPicture}},
            .abilities = {.saved = true, .options = {2, 2, 2, 2}, .usualOption = 2},
            .recognises = [](const FirstBytes& bytes) { return bytes[0] == 10 && int8_t(bytes[1]) < 6; },
            .onlyByName = true,
            .rows = &codec,
            .writer = &codec};
}
