/*
 * Walks the directories of a TIFF file or Exif block and records the byte ranges that they occupy
 * or refer to. The constructor does the whole search: offsets of directories wait in `open`, and
 * `seen` lets each be examined only once, so circular links come to an end. The queries then scan
 * the list, which is unsorted and may hold overlapping or equal ranges.
 */
#include "imaging/metadata/used_ranges.h"

#include <algorithm>

#include "imaging/metadata/exif_tags.h"

UsedRanges::UsedRanges(TiffFile& tiff)
    : tiff(tiff)
    , open{tiff.firstOffset()} {
    add(0, 8); // the header
    addDirectories();
}

bool UsedRanges::isOneOwners(Range range) const {
    // Meant for a range that was recorded itself: its own entry is the one hit, and a value stored
    // once for two entries gives 2.
    return std::ranges::count_if(ranges, [&](Range other) { return other.touches(range); }) == 1;
}

uint64_t UsedRanges::nextFrom(uint64_t place) const {
    uint64_t next = UINT64_MAX;
    for (const Range& range : ranges)
        if (range.end > place) next = std::min(next, std::max(range.begin, place));
    return next;
}

void UsedRanges::add(uint64_t offset, uint64_t size) {
    constexpr size_t most = 4'000'000; // overlapping directories could result in an endless search
    if (ranges.size() == most) throw KxlError::damaged;
    if (size > 0) ranges.push_back({tiff.start + offset, tiff.start + offset + size});
}

// Returns an empty entry if its data can't be read.
ExifTagEntry UsedRanges::load(const TiffFile::Entry& entry) {
    try {
        return tiff.load(entry);
    } catch (KxlError) {
        return {};
    }
}

void UsedRanges::addDirectories() {
    while (!open.empty()) {
        const uint32_t at = open.back();
        open.pop_back();
        if (at == 0 || !seen.insert(at).second) continue;
        const TiffFile::Directory directory = tiff.directory(at);
        // A directory has 2 bytes for the count, 12 for each entry and 4 for the next offset, so 3
        // entries take 42 bytes.
        add(at, 6 + directory.entries.size() * 12);
        for (const TiffFile::Entry& entry : directory.entries) {
            if (entry.isOutside()) add(entry.value, entry.size());
            if (entry.tag == cameraTag || entry.tag == placeTag || entry.tag == interoperabilityTag)
                open.push_back(entry.value);
        }
        if (const TiffFile::Entry* more = directory.find(subDirectoriesTag)) {
            const ExifTagEntry offsets = load(*more);
            for (size_t i = 0; i < offsets.count(); ++i)
                open.push_back(offsets.word(i));
        }
        addParts(directory, stripOffsetsTag, stripSizesTag);
        addParts(directory, 324, 325);
        addParts(directory, thumbnailOffsetTag, thumbnailSizeTag);
        open.push_back(directory.next);
    }
}

void UsedRanges::addParts(const TiffFile::Directory& directory, int offsetsTag, int sizesTag) {
    const TiffFile::Entry *offsets = directory.find(offsetsTag), *sizes = directory.find(sizesTag);
    if (!offsets || !sizes) return;
    const ExifTagEntry begins = load(*offsets), lengths = load(*sizes);
    for (size_t i = 0; i < begins.count(); ++i)
        add(begins.word(i), lengths.word(i));
}
