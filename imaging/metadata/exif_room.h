// Allocates space in a block of Exif data for directories and their values. Values are placed in any gap that is large
// enough.
#pragma once

#include <map>

#include "imaging/metadata/tiff_file.h"

constexpr size_t longestExifBlock = 65533;

class ExifRoom {
public:
    explicit ExifRoom(bool bigEndian)
        : bigEndian(bigEndian) {}

    // Places the data of this entry at a fixed position, if that is inside the maximum size of a block. To be called
    // before other functions.
    void keepPlace(const ExifTagEntry& entry, uint32_t at);

    // Returns the position of the directory, or 0 if it is empty.
    uint32_t place(const dsDoubleList<ExifTagEntry>& directory);
    void write(dsDoubleList<ExifTagEntry> directory, uint32_t at, uint32_t next = 0);
    uint32_t add(std::span<const uint8_t> data);
    std::vector<uint8_t> block(uint32_t firstDirectory); // begins with "Exif", 0, 0

private:
    uint32_t take(size_t size);
    void put(uint32_t at, std::span<const uint8_t> data);
    uint32_t addNote(const ExifTagEntry& entry);

    const bool bigEndian;
    std::vector<uint8_t> bytes = std::vector<uint8_t>(8); // after the header of the block
    std::map<uint32_t, uint32_t> gaps{{8, UINT32_MAX}};   // start and end of free space
    uint32_t noteWasAt = 0, noteAt = 0;
};
