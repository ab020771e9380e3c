/*
 * Finds the pictures that follow a photograph in a JPEG file through an index in one of its
 * segments, and keeps this index right when files are written. The index is a small TIFF
 * structure, and forEachRow() walks through its list both for reading and for correcting.
 * picturesBehind() checks the listed pictures against the file, and writeWithPicturesBehind()
 * creates a new index. correctPictureIndex() needs the finished new file, since it derives the
 * corrections from both sizes and both places of the index.
 */
#include "imaging/metadata/picture_index.h"

#include <algorithm>

#include "imaging/codecs/jpeg_library.h"
#include "imaging/metadata/tiff_file.h"
#include "platform/base/bytes.h"

namespace {
constexpr uint64_t headSize = 8; // bytes before the position that offsets are relative to

// Null if there is none.
const JpegSegment* indexIn(const JpegSegments& segments) {
    const auto found = std::ranges::find_if(segments.all, &JpegSegment::isPictureIndex);
    return found == segments.all.end() ? nullptr : &*found;
}

constexpr int versionTag = 0xB000, countTag = 0xB001, picturesTag = 0xB002;

// Calls use() with the position of each picture's entry, which contains type, length, offset and dependent pictures.
template <typename Use>
void forEachRow(TiffFile& tiff, Use use) {
    constexpr uint64_t rowSize = 16;
    const TiffFile::Directory directory = tiff.firstDirectory();
    const TiffFile::Entry* pictures = directory.find(picturesTag);
    // A value that is stored within its directory entry is too short for a row.
    if (!pictures || !pictures->isOutside()) return;
    const uint64_t size = tiff.load(*pictures).data.size(); // throws if the list is truncated
    // An incomplete row at the end is skipped: a list of 40 bytes has rows at 0 and 16, but 32 +
    // 16 exceeds 40. The position that is passed on counts from the beginning of the stream, not
    // of the TIFF data, so the callback can read and write there.
    for (uint64_t row = 0; row + rowSize <= size; row += rowSize)
        use(tiff.start + pictures->value + row);
}

// Overwrites numbers of four bytes in place, so the index keeps its length. Both differences may
// be negative and then wrap around: if the file has become 200 bytes shorter, adding 2^32 - 200 to
// a length subtracts 200.
void correct(MemoryStream& index, uint32_t growth, uint32_t shift) {
    TiffFile tiff(index);
    forEachRow(tiff, [&](uint64_t at) {
        const uint32_t length = tiff.read32(at + 4), place = tiff.read32(at + 8);
        if (place == 0) // this entry describes the photograph itself
            tiff.write32(at + 4, length + growth);
        else
            tiff.write32(at + 8, place + shift);
    });
}

// A JPEG file begins with the bytes FF D8. The second byte is read only if the first one matches.
bool isPicture(ByteStream& file, uint64_t at) {
    file.seek(at);
    return file.getByte() == 0xFF && file.getByte() == 0xD8;
}
} // namespace

std::vector<IndexedPicture> listedPictures(ByteStream& stream, const JpegSegments& segments) {
    const JpegSegment* const index = indexIn(segments);
    std::vector<IndexedPicture> listed;
    if (!index) return listed;
    const std::vector<uint8_t> bytes = segmentBytes(stream, *index);
    MemoryStream rows(bytes);
    rows.seek(headSize);
    // What was listed before an error occurred stays in the result.
    errorOf([&] { // damaged entries are ignored
        TiffFile tiff(rows);
        forEachRow(tiff, [&](uint64_t at) {
            const uint32_t kind = tiff.read32(at), size = tiff.read32(at + 4), place = tiff.read32(at + 8);
            // An index at 1000 with an offset of 5000 gives 1000 + 8 + 5000 = 6008 in the file.
            // Offset 0 is the photograph itself, which isn't listed.
            if (place != 0) listed.push_back({kind, index->position + headSize + place, size});
        });
    });
    return listed;
}

std::vector<IndexedPicture> picturesBehind(ByteStream& jpeg) {
    std::vector<IndexedPicture> found;
    for (const IndexedPicture& picture : listedPictures(jpeg, readSegments(jpeg))) {
        // Pictures must not overlap, so each is listed once.
        const uint64_t free = found.empty() ? 0 : found.back().position + found.back().size;
        // The entries have to be in the order of their positions. After a picture at 5000 with
        // 1000 bytes, one at 5500 is omitted, and so is one at 3000. The sum is calculated with 64
        // bits, so it can't overflow for a large size.
        const bool fits = picture.position >= free && picture.position + picture.size <= jpeg.size();
        // The order matters: the file is read there only after the position has been found to be
        // inside it.
        if (fits && isPicture(jpeg, picture.position)) found.push_back(picture);
    }
    return found;
}

// Creates the index for a photograph that has the given length without it, followed by the other pictures in this
// order.
static std::vector<uint8_t> indexSegment(uint64_t position, uint64_t photograph,
                                         const std::vector<PictureBehind>& others) {
    // Dependencies aren't set, since the numbers of pictures may have changed.
    constexpr uint32_t primary = 0x20030000, noDependence = 0x3FFFFFFF;
    constexpr size_t longNumber = 4;
    // The photograph itself takes the first row.
    const size_t count = others.size() + 1;
    const auto build = [&](uint64_t length) {
        TiffWriter rows(true);
        // The first of the others begins where the photograph ends, index included. With the index
        // at 20 and a length of 1100, the offset is 1100 - 20 - 8 = 1072.
        uint64_t at = length - position - headSize;
        for (const uint32_t number : {primary, uint32_t(length), 0U, 0U})
            rows.put(number, longNumber);
        for (const PictureBehind& other : others) {
            for (const uint32_t number : {other.kind & noDependence, uint32_t(other.file.size()), uint32_t(at), 0U})
                rows.put(number, longNumber);
            at += other.file.size();
        }
        std::vector<uint8_t> data(pictureIndexMark.begin(), pictureIndexMark.end());
        const std::string_view start("MM\0\x2A\0\0\0\x08", 8);
        data.insert(data.end(), start.begin(), start.end());
        // The directory is built for position 8, directly behind the header, which names the same
        // position in its last four bytes.
        const std::vector<uint8_t> directory =
            directoryBytes({ExifTagEntry::bytes(versionTag, "0100"),
                            ExifTagEntry::number(countTag, ExifType::longNumber, uint32_t(count)),
                            ExifTagEntry::bytes(picturesTag, asText(rows.bytes))},
                           uint32_t(start.size()), 0, true);
        data.insert(data.end(), directory.begin(), directory.end());
        MemoryStream segment;
        writeSegment(segment, pictureIndexMarker, data);
        return segment.take();
    };
    // The index contains the length of the photograph, which includes the index. So it is built
    // once for its size and then again with the right numbers.
    return build(photograph + build(photograph).size()); // the length of the index doesn't depend on its contents
}

void writeWithPicturesBehind(ByteStream& photograph, const std::vector<PictureBehind>& others, ByteStream& to) {
    const uint64_t begin = readSegments(photograph).leadingEnd;
    copyBytes(photograph, to, 0, begin);
    if (!others.empty()) {
        // The index is written directly behind the leading segments. indexSegment() must get the
        // same position, since its offsets depend on it.
        const std::vector<uint8_t> index = indexSegment(begin, photograph.size(), others);
        to.write(index.data(), index.size());
    }
    copyRest(photograph, to, begin);
    for (const PictureBehind& other : others)
        to.write(other.file.data(), other.file.size());
}

void correctPictureIndex(ByteStream& from, ByteStream& to) {
    const JpegSegments before = readSegments(from), now = readSegments(to);
    const JpegSegment *old = indexIn(before), *index = indexIn(now);
    if (!old || !index) return;
    // The pictures move by `growth`, but their offsets count from the index, which may have moved
    // too. If a segment before the index grows by 300 bytes, both move and `shift` is 0; if it is
    // behind the index, `shift` is 300.
    const uint64_t growth = to.size() - from.size(), shift = growth + old->position - index->position;
    MemoryStream changed;
    const std::vector<uint8_t> bytes = segmentBytes(to, *index);
    changed.write(bytes.data(), bytes.size());
    changed.seek(headSize);
    // The corrections are made in a copy, so an index that turns out to be damaged halfway remains
    // in the file as it was.
    if (errorOf([&] { correct(changed, uint32_t(growth), uint32_t(shift)); }) != KxlError::none) return; // damaged
    to.seek(index->position);
    to.write(changed.take().data(), bytes.size());
}
