// The bitmaps in WordPerfect graphics, version 1. Drawings in these files are ignored.
#include <algorithm>
#include <cstring>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/bilevel_rows.h"
#include "imaging/codecs/codecs.h"
#include "imaging/core/texts.h"

using namespace KXL5Res_ids;

namespace {
enum RecordType { bitmapRecord = 11, colorMap = 14, startOfDrawing = 15, endOfDrawing = 16 };

// Reads two bytes, the low one first: 2C 01 gives 300. The result is -1 at the end of the stream.
// Testing the high byte is enough, because it is missing whenever the low one is.
int word(ByteStream& from) {
    const int low = from.getByte(), high = from.getByte();
    return high < 0 ? -1 : low | high << 8;
}

// Stores the low 16 bits only, so writeRows splits the length of the bitmap record into two calls.
void putWord(ByteStream& to, int value) {
    to.putByte(uint8_t(value));
    to.putByte(uint8_t(value >> 8));
}

// Lengths below 255 take one byte. After 255 follows a word, and if its top bit is set, the other
// 15 bits are the upper part of a longer length: FF 01 80 00 10 gives 0x11000, or 69632. A length
// cut off after the 255 counts as 0, and readRecords then fails on the next type byte.
uint64_t recordLength(ByteStream& from) {
    const int length = from.getByte();
    if (length != 255) return uint64_t(std::max(length, 0));
    const int high = word(from);
    if (high < 0) return 0;
    return high & 0x8000 ? uint64_t(high & 0x7FFF) << 16 | uint64_t(std::max(word(from), 0)) : uint64_t(high);
}

// Replaces the entries from first on and leaves the others alone. Indices from 256 on are ignored,
// a word of -1 leaves nothing to read, and colours read before the data end are kept.
void readColors(ByteStream& from, std::array<RGBQUAD, 256>& palette) {
    const int first = word(from), count = word(from);
    for (int i = first; i >= 0 && i < std::min(first + count, 256); ++i) {
        uint8_t rgb[3];
        if (from.read(rgb, sizeof rgb) != sizeof rgb) return;
        // The file stores red first, RGBQUAD blue first.
        palette[size_t(i)] = {rgb[2], rgb[1], rgb[0], 0};
    }
}

// Fills the header from all records, and returns the position of the last bitmap's rows.
uint64_t readRecords(ByteStream& from, KblCodecHeader& header) {
    uint8_t head[16];
    from.seek(0);
    if (from.read(head, sizeof head) != sizeof head || std::memcmp(head, "\xFFWPC", 4) != 0)
        throw KxlError::wrongFormat;
    // Bytes 4 to 7 hold the position of the first record. They are taken in the byte order of the
    // machine.
    uint32_t first;
    std::memcpy(&first, head + 4, sizeof first);
    from.seek(first);
    uint64_t rowsAt = 0;
    for (;;) {
        const int type = from.getByte();
        // The list must finish with an endOfDrawing record, so running out of bytes is an error.
        if (type < 0) throw KxlError::wrongFormat;
        if (type == endOfDrawing) break;
        // The initialisers run from left to right, so start is the position just behind the length
        // field.
        const uint64_t length = recordLength(from), start = from.position();
        if (type == colorMap) readColors(from, header.palette);
        if (type == bitmapRecord) {
            header.width = word(from);
            header.height = word(from);
            header.bpp = word(from);
            from.skip(4); // the resolution
            rowsAt = from.position();
        }
        // Goes to the next record from its start, however much of this one was read. This also
        // passes over the types that aren't handled here.
        from.seek(start + length);
    }
    // A rowsAt of 0 means that no bitmap was found, and a size cut off by the end of the data is
    // -1 and fails here too.
    if (rowsAt == 0 || header.width < 1 || header.height < 1) throw KxlError::wrongFormat;
    const int depths[] = {1, 2, 4, 8};
    if (std::ranges::find(depths, header.bpp) == std::end(depths)) throw KxlError::unsupported;
    // Set after the loop, so at 1 bit black and white win over any colour map in the file.
    if (header.bpp == 1) {
        header.palette[0] = {};
        header.palette[1] = {255, 255, 255, 0};
    }
    return rowsAt;
}

// Keeps the current row, since the next ones may repeat it.
class WpgLines {
public:
    WpgLines(ByteStream& from, size_t length)
        : from(from)
        , line(length) {}

    // Returns the next unpacked row. The reference stays valid, but the following call may
    // overwrite the bytes behind it.
    const std::vector<uint8_t>& next() {
        if (repeats > 0) {
            --repeats;
            return line;
        }
        for (at = 0; at < line.size();) {
            const int code = byte(), count = code & 0x7F;
            // A zero byte repeats the previous row. The count after it includes the present call,
            // so 00 03 returns the old row now and in the next two calls.
            if (code == 0) {
                repeats = std::max(byte() - 1, 0);
                break;
            }
            // Three kinds of code remain: 80 05 gives five bytes of FF, 83 41 gives three bytes of
            // 41, and 02 10 20 gives the two bytes 10 and 20 as they are.
            if (code == 0x80)
                fill(byte(), 0xFF);
            else if (code & 0x80)
                fill(count, byte());
            else
                for (int i = 0; i < count; ++i)
                    fill(1, byte());
        }
        return line;
    }

private:
    int byte() {
        const int value = from.getByte();
        // Throwing here ends the loop in next() when the data stop in the middle of a row, and
        // spares its callers a check for negative values.
        if (value < 0) throw KxlError::read;
        return value;
    }
    void fill(int count, int value) {
        // A run that is longer than the rest of the row is cut off, so at never passes the end.
        const size_t part = std::min(size_t(count), line.size() - at);
        std::fill_n(line.begin() + ptrdiff_t(at), part, uint8_t(value));
        at += part;
    }

    ByteStream& from;
    std::vector<uint8_t> line;
    size_t at = 0;
    int repeats = 0;
};

// Rounds up to whole bytes: 10 pixels of 1 bit need 2 bytes, 5 pixels of 4 bits need 3.
size_t lineBytes(int width, int bits) { return (size_t(width) * size_t(bits) + 7) / 8; }

// Packs one row for WpgLines: AA AA AA 05 06 becomes 83 AA 02 05 06. Repeated rows are written out
// each time.
void writeLine(ByteStream& to, std::span<const uint8_t> line) {
    // Keeps both counts within 7 bits. A run covers 2 to 126 bytes, so its code is never 0x80,
    // which would mean a run of FF.
    constexpr size_t longest = 125;
    size_t literals = 0; // the number of pending literal bytes before the current position
    size_t at = 0;
    const auto flush = [&] {
        if (literals == 0) return;
        to.putByte(uint8_t(literals));
        to.write(&line[at - literals], literals);
        literals = 0;
    };
    while (at < line.size()) {
        size_t equal = 0;
        while (equal < longest && at + equal + 1 < line.size() && line[at + equal] == line[at + equal + 1])
            ++equal;
        if (equal > 0) {
            // The pending literals come before the run, so they must be written first.
            flush();
            to.putByte(uint8_t(0x80 | (equal + 1)));
            to.putByte(line[at]);
            at += equal + 1;
        } else {
            if (literals == longest) flush();
            ++literals;
            ++at;
        }
    }
    flush();
}

class WpgCodec final : public RowCodec {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        header.description = resourceText(HeldPackbitsCompression);
        header.fileSize = from.size();
        readRecords(from, header);
    }

    // Parses the records again, because the position of the rows and the depth stored in the file
    // are needed here.
    void readRows(ByteStream& from, KblCodecHeader& header, RowSink& rows) const override {
        KblCodecHeader found;
        from.seek(readRecords(from, found));
        WpgLines lines(from, lineBytes(found.width, found.bpp));
        // At up to 8 bits a row takes no more than one byte per pixel, so width bytes are enough
        // for either branch below.
        std::vector<uint8_t> row(std::max(rows.rowBytes(), size_t(found.width)));
        for (int y = 0; y < header.height; ++y) {
            const std::vector<uint8_t>& line = lines.next();
            // Rows of 2 bits are passed on with 4 bits per pixel.
            if (found.bpp == 2)
                widen(line, found.width, row);
            else
                std::ranges::copy(line, row.begin());
            rows.put(row.data(), y);
        }
    }

    void writeRows(ByteStream& to, const KblCodecHeader& header, const RowSource& rows) const override {
        const int depth = rows.depth();
        if (depth > 8) throw KxlError::unsupported;
        // The 16 after the signature is the position of the first record, directly behind this
        // header.
        to.write("\xFFWPC\x10\0\0\0\1\x16\1\0\0\0\0\0", 16);
        // The record that starts the drawing, with a length of 6: these last two bytes, the width
        // and the height.
        to.write("\x0F\6\1\0", 4);
        putWord(to, header.width);
        putWord(to, header.height);
        auto colors = header.palette;
        if (depth == 1) std::ranges::copy(blackAndWhite, colors.begin());
        writeColors(to, colors, depth <= 4 ? 16 : 256);

        to.putByte(bitmapRecord);
        to.putByte(255);
        // The packed size isn't known yet, so the first two zero words below hold the place of the
        // length until the rows are written.
        const uint64_t lengthAt = to.position();
        for (int value : {0, 0, header.width, header.height, depth, 75, 75})
            putWord(to, value);
        BilevelRows bilevel(header, rows);
        for (int y = 0; y < header.height; ++y)
            writeLine(to, {depth == 1 ? bilevel.row(y) : rows.row(y), lineBytes(header.width, depth)});
        // The length doesn't include its own 4 bytes.
        const uint64_t end = to.position(), length = end - lengthAt - 4;
        // The final record: type 16 and, from the literal's closing zero, a length of 0.
        to.write("\x10", 2);
        to.seek(lengthAt);
        // The top bit announces the long form that recordLength reads. A length of 70000 is stored
        // as the words 0x8001 and 0x1170.
        putWord(to, int(length >> 16) | 0x8000);
        putWord(to, int(length & 0xFFFF));
        // Leaves the stream behind the last record and not in the middle of the file.
        to.seek(end + 2);
    }

private:
    // Turns four pixels per byte into two, the leftmost in the highest bits: 0x1B holds 0, 1, 2, 3
    // and becomes 0x01 0x23. The row is cleared first, since the pixels are combined with OR.
    static void widen(std::span<const uint8_t> line, int width, std::vector<uint8_t>& row) {
        std::ranges::fill(row, 0);
        for (int x = 0; x < width; ++x)
            row[size_t(x / 2)] |= uint8_t((line[size_t(x / 4)] >> (6 - x % 4 * 2) & 3) << (x % 2 ? 0 : 4));
    }

    static void writeColors(ByteStream& to, const std::array<RGBQUAD, 256>& palette, int count) {
        to.putByte(colorMap);
        // 16 colours make 4 + 48 = 52 bytes, which fit into a one-byte length. 256 colours make
        // 772 and need the marker 255 and a word.
        if (count > 16) to.putByte(255);
        const int length = 4 + count * 3;
        count > 16 ? putWord(to, length) : to.putByte(uint8_t(length));
        putWord(to, 0);
        putWord(to, count);
        for (size_t i = 0; i < size_t(count); ++i) {
            const uint8_t rgb[] = {palette[i].rgbRed, palette[i].rgbGreen, palette[i].rgbBlue};
            to.write(rgb, sizeof rgb);
        }
    }
};
const WpgCodec codec;
} // namespace

FormatCodec wpgCodec() {
    // True colours are left out of the abilities because writeRows refuses more than 8 bits.
    return {.id = wpgFormat,
            .names = {{".wpg", FormatWordperfectGraphic}},
            .abilities = {.colors = PictureAbilities::all & ~PictureAbilities::trueColors,
                          .saved = true,
                          .options = {2, 2, 2, 0},
                          .usualOption = 2},
            .recognises = [](const FirstBytes& bytes) { return startsWith(bytes, "\xFFWPC"); },
            .onlyByName = true,
            .rows = &codec};
}
