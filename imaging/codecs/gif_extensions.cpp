/*
 * Reads and writes the texts and application blocks of GIF files. GifApplicationData::read() picks
 * a reader by the identifier of the block and collects loop count, titles and records, while the
 * writeGif functions produce the same layouts. A record starts with one sub-block of numbers with
 * a fixed size, followed by its texts or binary data. Readers and writers must therefore change
 * together. Each extension needs an empty block at its end, which writeGifBlocks() leaves to its
 * callers.
 */
#include "imaging/codecs/gif_extensions.h"

#include <algorithm>
#include <cstring>

#include "platform/base/bytes.h"
#include "platform/base/reader.h"
#include "platform/base/text.h"

namespace {
// A sub-block starts with one byte for its length, hence the limit of 255.
constexpr size_t identifierSize = 11, longestBlock = 255;

// Joins all remaining sub-blocks.
std::vector<uint8_t> joined(GifBlocks& blocks) {
    std::vector<uint8_t> all;
    for (auto block = blocks.block(); !block.empty(); block = blocks.block())
        all.insert(all.end(), block.begin(), block.end());
    return all;
}

std::string utf8(std::string_view bytes) { return isUtf8(bytes) ? std::string(bytes) : toUtf8(bytes); }

// Reads a part of an image record: as many sub-blocks as needed for its length.
std::vector<uint8_t> readPart(GifBlocks& blocks, uint64_t length) {
    // For a length of 600 the sub-blocks must have 255, 255 and 90 bytes. A length of 0 takes
    // nothing from the stream, which matches writeGifBlocks() writing nothing for empty data.
    std::vector<uint8_t> part;
    while (part.size() < length) {
        const auto block = blocks.block();
        const bool fits = block.size() == std::min<uint64_t>(length - part.size(), longestBlock);
        // An empty block here means that the extension ended before the promised length was
        // reached.
        if (block.empty() || !fits) throw KxlError::damaged;
        part.insert(part.end(), block.begin(), block.end());
    }
    return part;
}

// Numbers are stored in the first sub-block.
template <size_t size>
std::array<uint8_t, size> readNumbers(GifBlocks& blocks) {
    const auto block = blocks.block();
    // The size must match exactly, since the offsets used by the callers are fixed. read() catches
    // the error and drops the record.
    if (block.size() != size) throw KxlError::damaged;
    std::array<uint8_t, size> numbers;
    std::ranges::copy(block, numbers.begin());
    return numbers;
}

FrameTextRecord readText(GifBlocks& blocks) {
    const auto numbers = readNumbers<148>(blocks); // the last four bytes are unused in files
    FrameTextRecord record;
    std::copy_n(numbers.begin(), record.values.size(), record.values.begin());
    record.text = utf8(asText(joined(blocks)));
    return record;
}

// Reads the format of older versions, in which some numbers were shorter.
FrameTextRecord readOldText(GifBlocks& blocks) {
    struct Move {
        uint8_t from, to, size;
        bool isSigned;
    };
    // Each entry moves a number from its old offset to its offset in the current layout. For
    // example, the two bytes at 2 go to the four-byte number at 4.
    constexpr Move moves[] = {{0, 0, 2, true},    {2, 4, 2, true},    {4, 8, 4, false},
                              {8, 124, 1, false}, {9, 12, 4, false},  {13, 16, 2, true},
                              {15, 20, 2, true},  {17, 24, 4, false}, {21, 28, 60, false}};
    const auto numbers = readNumbers<85>(blocks);
    FrameTextRecord record;
    for (const Move& move : moves) {
        uint8_t* out = &record.values[move.to];
        std::copy_n(&numbers[move.from], move.size, out);
        // Extends the sign from 16 to 32 bits: -5 is stored as FB FF and becomes FB FF FF FF.
        if (move.isSigned && out[1] & 0x80) out[2] = out[3] = 0xFF;
    }
    record.text = utf8(asText(joined(blocks)));
    return record;
}

FrameControlRecord readControl(GifBlocks& blocks) {
    const auto numbers = readNumbers<104>(blocks);
    FrameControlRecord record;
    std::memcpy(record.values.data(), numbers.data(), sizeof record.values);
    // An empty text is stored as a single zero byte.
    const auto text = [](std::span<const uint8_t> bytes) {
        return utf8(asText(bytes.size() == 1 && bytes[0] == 0 ? std::span<const uint8_t>() : bytes));
    };
    // The first text is limited to one sub-block, because the second one takes all the others.
    // writeControl() cuts it to 255 bytes for this reason.
    record.first = text(blocks.block());
    record.second = text(joined(blocks));
    return record;
}

FrameVectorRecord readVector(GifBlocks& blocks) {
    const auto numbers = readNumbers<100>(blocks);
    FrameVectorRecord record;
    std::memcpy(&record.values[0], &numbers[0], 20);
    // Bytes 20 to 23 of the stored numbers are left out here, and writeVector() leaves them zero.
    std::memcpy(&record.values[5], &numbers[24], 76);
    record.metafile = joined(blocks);
    return record;
}

FrameImageRecord readImage(GifBlocks& blocks) {
    const auto numbers = readNumbers<64>(blocks);
    ByteReader reader(numbers);
    const auto at = [&](size_t offset) {
        reader.seek(offset);
        return reader.u32();
    };
    FrameImageRecord record;
    // The first two values are at 16 and 20, the other four at 48 to 60. writeImage() uses the
    // same places as indices of 32-bit numbers: 4, 5 and 12 to 15.
    for (size_t i = 0; i < 6; ++i)
        record.values[i] = int32_t(at(i < 2 ? 16 + 4 * i : 40 + 4 * i));
    constexpr size_t lengths[] = {0, 8, 24, 32};
    // The parts follow each other in the stream without any marks, so they must be read in this
    // order and with exactly these lengths.
    for (size_t i = 0; i < 4; ++i)
        record.blocks[i] = readPart(blocks, at(lengths[i]));
    if (record.blocks[3].empty()) return record;
    // The count is widened before the multiplication, as 0x40000000 * 4 would wrap to 0 in 32
    // bits.
    const auto array = readPart(blocks, uint64_t(at(40)) * 4);
    record.array.resize(array.size() / 4);
    if (!array.empty()) std::memcpy(record.array.data(), array.data(), array.size());
    return record;
}

void startBlock(ByteStream& to, std::string_view identifier) {
    to.write("\x21\xFF\x0B", 3);
    // The identifier must have at most 11 characters. Shorter ones are filled up with zeros, which
    // read() cuts off again.
    char padded[identifierSize] = {};
    std::ranges::copy(identifier, padded);
    to.write(padded, sizeof padded);
}

void writeNumbers(ByteStream& to, std::span<const uint8_t> numbers) { writeGifBlocks(to, asText(numbers)); }

void writeControl(ByteStream& to, const FrameControlRecord& record) {
    std::array<uint8_t, 104> numbers{};
    std::memcpy(numbers.data(), record.values.data(), sizeof record.values);
    startBlock(to, "KGACTRLI5");
    writeNumbers(to, numbers);
    // Both texts must be present, which writeGifRecords() checks before the call. An empty text
    // still needs a sub-block, or the reader would take the second text for the first.
    for (const std::string& text : {std::string(cutText(*record.first, longestBlock)), *record.second})
        writeGifBlocks(to, text.empty() ? std::string_view("", 1) : text);
    to.putByte(0);
}

void writeVector(ByteStream& to, const FrameVectorRecord& record) {
    std::array<uint8_t, 100> numbers{};
    std::memcpy(&numbers[0], &record.values[0], 20);
    std::memcpy(&numbers[24], &record.values[5], 76);
    startBlock(to, "KGAVECTI5");
    writeNumbers(to, numbers);
    writeNumbers(to, record.metafile);
    to.putByte(0);
}

void writeImage(ByteStream& to, const FrameImageRecord& record) {
    std::array<uint32_t, 16> numbers{};
    constexpr size_t lengths[] = {0, 2, 6, 8};
    for (size_t i = 0; i < 4; ++i)
        numbers[lengths[i]] = uint32_t(record.blocks[i].size());
    // The array is only stored together with the fourth block, since readImage() returns before
    // the array if that block is empty.
    const bool withArray = !record.blocks[3].empty();
    numbers[10] = withArray ? uint32_t(record.array.size()) : 0;
    for (size_t i = 0; i < 6; ++i)
        numbers[i < 2 ? 4 + i : 10 + i] = uint32_t(record.values[i]);
    startBlock(to, "KGANPIMGI5");
    const auto bytes = [](auto& values) {
        return std::span(reinterpret_cast<const uint8_t*>(values.data()), values.size() * 4);
    };
    writeNumbers(to, bytes(numbers));
    for (const auto& block : record.blocks)
        writeNumbers(to, block);
    if (withArray) writeNumbers(to, bytes(record.array));
    to.putByte(0);
}
} // namespace

void GifApplicationData::read(GifBlocks& blocks, std::string_view identifier) {
    // Without a zero, find() returns npos and the whole identifier is kept.
    identifier = identifier.substr(0, identifier.find('\0'));
    const auto is = [&](std::string_view name) { return equalAsciiNoCase(identifier, name); };
    // If a record is damaged, only this record is lost, not the picture.
    const auto keep = [&](auto& slot, auto&& reader) { errorOf([&] { slot = reader(blocks); }); };
    if (is("NETSCAPE2.0")) {
        // Low byte first: 2C 01 gives 300. If there are several such sub-blocks, the last one
        // counts.
        for (auto block = blocks.block(); !block.empty(); block = blocks.block())
            if (block.size() == 3) loopCount = block[1] | block[2] << 8;
    } else if (is("KGATITLE4.0")) {
        titles += readGifText(blocks);
    } else if (is("KGATEXTI5")) {
        keep(records.text, readText);
    } else if (is("KGATEXTI4.0")) {
        keep(records.text, readOldText);
    } else if (is("KGACTRLI5")) {
        keep(records.control, readControl);
    } else if (is("KGAVECTI5")) {
        keep(records.vector, readVector);
    } else if (is("KGANPIMGI5")) {
        keep(records.image, readImage);
    }
}

std::string readGifText(GifBlocks& blocks) { return utf8(asText(joined(blocks))); }

void writeGifBlocks(ByteStream& to, std::string_view bytes) {
    // 300 bytes become sub-blocks of 255 and 45. A length of 0 isn't written, as it would end the
    // extension.
    for (; !bytes.empty(); bytes.remove_prefix(std::min(bytes.size(), longestBlock))) {
        const std::string_view part = bytes.substr(0, longestBlock);
        to.putByte(uint8_t(part.size()));
        to.write(part.data(), part.size());
    }
}

void writeGifComment(ByteStream& to, const std::string& text) {
    if (text.empty()) return;
    to.write("\x21\xFE", 2);
    writeGifBlocks(to, text);
    to.putByte(0);
}

void writeGifLoop(ByteStream& to, int count) {
    // -1 is also the loopCount of files without this block, so they are saved without it again.
    if (count == -1) return;
    startBlock(to, "NETSCAPE2.0");
    // The first 3 is the length of the sub-block, and the 0 after the two bytes of the count ends
    // the extension.
    const uint8_t data[] = {3, 1, uint8_t(count), uint8_t(count >> 8), 0};
    to.write(data, sizeof data);
}

void writeGifTitles(ByteStream& to, const std::string& titles) {
    // Titles of frames without any text consist of separators only, such as "||", and aren't worth
    // a block.
    if (titles.find_first_not_of('|') == std::string::npos) return;
    startBlock(to, "KGATITLE4.0");
    writeGifBlocks(to, titles);
    to.putByte(0);
}

void writeGifRecords(ByteStream& to, const FrameRecords& records) {
    if (records.text && !records.text->text.empty()) {
        std::array<uint8_t, 148> numbers{};
        std::ranges::copy(records.text->values, numbers.begin());
        startBlock(to, "KGATEXTI5");
        writeNumbers(to, numbers);
        writeGifBlocks(to, records.text->text);
        to.putByte(0);
    }
    // A record with only one of its two texts isn't written.
    if (records.control && records.control->first && records.control->second) writeControl(to, *records.control);
    if (records.vector && !records.vector->metafile.empty()) writeVector(to, *records.vector);
    const auto& image = records.image;
    if (image && (!image->blocks[0].empty() || !image->blocks[3].empty())) writeImage(to, *image);
}
