#include "imaging/metadata/picture_index.h"

#include <algorithm>

#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/tiff_file.h"

namespace {
constexpr uint64_t headSize = 8; // in front of what places count from

// Null when there is none.
const JpegSegment* indexIn(const JpegSegments& segments) {
    const auto found = std::ranges::find_if(segments.all, &JpegSegment::isPictureIndex);
    return found == segments.all.end() ? nullptr : &*found;
}

void correct(MemoryStream& index, uint32_t growth, uint32_t shift) {
    constexpr int picturesTag = 0xB002;
    constexpr uint64_t rowSize = 16;
    TiffFile tiff(index);
    const TiffFile::Directory directory = tiff.firstDirectory();
    const TiffFile::Entry* pictures = directory.find(picturesTag);
    if (!pictures || !pictures->isOutside()) return;
    const uint64_t size = tiff.load(*pictures).data.size(); // throws when a part of them is missing
    for (uint64_t row = 0; row + rowSize <= size; row += rowSize) {
        const uint64_t at = tiff.start + pictures->value + row;
        const uint32_t length = tiff.read32(at + 4), place = tiff.read32(at + 8);
        if (place == 0) // the photograph itself
            tiff.write32(at + 4, length + growth);
        else
            tiff.write32(at + 8, place + shift);
    }
}
} // namespace

void correctPictureIndex(ByteStream& from, ByteStream& to) {
    const JpegSegments before = readSegments(from), now = readSegments(to);
    const JpegSegment *old = indexIn(before), *index = indexIn(now);
    if (!old || !index) return;
    const uint64_t growth = to.size() - from.size(), shift = growth + old->position - index->position;
    MemoryStream changed;
    const std::vector<uint8_t> bytes = segmentBytes(to, *index);
    changed.write(bytes.data(), bytes.size());
    changed.seek(headSize);
    if (errorOf([&] { correct(changed, uint32_t(growth), uint32_t(shift)); }) != KxlError::none) return; // damaged
    to.seek(index->position);
    to.write(changed.take().data(), bytes.size());
}
