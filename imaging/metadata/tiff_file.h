// The directories of a TIFF file, and of Exif data, which are a TIFF file without a picture. Both byte orders.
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
        uint32_t value = 0;             // a number, or where the data lie
        std::array<uint8_t, 4> field{}; // the same as it stands in the file
        uint64_t place = 0;             // of the entry
        uint64_t size() const { return uint64_t(count) * ExifTagEntry::elementSize(type); }
        bool isOutside() const { return size() > 4; }
    };
    struct Directory {
        std::vector<Entry> entries;
        uint32_t next = 0;      // 0: the last one
        uint64_t nextPlace = 0; // where the file says so
        const Entry* find(int tag) const;
        uint32_t value(int tag) const; // 0 when there is none
    };

    // Offsets count from where the stream stands. Throws KxlError::wrongFormat.
    explicit TiffFile(ByteStream& stream);

    const uint64_t start;
    bool isBigEndian() const { return bigEndian; }
    uint32_t firstOffset() const { return first; }
    Directory directory(uint32_t offset); // what the file has of it; empty for offset 0
    Directory firstDirectory() { return directory(first); }
    Directory directoryNamedAt(uint64_t place); // where the file says at what offset it lies
    uint32_t read32(uint64_t place);            // 0 behind the end
    // With the values in this machine's order; throws KxlError::read when they lie outside of the file.
    ExifTagEntry load(const Entry& entry);

    // These change the file in place.
    void setNumber(const Entry& entry, ExifType type, uint32_t value); // of a tag with one value
    void write16(uint64_t place, uint16_t value);
    void write32(uint64_t place, uint32_t value);

private:
    void put(uint64_t place, uint32_t value, size_t bytes);
    ByteStream& stream;
    bool bigEndian = false;
    uint32_t first = 0;
};

// Turns each value round.
void swapValues(ExifType type, std::span<uint8_t> data);
bool isWideComment(const ExifTagEntry& entry); // whose UTF-16 text is turned round too, behind 8 bytes

class TiffWriter {
public:
    explicit TiffWriter(bool bigEndian)
        : bigEndian(bigEndian) {}
    std::vector<uint8_t> bytes;

    void put(uint32_t value, size_t size);
    void put(const ExifTagEntry& entry, size_t length); // its data, with zeros behind them
    void putHead(const ExifTagEntry& entry);            // tag, type and count

private:
    const bool bigEndian;
};

// A new directory with its data behind it, as it lies at this offset. Tags are put in order.
std::vector<uint8_t> directoryBytes(dsDoubleList<ExifTagEntry> entries, uint32_t offset, uint32_t next,
                                    bool bigEndian = false);
