// Which bytes of Exif data and TIFF files are in use, as far as it can be known. Some programs let equal values share
// their place, and makers' notes point to bytes that nobody else knows of.
#pragma once

#include <set>

#include "imaging/metadata/tiff_file.h"

class UsedRanges {
public:
    struct Range {
        uint64_t begin = 0, end = 0; // in the stream
        uint64_t size() const { return end - begin; }
        bool touches(Range other) const { return begin < other.end && other.begin < end; }
    };

    explicit UsedRanges(TiffFile& tiff);
    bool isOneOwners(Range range) const;
    uint64_t nextFrom(uint64_t place) const; // the first used byte there or behind it; the greatest number: none

private:
    void add(uint64_t offset, uint64_t size);
    ExifTagEntry load(const TiffFile::Entry& entry);
    void addDirectories();
    void addParts(const TiffFile::Directory& directory, int offsetsTag, int sizesTag);

    TiffFile& tiff;
    std::vector<uint32_t> open; // directories to look at
    std::set<uint32_t> seen;
    std::vector<Range> ranges;
};
