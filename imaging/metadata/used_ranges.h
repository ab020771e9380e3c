// Determines which bytes of Exif data and TIFF files are in use, as far as possible. Some programs store equal values
// only once, and makers' notes refer to bytes that only they know of.
#pragma once

#include <set>

#include "imaging/metadata/tiff_file.h"

class UsedRanges {
public:
    struct Range {
        uint64_t begin = 0, end = 0; // positions in the stream
        uint64_t size() const { return end - begin; }
        bool touches(Range other) const { return begin < other.end && other.begin < end; }
    };

    explicit UsedRanges(TiffFile& tiff);
    bool isOneOwners(Range range) const;
    // The first used byte at or behind `place`; the maximum value if there is none.
    uint64_t nextFrom(uint64_t place) const;

private:
    void add(uint64_t offset, uint64_t size);
    ExifTagEntry load(const TiffFile::Entry& entry);
    void addDirectories();
    void addParts(const TiffFile::Directory& directory, int offsetsTag, int sizesTag);

    TiffFile& tiff;
    std::vector<uint32_t> open; // directories that aren't examined yet
    std::set<uint32_t> seen;
    std::vector<Range> ranges;
};
