/*
 * Writes pictures into a TIFF file one after the other. For each, begin() writes a directory in
 * which the positions and lengths of the strips or tiles are still zero, add() sends the rows
 * through an encoder or directly to the output, and end() overwrites the zeros with the recorded
 * values. The calls must come in this order, with all rows added before end(). Each directory is
 * linked from the one before it, or from the file header. Several writes go unchecked, and a later
 * empty write is relied on to report their error.
 */
#include "graphic_filters/export/tiffexport/tiff_writer.h"

#include <algorithm>
#include <limits>

#include "graphic_filters/export/encoders/fax_encoder.h"
#include "graphic_filters/export/encoders/lzw_encoder.h"
#include "graphic_filters/export/encoders/run_length_encoder.h"

namespace {
constexpr int tileWidth = 512, tileHeight = 128;
// Positions and lengths are stored as 32-bit numbers, so nothing can lie beyond 4294967295.
constexpr uint64_t largestFile = std::numeric_limits<uint32_t>::max();

// Appends the lowest bytes of the value, least significant first, as the file's "II" mark demands.
// 300 in two bytes becomes 2C 01.
void addNumber(std::string& text, uint32_t value, int bytes) {
    for (int i = 0; i < bytes; ++i)
        text += char(value >> 8 * i);
}

// A directory of a TIFF file. Values that don't fit into their entries follow behind it, in the order in which they
// were added.
class Directory {
public:
    // The entry count must equal the number of later add() calls, because the place of the outside
    // values is computed from it: 2 bytes for the count, 12 for each entry and 4 for the next
    // position. With 13 entries at position 8, the values start at 170.
    explicit Directory(uint64_t place, int entryCount)
        : place(uint32_t(place))
        , valuesStart(uint32_t(place) + 2 + 12 * uint32_t(entryCount) + 4) {}

    enum Type : uint16_t { Short = 3, Long = 4, Rational = 5 };
    void add(uint16_t tag, Type type, const std::vector<uint32_t>& numbers) {
        const int bytes = type == Short ? 2 : 4;
        // A rational is a pair of numbers, numerator and denominator, and counts as one value.
        const auto count = uint32_t(numbers.size() / (type == Rational ? 2 : 1));
        std::string text;
        for (const uint32_t number : numbers)
            addNumber(text, number, bytes);
        entries.push_back({tag, type, count, text, 0});
        // Up to 4 bytes stay in the entry itself. Three Short numbers take 6, so they go behind
        // the directory and the entry gets their position.
        if (text.size() <= 4) return;
        entries.back().place = valuesStart + uint32_t(values.size());
        values += text;
    }
    // Picks the smaller type that can hold the value: 65535 is stored as Short, 65536 as Long.
    void add(uint16_t tag, uint32_t value) { add(tag, value > 0xFFFF ? Long : Short, {value}); }

    // The bytes of the directory. The position of the next directory is 0 for now.
    std::string text() {
        // TIFF demands ascending tags. placeOf() also computes positions from this order. The
        // outside values aren't moved, so the places already assigned remain right.
        std::ranges::sort(entries, {}, &Entry::tag);
        std::string all;
        addNumber(all, uint32_t(entries.size()), 2);
        for (const Entry& entry : entries) {
            addNumber(all, entry.tag, 2);
            addNumber(all, entry.type, 2);
            addNumber(all, entry.count, 4);
            if (entry.place)
                addNumber(all, entry.place, 4);
            else
                (all += entry.value).append(4 - entry.value.size(), '\0');
        }
        addNumber(all, 0, 4);
        return all + values;
    }
    // The position of an entry's values in the file. Valid after text().
    uint64_t placeOf(uint16_t tag) const {
        // The tag must have been added, as the search result isn't checked. For a value inside the
        // sixth entry of a directory at 8, the position is 8 + 2 + 5 * 12 + 8 = 78.
        const auto entry = std::ranges::find(entries, tag, &Entry::tag);
        constexpr int valueOffset = 8;
        return entry->place ? entry->place : place + 2 + 12 * uint64_t(entry - entries.begin()) + valueOffset;
    }

private:
    struct Entry {
        uint16_t tag;
        Type type;
        uint32_t count;
        std::string value;
        uint32_t place; // 0: the value is in the entry
    };
    const uint32_t place, valuesStart;
    std::vector<Entry> entries;
    std::string values;
};

bool isFax(RasterCompression compression) {
    return compression == RasterCompression::ModifiedHuffman || compression == RasterCompression::Group3 ||
           compression == RasterCompression::Group4;
}

// Fax encodings take one bit per pixel, so for other formats the picture is written uncompressed
// instead of being refused. Both hasRoomFor() and begin() decide through this function and so
// agree.
RasterCompression usedCompression(const TiffImage& image) {
    const bool isPossible = image.pixels == PixelFormat::BiLevel || !isFax(image.compression);
    return isPossible ? image.compression : RasterCompression::None;
}

size_t rowBytesOf(const TiffImage& image) {
    // Rounds up to whole bytes: 5 pixels of 4 bits are 20 bits and take 3 bytes.
    return (size_t(image.width) * size_t(layoutOf(image.pixels).bitsPerPixel()) + 7) / 8;
}

// The values of the Compression tag; 1 means uncompressed.
uint32_t codeOf(RasterCompression compression) {
    switch (compression) {
    case RasterCompression::PackBits: return 32773;
    case RasterCompression::ModifiedHuffman: return 2;
    case RasterCompression::Lzw: return 5;
    case RasterCompression::Group3: return 3;
    case RasterCompression::Group4: return 4;
    default: return 1;
    }
}

// Null means that the rows are written as they are. Callers test for it. The fax encoders need the
// row's width in pixels.
std::unique_ptr<Encoder> encoderFor(RasterCompression compression, int width) {
    switch (compression) {
    case RasterCompression::PackBits: return std::make_unique<PackBitsEncoder>();
    case RasterCompression::ModifiedHuffman: return std::make_unique<FaxEncoder>(width, FaxEncoder::Huffman);
    case RasterCompression::Lzw: return std::make_unique<LzwEncoder>();
    case RasterCompression::Group3: return std::make_unique<FaxEncoder>(width, FaxEncoder::Group3);
    case RasterCompression::Group4: return std::make_unique<FaxEncoder>(width, FaxEncoder::Group4);
    default: return nullptr;
    }
}

// In tiles that exceed the picture, the last pixel of the row is repeated.
void fillRow(std::span<uint8_t> row, size_t width, size_t bitsPerPixel) {
    const size_t used = width * bitsPerPixel;
    if (bitsPerPixel >= 8) {
        // Copies from one pixel further left, so the last pixel spreads to the end part by part.
        // The picture must be at least one pixel wide.
        for (size_t i = used / 8; i < row.size(); ++i)
            row[i] = row[i - bitsPerPixel / 8];
        return;
    }
    const size_t last = used - bitsPerPixel, most = (1u << bitsPerPixel) - 1;
    // Picks the last pixel from its byte, with the leftmost pixel in the highest bits. For 10
    // pixels of 1 bit, it is bit 6 of the second byte.
    const size_t value = row[last / 8] >> (8 - bitsPerPixel - last % 8) & most;
    // Repeats the value over a byte: with 4 bits, 0xA * 17 is 0xAA; with 1 bit, 1 becomes 0xFF.
    const auto filling = uint8_t(value * (0xFF / most));
    // A byte that is partly used keeps its upper bits. For 10 pixels of 1 bit, the mask keeps 0xC0
    // and the filling takes 0x3F.
    if (used % 8) row[used / 8] = uint8_t((row[used / 8] & 0xFF00 >> used % 8) | (filling & 0xFF >> used % 8));
    std::fill(row.begin() + long((used + 7) / 8), row.end(), filling);
}
} // namespace

PixelLayout layoutOf(PixelFormat format) {
    switch (format) {
    case PixelFormat::BiLevel: return {1, 1, false};
    case PixelFormat::Gray16: return {4, 1, false};
    case PixelFormat::Gray256: return {8, 1, false};
    // Eight colours are also stored with 4 bits; the rest of the 16 table entries become black.
    case PixelFormat::Colors8:
    case PixelFormat::Colors16: return {4, 1, true};
    case PixelFormat::Colors256: return {8, 1, true};
    case PixelFormat::TrueColor: break;
    }
    return {8, 3, false};
}

bool TiffWriter::hasRoomFor(const TiffImage& image) const {
    // Just an uncompressed size is known in advance: 40000 x 40000 pixels of 3 bytes are 4.8
    // billion and don't fit. Packed pictures pass here, and endPart() checks the position that was
    // really reached.
    const bool isPacked = usedCompression(image) != RasterCompression::None;
    return isPacked || output.position() + rowBytesOf(image) * uint64_t(image.height) <= largestFile;
}

int TiffWriter::begin(const TiffImage& wanted) {
    // Checked before anything is written, so a refused picture leaves the file as it was.
    if (!hasRoomFor(wanted)) return pictureTooLarge;
    image = wanted;
    image.compression = usedCompression(image);
    rowBytes = rowBytesOf(image);
    const bool isPacked = image.compression != RasterCompression::None;
    const bool isTiled = image.partition == ImagePartition::Tiles;
    // Packed strips have a quarter of the height, rounded down, so a remainder makes a fifth
    // strip: 3510 rows give four of 877 and one of 2. Below 4 rows, each row is a strip.
    // Uncompressed strips need no division.
    partRows = isTiled ? tileHeight : isPacked ? std::max(image.height / 4, 1) : image.height;
    rows = 0;
    tileRows.clear();
    parts.clear();
    writeDirectory();
    // Must follow the directory, since the part's start is the current position. Tiles are begun
    // in addTiles(), when their rows are complete.
    if (!isTiled) beginPart();
    return output.write(nullptr, 0);
}

void TiffWriter::writeDirectory() {
    using enum Directory::Type;
    const PixelLayout layout = layoutOf(image.pixels);
    const bool isTiled = image.partition == ImagePartition::Tiles;
    const size_t across = isTiled ? size_t(image.width + tileWidth - 1) / tileWidth : 1;
    // One zero for each strip or tile, rounded up in both directions. This reserves exactly the
    // room that end() fills later.
    const std::vector<uint32_t> none(across * size_t((image.height + partRows - 1) / partRows));

    if (output.position() == 0) {
        // Byte order, the number 42 and the position of the first directory, which starts at byte
        // 4 and is filled in below.
        output.write({"II\x2A\0\0\0\0\0", 8});
        nextDirectory = 4;
    }
    // Directories must begin at an even position, and packed data can end at an odd one.
    if (output.position() % 2) output.write({"", 1});
    const uint64_t place = output.position();
    // Twelve entries are common to both partitions. Strips add their row count, tiles their width
    // and height, hence one more. A new entry below must be counted here.
    constexpr int usualEntries = 13;
    const int entryCount = usualEntries + int(layout.hasColorTable) + int(isTiled);
    Directory directory(place, entryCount);
    if (layout.hasColorTable) {
        const size_t count = size_t(1) << layout.bits;
        std::vector<uint32_t> table;
        // The table holds all reds, then all greens, then all blues. Multiplying by 257 widens 8
        // bits to 16, so 0xFF becomes 0xFFFF. Missing colours are black.
        for (int part = 0; part < 3; ++part)
            for (size_t i = 0; i < count; ++i)
                table.push_back(i < image.colors.size() ? (image.colors[i] >> 8 * part & 0xFF) * 257 : 0);
        directory.add(320, Short, table);
    }
    directory.add(258, Short, std::vector<uint32_t>(size_t(layout.samples), uint32_t(layout.bits)));
    directory.add(282, Rational, {uint32_t(image.dotsPerInchX), 1});
    directory.add(283, Rational, {uint32_t(image.dotsPerInchY), 1});
    const uint16_t starts = isTiled ? 324 : 273, lengths = isTiled ? 325 : 279;
    // The type is given explicitly because end() writes 4 bytes for each number; chosen by value,
    // a zero would become a Short.
    directory.add(starts, Long, none);
    directory.add(lengths, Long, none);
    directory.add(254, Long, {0});
    directory.add(256, uint32_t(image.width));
    directory.add(257, uint32_t(image.height));
    directory.add(259, codeOf(image.compression));
    enum { WhiteIsZero, BlackIsZero, Rgb, Palette };
    // The enumerators have the values of the tag. Without fax compression, one is white as add()
    // expects it.
    directory.add(262, layout.hasColorTable       ? Palette
                       : layout.samples == 3      ? Rgb
                       : isFax(image.compression) ? WhiteIsZero
                                                  : BlackIsZero);
    directory.add(277, uint32_t(layout.samples));
    if (isTiled) {
        directory.add(322, Long, {tileWidth});
        directory.add(323, Long, {tileHeight});
    } else {
        directory.add(278, Long, {uint32_t(partRows)});
    }
    constexpr int inch = 2;
    directory.add(296, inch);
    output.write(directory.text());
    partStarts = directory.placeOf(starts);
    partLengths = directory.placeOf(lengths);

    std::string here;
    // Links this directory from the previous one or the header. The last directory keeps its 0,
    // which ends the chain.
    addNumber(here, uint32_t(place), 4);
    output.overwrite(nextDirectory, here);
    // The link follows the entries: for 13 entries at position 8 it is at 166.
    nextDirectory = place + 2 + 12 * uint64_t(entryCount);
}

void TiffWriter::beginPart() {
    parts.push_back({uint32_t(output.position()), 0});
    const bool isTiled = image.partition == ImagePartition::Tiles;
    // Each part gets a new encoder, so that a reader can unpack it without the parts before. Tiles
    // are encoded at full tile width, even at the picture's edge.
    encoder = encoderFor(image.compression, isTiled ? tileWidth : image.width);
}

int TiffWriter::endPart() {
    // The packed bytes of the whole part have gathered in memory; the encoder appends what it
    // still holds, and they are written at once.
    if (encoder) {
        encoder->end(packed);
        output.write(packed.data(), packed.size());
        packed.clear();
    }
    // Tested before the length is computed, as a position beyond 32 bits would be cut off.
    if (output.position() > largestFile) return pictureTooLarge;
    parts.back().length = uint32_t(output.position()) - parts.back().start;
    return output.write(nullptr, 0);
}

int TiffWriter::add(const uint8_t* data, int count) {
    if (!encoder && image.partition != ImagePartition::Tiles) { // everything is one strip
        rows += count;
        const int error = output.write(data, rowBytes * size_t(count));
        // An error is returned at once; otherwise the strip is ended when the last row has come.
        return error || rows < image.height ? error : endPart();
    }
    for (int i = 0; i < count; ++i)
        if (const int error = addRow(data + rowBytes * size_t(i))) return error;
    return 0;
}

int TiffWriter::addRow(const uint8_t* row) {
    ++rows;
    // The last part can have fewer rows than the others.
    const bool isPartEnd = rows % partRows == 0 || rows == image.height;
    if (image.partition == ImagePartition::Tiles) {
        const size_t bitsPerPixel = size_t(layoutOf(image.pixels).bitsPerPixel());
        const size_t across = size_t(image.width + tileWidth - 1) / tileWidth;
        // 2480 pixels need 5 tiles, so a row is padded to 2560 pixels, in true colour from 7440 to
        // 7680 bytes.
        const size_t wholeBytes = across * tileWidth * bitsPerPixel / 8;
        tileRows.insert(tileRows.end(), row, row + rowBytes);
        tileRows.resize(tileRows.size() + wholeBytes - rowBytes);
        fillRow(std::span(tileRows).last(wholeBytes), size_t(image.width), bitsPerPixel);
        return isPartEnd ? addTiles() : 0;
    }
    // There is an encoder here, since add() handles uncompressed strips itself.
    encoder->add({row, rowBytes}, packed);
    if (!isPartEnd) return output.write(nullptr, 0);
    if (const int error = endPart()) return error;
    // After the last row no part may begin, or end() would write more numbers than the directory
    // has room for.
    if (rows < image.height) beginPart();
    return 0;
}

// Cuts the collected rows into tiles from left to right, each encoded and written completely
// before the next.
int TiffWriter::addTiles() {
    const size_t tileBytes = tileWidth * size_t(layoutOf(image.pixels).bitsPerPixel()) / 8;
    const size_t wholeBytes = size_t(image.width + tileWidth - 1) / tileWidth * tileBytes;
    const size_t came = tileRows.size() / wholeBytes;
    for (size_t left = 0; left < wholeBytes; left += tileBytes) {
        beginPart();
        for (size_t y = 0; y < tileHeight; ++y) {
            // Below the picture its last row is repeated. Of 3508 rows, 52 remain for the last
            // tiles, so rows 52 to 127 are copies of row 51.
            const uint8_t* row = &tileRows[std::min(y, came - 1) * wholeBytes + left];
            if (encoder)
                encoder->add({row, tileBytes}, packed);
            else
                output.write(row, tileBytes);
        }
        if (const int error = endPart()) return error;
    }
    tileRows.clear();
    return 0;
}

// Needs all rows to have been added, so that there are as many parts as the directory reserved
// numbers for.
int TiffWriter::end() {
    std::string starts, lengths;
    for (const Part& part : parts) {
        addNumber(starts, part.start, 4);
        addNumber(lengths, part.length, 4);
    }
    output.overwrite(partStarts, starts);
    return output.overwrite(partLengths, lengths);
}
