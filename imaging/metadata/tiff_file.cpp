/*
 * Parses TIFF directories into entries and creates new ones as bytes. An entry holds its position
 * in the stream, through which it can be modified later, while the offsets in it count from the
 * start of the TIFF data. Values in memory have the order of little-endian files, so bytes are
 * swapped only for big-endian ones, both on loading and on writing.
 */
#include "imaging/metadata/tiff_file.h"

#include <algorithm>

#include "imaging/metadata/exif_tags.h"
#include "platform/base/reader.h"

namespace {
// The size of a value for byte swapping. A fraction consists of two values.
size_t wordSize(ExifType type) {
    // Reversing all 8 bytes of a fraction at once would also exchange numerator and denominator.
    const bool fraction = type == ExifType::rational || type == ExifType::signedRational;
    return fraction ? 4 : ExifTagEntry::elementSize(type);
}

// The space that the data take behind the directory: 5 bytes take 6, and up to 4 take none, since
// they fit into the entry.
size_t evenSize(const ExifTagEntry& entry) { return entry.data.size() > 4 ? (entry.data.size() + 1) & ~size_t(1) : 0; }
} // namespace

void TiffWriter::put(uint32_t value, size_t size) {
    // 0x0102 with size 2 becomes 01 02 if big-endian, otherwise 02 01. `size` may be at most 4.
    for (size_t i = 0; i < size; ++i)
        bytes.push_back(uint8_t(value >> 8 * (bigEndian ? size - 1 - i : i)));
}

void TiffWriter::put(const ExifTagEntry& entry, size_t length) {
    const size_t at = bytes.size();
    bytes.insert(bytes.end(), entry.data.begin(), entry.data.end());
    if (bigEndian) swapValues(entry.type, std::span(bytes).subspan(at));
    // Swapping by type doesn't affect UTF-16 text that is stored as plain bytes, so its characters
    // are swapped here, behind the code of 8 bytes.
    if (bigEndian && isWideComment(entry)) swapValues(ExifType::shortNumber, std::span(bytes).subspan(at + 8));
    // `length` must not be less than the size of the data, or their end would be cut off.
    bytes.resize(at + length);
}

void TiffWriter::putHead(const ExifTagEntry& entry) {
    put(entry.tag, 2);
    put(uint32_t(entry.type), 2);
    put(uint32_t(entry.count()), 4);
}

bool isWideComment(const ExifTagEntry& entry) {
    return entry.tag == commentTag && entry.characters().starts_with(std::string_view("UNICODE\0", 8));
}

void swapValues(ExifType type, std::span<uint8_t> data) {
    const size_t size = wordSize(type);
    // The check for size > 1 also prevents an endless loop if the size is 0. An incomplete value
    // at the end stays unchanged.
    for (size_t i = 0; size > 1 && i + size <= data.size(); i += size)
        std::reverse(data.begin() + ptrdiff_t(i), data.begin() + ptrdiff_t(i + size));
}

std::vector<uint8_t> directoryBytes(dsDoubleList<ExifTagEntry> entries, uint32_t offset, uint32_t next,
                                    bool bigEndian) {
    std::ranges::stable_sort(entries, {}, &ExifTagEntry::tag);
    TiffWriter out(bigEndian);
    out.put(uint32_t(entries.size()), 2);
    // The data follow the directory: for offset 100 and two entries they begin at 130. This sum
    // must advance exactly as the second loop writes, in the same order and with the same padding.
    size_t data = offset + 6 + entries.size() * 12;
    for (const ExifTagEntry& entry : entries) {
        out.putHead(entry);
        if (entry.data.size() > 4)
            out.put(uint32_t(data), 4);
        else
            out.put(entry, 4);
        data += evenSize(entry);
    }
    out.put(next, 4);
    for (const ExifTagEntry& entry : entries)
        if (entry.data.size() > 4) out.put(entry, evenSize(entry));
    // `bytes` is a member, so it would be copied without std::move.
    return std::move(out.bytes);
}

const TiffFile::Entry* TiffFile::Directory::find(int tag) const {
    const auto found = std::ranges::find(entries, tag, &Entry::tag);
    return found == entries.end() ? nullptr : &*found;
}

uint32_t TiffFile::Directory::value(int tag) const {
    const Entry* entry = find(tag);
    return entry ? entry->value : 0;
}

TiffFile::TiffFile(ByteStream& stream)
    : start(stream.position())
    , stream(stream) {
    const std::vector<uint8_t> head = stream.readBlock(8);
    if (head.size() < 8 || head[0] != head[1] || (head[0] != 'I' && head[0] != 'M')) throw KxlError::wrongFormat;
    bigEndian = head[0] == 'M';
    ByteReader reader(head, bigEndian);
    reader.skip(2);
    if (reader.u16() != 42) throw KxlError::wrongFormat;
    first = reader.u32();
}

TiffFile::Directory TiffFile::directory(uint32_t offset) {
    Directory directory;
    if (offset == 0) return directory;
    stream.seek(start + offset);
    const std::vector<uint8_t> head = stream.readBlock(2);
    const size_t count = ByteReader(head, bigEndian).u16();
    const std::vector<uint8_t> bytes = stream.readBlock(count * 12 + 4);
    ByteReader reader(bytes, bigEndian);
    // The count comes from the file and can exceed what is there, so only complete entries are
    // taken.
    while (directory.entries.size() < count && reader.left() >= 12) {
        Entry entry;
        entry.place = start + offset + 2 + reader.position();
        entry.tag = reader.u16();
        entry.type = ExifType(reader.u16());
        entry.count = reader.u32();
        std::copy_n(bytes.begin() + ptrdiff_t(reader.position()), 4, entry.field.begin());
        entry.value = reader.u32();
        const size_t size = ExifTagEntry::elementSize(entry.type);
        // Example: a big-endian 400 is stored as 01 90 00 00. Read as 32 bits, that would be
        // 0x01900000.
        if (entry.count == 1 && size < 4) { // short values are stored at the beginning of the field
            ByteReader field(entry.field, bigEndian);
            entry.value = size == 2 ? field.u16() : field.u8();
        }
        directory.entries.push_back(entry);
    }
    // Follows from the stated count, so in a truncated file it can lie beyond the end.
    directory.nextPlace = start + offset + 2 + count * 12;
    directory.next = reader.u32();
    return directory;
}

uint32_t TiffFile::read32(uint64_t place) {
    stream.seek(place);
    const std::vector<uint8_t> bytes = stream.readBlock(4);
    return ByteReader(bytes, bigEndian).u32();
}

TiffFile::Directory TiffFile::directoryNamedAt(uint64_t place) { return directory(read32(place)); }

ExifTagEntry TiffFile::load(const Entry& entry) {
    ExifTagEntry loaded{entry.tag, entry.type, {}};
    if (entry.isOutside()) {
        stream.seek(start + entry.value);
        // Checked before reading, so that a damaged count can't demand a huge block.
        if (entry.size() > stream.size()) throw KxlError::read;
        loaded.data = stream.readBlock(size_t(entry.size()));
        if (loaded.data.size() != entry.size()) throw KxlError::read;
    } else {
        // Taken from the raw field, since up to four small values can share it.
        loaded.data.assign(entry.field.begin(), entry.field.begin() + ptrdiff_t(entry.size()));
    }
    if (bigEndian) swapValues(loaded.type, loaded.data);
    return loaded;
}

void TiffFile::put(uint64_t place, uint32_t value, size_t bytes) {
    TiffWriter out(bigEndian);
    out.put(value, bytes);
    stream.seek(place);
    stream.write(out.bytes.data(), bytes);
}

void TiffFile::write16(uint64_t place, uint16_t value) { put(place, value, 2); }
void TiffFile::write32(uint64_t place, uint32_t value) { put(place, value, 4); }

void TiffFile::setNumber(const Entry& entry, ExifType type, uint32_t value) {
    write16(entry.place + 2, uint16_t(type));
    write32(entry.place + 4, 1);
    // Clears the field first, because a short value fills only its beginning. `entry` itself keeps
    // the old value.
    write32(entry.place + 8, 0);
    put(entry.place + 8, value, ExifTagEntry::elementSize(type));
}
