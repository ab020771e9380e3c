// Reads and writes the directories of TIFF files and Exif data, which have the same structure. Supports both byte
// orders.
#pragma once

#include <array>

#include "imaging/core/byte_stream.h"
#include "imaging/core/exif_data.h"

class TiffFile {
public:
    struct Entry {
        uint16_t tag = 0;
        ExifType type{};
        uint32_t count = 0;
        uint32_t value = 0;             // the number itself, or the offset of the data
        std::array<uint8_t, 4> field{}; // the same bytes as stored in the file
        uint64_t place = 0;             // the position of the entry
        uint64_t size() const { return uint64_t(count) * ExifTagEntry::elementSize(type); }
        bool isOutside() const { return size() > 4; }
    };
    struct Directory {
        std::vector<Entry> entries;
        uint32_t next = 0;      // the offset of the next directory; 0: there is none
        uint64_t nextPlace = 0; // the position of that offset in the file
        const Entry* find(int tag) const;
        uint32_t value(int tag) const; // 0 if there is no such tag
    };

    // Offsets are relative to the current position of the stream. Throws KxlError::wrongFormat.
    explicit TiffFile(ByteStream& stream);

    const uint64_t start;
    bool isBigEndian() const { return bigEndian; }
    uint32_t firstOffset() const { return first; }
    Directory directory(uint32_t offset); // if it is truncated, returns the entries that exist; empty for offset 0
    Directory firstDirectory() { return directory(first); }
    Directory directoryNamedAt(uint64_t place); // place: the position in the file that contains the directory's offset
    uint32_t read32(uint64_t place);            // 0 beyond the end of the file
    // Returns the values in the byte order of this machine. Throws KxlError::read if they are outside the file.
    ExifTagEntry load(const Entry& entry);

    // These modify the file.
    void setNumber(const Entry& entry, ExifType type, uint32_t value); // for a tag with a single value
    void write16(uint64_t place, uint16_t value);
    void write32(uint64_t place, uint32_t value);

private:
    void put(uint64_t place, uint32_t value, size_t bytes);
    ByteStream& stream;
    bool bigEndian = false;
    uint32_t first = 0;
};

// Reverses the bytes of each value.
void swapValues(ExifType type, std::span<uint8_t> data);
// Whether its text is UTF-16, which must be byte-swapped too, after a code of 8 bytes.
bool isWideComment(const ExifTagEntry& entry);

class TiffWriter {
public:
    explicit TiffWriter(bool bigEndian)
        : bigEndian(bigEndian) {}
    std::vector<uint8_t> bytes;

    void put(uint32_t value, size_t size);
    void put(const ExifTagEntry& entry, size_t length); // writes the data, padded with zeros
    void putHead(const ExifTagEntry& entry);            // writes tag, type and count

private:
    const bool bigEndian;
};

// Creates a directory followed by its data, to be stored at `offset`. Sorts the tags.
std::vector<uint8_t> directoryBytes(dsDoubleList<ExifTagEntry> entries, uint32_t offset, uint32_t next,
                                    bool bigEndian = false);
