// The suite's own format: a lossless bitmap with transparent colours and rotation, and in streams with a mask.
//
// The file consists of a header, a table of blocks, and the blocks. Image blocks contain their rows in chunks of zlib
// data. Offsets are relative to the header.
#include <algorithm>
#include <cstring>

#include <zlib.h>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/codecs.h"
#include "imaging/core/texts.h"

using namespace KXL5Res_ids;

namespace {
enum BlockType : uint16_t {
    empty = 0,
    imageBlock = 1,
    textBlock = 3,
    transparencyBlock = 5,
    angleBlock = 7,
    end = 255
};

#pragma pack(push, 1)
// The records are read and written as raw memory, so they must be packed and keep their order and
// sizes. The default of 6 entries matches the table that create writes.
struct FileHeader {
    char magic[9] = {'K', 'a', 'v', 'e', 'x', 'B', 'M', 'I', 'a'}; // the last letter can vary
    uint16_t width = 0, height = 0, hasPalette = 0, bits = 0, marker = 1, entries = 6;
};
struct TableEntry {
    uint16_t type = empty;
    uint32_t offset = 0;
};
// size counts the bytes of all rows before compression. chunkRoom is the largest number of bytes
// in a chunk, both packed and unpacked, and the reader allocates its buffers by it.
struct ImageHeader {
    uint16_t width = 0, height = 0, bits = 0, hasPalette = 1, compressed = 1;
    uint32_t size = 0;
    uint16_t chunkRoom = 0;
};
// length counts the bytes that follow in the file. If packed is 0, they are the rows themselves.
struct ChunkHeader {
    uint16_t length;
    uint8_t packed;
};
struct TextHeader {
    uint16_t zero = 0;
    uint32_t length;
    uint16_t kind = 4000;
};
#pragma pack(pop)
static_assert(sizeof(FileHeader) == 21 && sizeof(TableEntry) == 6 && sizeof(ImageHeader) == 16);
static_assert(sizeof(KblTransparencyEntry) == 28);

constexpr char creator[] = "This file was created by KAVEX software, Inc.";
// A chunk holds at least one row, and its room and length are fields of 16 bits.
constexpr size_t largestRow = 65535;

// Files of 32 bits contain one entry, too, which isn't used.
size_t colorCount(int bits) { return bits <= 8 || bits == 32 ? size_t(1) << bits % 32 : 0; }

template <typename Record>
Record readRecord(ByteStream& from, KxlError error = KxlError::read) {
    Record record;
    if (from.read(&record, sizeof record) != sizeof record) throw error;
    return record;
}

// Leaves the stream behind the header, where the palette or the table begins. A file that is too
// short for a header counts as another format, not as a read error.
FileHeader readHeader(ByteStream& from) {
    from.seek(0);
    const auto head = readRecord<FileHeader>(from, KxlError::wrongFormat);
    if (std::memcmp(head.magic, FileHeader().magic, 8) != 0 || head.marker == 0) throw KxlError::wrongFormat;
    return head;
}

// The array suffices for any depth, since colorCount returns at most 256. With 24 bits it returns
// 0, and nothing is read.
void readPalette(ByteStream& from, int bits, std::array<RGBQUAD, 256>& palette) {
    from.readExactly(palette.data(), colorCount(bits) * sizeof(RGBQUAD));
}

// The offsets in the table of blocks.
struct Blocks {
    // In the order of the table, so that the image index of a codec header selects from it: 0 is
    // the picture, 1 the appended mask.
    std::vector<uint32_t> images;
    uint32_t transparency = 0, end = 0;
    uint64_t endEntry = 0; // the position of the table entry that contains `end`

    // Starts again at the header, so callers needn't care where the stream is, but must seek
    // afterwards.
    explicit Blocks(ByteStream& from) {
        const FileHeader head = readHeader(from);
        if (head.hasPalette) from.skip(int64_t(colorCount(head.bits) * sizeof(RGBQUAD)));
        for (int i = 0; i < head.entries; ++i) {
            const uint64_t at = from.position();
            const auto entry = readRecord<TableEntry>(from);
            const uint32_t offset = entry.offset;
            if (entry.type == imageBlock) images.push_back(offset);
            if (entry.type == transparencyBlock) transparency = offset;
            // The qualified name is needed because the member `end` hides the constant.
            if (entry.type == ::end) {
                end = offset;
                endEntry = at;
            }
        }
    }
};

// An offset of 0 means that the table has no such block; the entries then stay as they are.
void readTransparency(ByteStream& from, uint32_t offset, std::vector<KblTransparencyEntry>& entries) {
    if (offset == 0) return;
    from.seek(offset);
    // The count comes from the file, so it is limited before memory is allocated by it.
    entries.resize(std::min(readRecord<uint32_t>(from), 10u));
    from.readExactly(entries.data(), entries.size() * sizeof(KblTransparencyEntry));
}

// Leaves the stream at the palette of the image, or at its first chunk if it has none. The size
// must agree with the dimensions: 300 by 90 pixels with 24 bits need 900 * 90 = 81000 bytes.
ImageHeader readImageHeader(ByteStream& from, uint32_t offset) {
    from.seek(offset);
    const auto image = readRecord<ImageHeader>(from);
    const int depths[] = {1, 4, 8, 24, 32};
    const bool known = std::ranges::find(depths, image.bits) != std::end(depths);
    if (!known || image.size != rowBytesFor(image.width, image.bits) * image.height) throw KxlError::damaged;
    return image;
}

// Hands out the rows of an image one after the other and loads a chunk when the last one is used
// up. The stream must be at the first chunk header when reading begins, and nobody else may move
// it in between.
class Chunks {
public:
    Chunks(ByteStream& from, size_t room)
        : from(from)
        , packed(room)
        , bytes(room) {}

    // Chunks contain only whole rows.
    const uint8_t* next(size_t rowBytes) {
        // Loads at most one chunk per row. If even a new chunk is shorter than a row, the data
        // can't be continued.
        if (length - at < rowBytes) load();
        if (length - at < rowBytes) throw KxlError::read;
        // Returns the start of the row and moves on to the next one. The pointer is valid until
        // another chunk is loaded.
        return &bytes[std::exchange(at, at + rowBytes)];
    }

private:
    void load() {
        const auto head = readRecord<ChunkHeader>(from);
        // Both buffers have the same size, so this check covers packed and plain chunks.
        if (head.length > packed.size()) throw KxlError::read;
        at = 0;
        length = head.length;
        from.readExactly(head.packed ? packed.data() : bytes.data(), head.length);
        if (head.packed) inflateAll();
    }

    // If the data are damaged, keeps the rows before the damage and clears the others in the chunk.
    void inflateAll() {
        std::ranges::fill(bytes, 0);
        z_stream zlib{};
        if (inflateInit(&zlib) != Z_OK) throw KxlError::outOfMemory;
        zlib.next_in = packed.data();
        // Until here length is the packed size; below it becomes the number of unpacked bytes.
        zlib.avail_in = uInt(length);
        zlib.next_out = bytes.data();
        zlib.avail_out = uInt(bytes.size());
        const int result = inflate(&zlib, Z_FINISH);
        // A damaged chunk counts as full, so that it still delivers its number of rows and the
        // next chunk starts at the right one. With room for 18000 bytes and rows of 900, that is
        // 20 rows.
        length = result == Z_STREAM_END ? zlib.total_out : bytes.size();
        inflateEnd(&zlib);
    }

    ByteStream& from;
    std::vector<uint8_t> packed, bytes;
    size_t at = 0, length = 0;
};

class BmiCodec final : public RowCodec {
public:
    // Takes the values of the file header first and replaces them by those of the selected image,
    // whose size, depth and palette can differ, as with a mask.
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        const FileHeader head = readHeader(from);
        header.width = head.width;
        header.height = head.height;
        header.bpp = head.bits;
        header.fileSize = from.size();
        if (head.hasPalette) readPalette(from, head.bits, header.palette);
        const Blocks blocks(from);
        header.imageCount = int(blocks.images.size());
        readTransparency(from, blocks.transparency, header.transparency);
        // If there is no such image, the values of the file header remain. A negative index
        // becomes huge by the conversion and ends here, too.
        if (size_t(header.imageIndex) >= blocks.images.size()) return;
        const ImageHeader image = readImageHeader(from, blocks.images[size_t(header.imageIndex)]);
        header.description = resourceText(image.compressed == 1 ? HeldDeflateCompression : HeldUncompressed);
        header.width = image.width;
        header.height = image.height;
        header.bpp = image.bits;
        header.imageSize = image.size;
        if (image.hasPalette) readPalette(from, image.bits, header.palette);
    }

    // Expects the header as readInfo has filled it. If the selected image doesn't exist, no row is
    // delivered.
    void readRows(ByteStream& from, KblCodecHeader& header, RowSink& rows) const override {
        const Blocks blocks(from);
        if (size_t(header.imageIndex) < blocks.images.size()) {
            const ImageHeader image = readImageHeader(from, blocks.images[size_t(header.imageIndex)]);
            // The chunks begin behind the palette.
            if (image.hasPalette) from.skip(int64_t(colorCount(image.bits) * sizeof(RGBQUAD)));
            Chunks chunks(from, image.chunkRoom);
            for (int y = 0; y < header.height; ++y)
                rows.put(chunks.next(rows.rowBytes()), y);
        }
        // Leaves the stream behind the last block, so that a larger stream around this file can be
        // read on from there.
        from.seek(blocks.end);
    }

    void writeRows(ByteStream& to, const KblCodecHeader& header, const RowSource& rows) const override {
        if (rows.rowBytes() > largestRow) throw KxlError::unsupported;
        if (header.imageIndex > 0)
            append(to, header, rows);
        else
            create(to, header, rows);
    }

private:
    // Writes the blocks in sequence and notes where each begins. The table stands before them but
    // needs their offsets, so it is first written empty and filled in at the end.
    static void create(ByteStream& to, const KblCodecHeader& header, const RowSource& rows) {
        const size_t colors = colorCount(rows.depth());
        FileHeader head;
        head.width = uint16_t(header.width);
        head.height = uint16_t(header.height);
        head.bits = uint16_t(rows.depth());
        head.hasPalette = colors > 0;
        to.write(&head, sizeof head);
        to.write(header.palette.data(), colors * sizeof(RGBQUAD));

        const uint64_t tableAt = to.position();
        TableEntry table[6];
        to.write(table, sizeof table);
        const auto here = [&] { return uint32_t(to.position()); };
        // Entry 4 points to the text a second time, so that it is valid as long as no mask exists.
        table[0] = table[4] = {textBlock, here()}; // entry 4 is reserved for the mask
        const TextHeader text{.length = sizeof creator};
        to.write(&text, sizeof text);
        to.write(creator, sizeof creator);
        table[1] = {transparencyBlock, here()};
        const auto count = uint32_t(header.transparency.size());
        to.write(&count, sizeof count);
        to.write(header.transparency.data(), count * sizeof(KblTransparencyEntry));
        table[2] = {angleBlock, here()};
        const int32_t angle = header.rotateAngle;
        to.write(&angle, sizeof angle);
        table[3] = {imageBlock, here()};
        writeImage(to, header, rows);
        table[5] = {::end, here()};
        to.seek(tableAt);
        to.write(table, sizeof table);
        // Returns from the table to the end, where the caller may go on writing.
        to.seek(table[5].offset);
    }

    // Appends the mask to a stream that already contains the image.
    static void append(ByteStream& to, const KblCodecHeader& header, const RowSource& rows) {
        // Reading the table moves the stream, so the position for writing is set explicitly below.
        const Blocks blocks(to);
        // Works exactly once per file: a second mask would find two images, and there is no
        // further reserved entry.
        if (blocks.images.size() != 1 || blocks.end == 0) throw KxlError::write;
        to.seek(blocks.end);
        writeImage(to, header, rows);
        const TableEntry table[2] = {{imageBlock, blocks.end}, {::end, uint32_t(to.position())}};
        // Replaces the reserved entry and the one for the end, which follow each other. Without a
        // palette the table starts at 21, the end entry is at 51, and writing starts at 45.
        to.seek(blocks.endEntry - sizeof(TableEntry));
        to.write(table, sizeof table);
        to.seek(table[1].offset);
    }

    static void writeImage(ByteStream& to, const KblCodecHeader& header, const RowSource& rows) {
        const size_t rowBytes = rows.rowBytes();
        ImageHeader image;
        image.width = uint16_t(header.width);
        image.height = uint16_t(header.height);
        image.bits = uint16_t(rows.depth());
        image.size = uint32_t(rowBytes * size_t(header.height));
        // Room for about 20 rows, but at least 4000 bytes and one row, and at most 32000 bytes
        // unless a row is longer. Rows of 900 bytes give 18000, rows of 100 give 4000, and rows of
        // 40000 give 40000.
        image.chunkRoom = uint16_t(std::max(std::clamp<size_t>(20 * rowBytes, 4000, 32000), rowBytes));
        to.write(&image, sizeof image);
        to.write(header.palette.data(), colorCount(rows.depth()) * sizeof(RGBQUAD));

        std::vector<uint8_t> bytes, packed(image.chunkRoom);
        for (int y = 0; y < header.height; ++y) {
            const uint8_t* row = rows.row(y);
            bytes.insert(bytes.end(), row, row + rowBytes);
            // Collects rows until another one wouldn't fit; the last row writes whatever has been
            // collected.
            if (bytes.size() + rowBytes <= image.chunkRoom && y + 1 < header.height) continue;
            uLongf length = packed.size();
            // compress fails if the result needs more than chunkRoom bytes. The rows are then
            // stored as they are, which fit by the condition above.
            const bool fits = compress(packed.data(), &length, bytes.data(), bytes.size()) == Z_OK;
            const ChunkHeader chunk{uint16_t(fits ? length : bytes.size()), fits};
            to.write(&chunk, sizeof chunk);
            to.write(fits ? packed.data() : bytes.data(), chunk.length);
            bytes.clear();
        }
    }
};
const BmiCodec codec;
} // namespace

// The result points to the codec object, which has no state and exists as long as the program.
FormatCodec bmiCodec() {
    return {.id = bmiFormat,
            .names = {{".bmi", FormatBmiPicture}},
            .abilities = {.saved = true, .options = {5, 5, 5, 5}, .usualOption = 4},
            .recognises = [](const FirstBytes& bytes) { return startsWith(bytes, "KavexBMIa"); },
            .rows = &codec};
}
