// The room in a block of Exif data: directories, and their data wherever a gap is large enough.
#pragma once

#include <map>

#include "imaging/metadata/tiff_file.h"

constexpr size_t longestExifBlock = 65533;

class ExifRoom {
public:
    explicit ExifRoom(bool bigEndian)
        : bigEndian(bigEndian) {}

    // The data of this entry come to lie there, as long as a block reaches so far. Before anything else is placed.
    void keepPlace(const ExifTagEntry& entry, uint32_t at);

    uint32_t place(const dsDoubleList<ExifTagEntry>& directory); // 0 for an empty one
    void write(dsDoubleList<ExifTagEntry> directory, uint32_t at, uint32_t next = 0);
    uint32_t add(std::span<const uint8_t> data);
    std::vector<uint8_t> block(uint32_t firstDirectory); // with "Exif", 0, 0 in front

private:
    uint32_t take(size_t size);
    void put(uint32_t at, std::span<const uint8_t> data);
    uint32_t addNote(const ExifTagEntry& entry);

    const bool bigEndian;
    std::vector<uint8_t> bytes = std::vector<uint8_t>(8); // behind the head
    std::map<uint32_t, uint32_t> gaps{{8, UINT32_MAX}};   // from, to
    uint32_t noteWasAt = 0, noteAt = 0;
};
