/*
 * Edits Exif blocks in memory: turnedExif() adapts one to a rotated picture, standUpright() resets
 * its orientation, and dropPreview() removes its thumbnail. Each puts the bytes into a
 * MemoryStream and lets a TiffFile overwrite single entries there, so that the other data keep
 * their addresses. The editing runs inside errorOf(), so an error ends it early without reaching
 * the caller. The stream has to stand at the TIFF header when the TiffFile is created, since the
 * addresses in the entries count from there.
 */
#include "imaging/metadata/turned_exif.h"

#include <algorithm>

#include "imaging/codecs/old_thumbnails.h"
#include "imaging/core/exif_data.h"
#include "imaging/metadata/exif_room.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/used_ranges.h"

namespace {
// Changes only an entry that exists already. A missing one isn't added, so the directory keeps its
// length.
void setSize(TiffFile& tiff, const TiffFile::Directory& directory, int tag, int size) {
    if (const TiffFile::Entry* entry = directory.find(tag))
        tiff.setNumber(*entry, ExifType::longNumber, uint32_t(size));
}

// The values are stored outside the entries, so it is enough to swap their addresses.
void exchangeResolutions(TiffFile& tiff, const TiffFile::Directory& directory) {
    const TiffFile::Entry *across = directory.find(resolutionAcrossTag), *down = directory.find(resolutionDownTag);
    if (!across || !down || across->type != ExifType::rational || down->type != ExifType::rational) return;
    constexpr uint64_t value = 8; // position in the entry
    // Both addresses were read with the directory, so the first write doesn't spoil the value that
    // the second one needs.
    tiff.write32(across->place + value, down->value);
    tiff.write32(down->place + value, across->value);
}

// Overwrites the thumbnail with zeros, since it may show parts that were cropped away. Keeps other data that overlap it
// in damaged files. Returns the size of the data without the zeros at their end.
uint64_t clearThumbnail(MemoryStream& stream, TiffFile& tiff, const TiffFile::Directory& small) {
    // No thumbnail has more. A limit is needed, since each strip is compared with all other data.
    constexpr size_t mostStrips = 1000;
    const UsedRanges used(tiff);
    uint64_t rest = stream.size();
    for (const auto& [offsetsTag, sizesTag] :
         {std::pair{thumbnailOffsetTag, thumbnailSizeTag}, {stripOffsetsTag, stripSizesTag}}) {
        // A thumbnail is described either by one address and size or by lists of strips, so both
        // pairs of tags are tried.
        const TiffFile::Entry *offsets = small.find(offsetsTag), *sizes = small.find(sizesTag);
        if (!offsets || !sizes) continue;
        const ExifTagEntry begins = tiff.load(*offsets), lengths = tiff.load(*sizes);
        for (size_t i = 0; i < std::min(begins.count(), mostStrips); ++i) {
            const uint64_t begin = tiff.start + begins.word(i), end = begin + lengths.word(i);
            if (end > stream.size() || !used.isOneOwners({begin, end})) continue;
            const std::vector<uint8_t> zeros(size_t(end - begin));
            stream.seek(begin);
            stream.write(zeros.data(), zeros.size());
            // Only a strip at the present end shortens the rest. If a thumbnail takes up bytes 700
            // to 1000 of 1000, the rest becomes 700; if it ends at 900, the rest stays 1000.
            if (end == rest) rest = begin;
        }
    }
    return rest;
}

// Overwrites the old thumbnail, or appends the new one if it is larger.
bool replaceThumbnail(MemoryStream& stream, TiffFile& tiff, const TiffFile::Entry& place, const TiffFile::Entry& size,
                      const std::vector<uint8_t>& thumbnail) {
    const uint64_t end = stream.size();
    // With an old size of 5000, a new thumbnail of 4000 bytes takes the old place, while one of
    // 6000 bytes goes to the end of the stream. The old place also has to lie within the stream,
    // as damaged entries may point beyond it.
    const bool fits = thumbnail.size() <= size.value && tiff.start + place.value + size.value <= end;
    const uint64_t at = fits ? tiff.start + place.value : end;
    // Nothing has been written yet, so after false the caller can still unlink the thumbnail.
    if (thumbnail.empty() || at + thumbnail.size() > longestExifBlock) return false;
    stream.seek(at);
    stream.write(thumbnail.data(), thumbnail.size());
    tiff.setNumber(place, ExifType::longNumber, uint32_t(at - tiff.start));
    tiff.setNumber(size, ExifType::longNumber, uint32_t(thumbnail.size()));
    return true;
}

void adjust(MemoryStream& stream, const TurnedPicture& picture) {
    TiffFile tiff(stream);
    const TiffFile::Directory first = tiff.firstDirectory(), camera = tiff.directory(first.value(cameraTag));
    setSize(tiff, first, 256, picture.width);
    setSize(tiff, first, 257, picture.height);
    if (picture.onItsSide) exchangeResolutions(tiff, first);
    setSize(tiff, camera, widthTag, picture.width);
    setSize(tiff, camera, heightTag, picture.height);
    const TiffFile::Directory small = tiff.directory(first.next);
    for (const TiffFile::Directory* directory : {&first, &small})
        if (const TiffFile::Entry* entry = directory->find(orientationTag); entry && picture.upright)
            tiff.setNumber(*entry, ExifType::shortNumber, 1);

    // This has to come before replaceThumbnail(), which may use the same place: clearing later
    // could wipe out the new thumbnail.
    clearThumbnail(stream, tiff, small);
    const TiffFile::Entry *place = small.find(thumbnailOffsetTag), *size = small.find(thumbnailSizeTag);
    if (place && size && replaceThumbnail(stream, tiff, *place, *size, picture.newThumbnail)) return;
    // Without a replacement, the link to the second directory is cut, so that its entries no
    // longer lead to the cleared bytes. A second directory without these thumbnail tags stays
    // linked.
    if (place || size || small.find(stripOffsetsTag)) tiff.write32(first.nextPlace, 0);
}
} // namespace

// Here the data begin with the TIFF header itself, without the six bytes that turnedExif() skips.
void standUpright(std::vector<uint8_t>& data) {
    MemoryStream stream;
    stream.write(data.data(), data.size());
    stream.seek(0);
    errorOf([&] {
        TiffFile tiff(stream);
        const TiffFile::Directory first = tiff.firstDirectory();
        if (const TiffFile::Entry* entry = first.find(orientationTag)) tiff.setNumber(*entry, ExifType::shortNumber, 1);
    });
    data = stream.take();
}

bool dropPreview(std::vector<uint8_t>& data) {
    const bool hasPictures = blankPictures(data); // including those in the maker's note
    MemoryStream stream;
    stream.write(data.data(), data.size());
    stream.seek(0);
    uint64_t rest = 0;
    errorOf([&] {
        TiffFile tiff(stream);
        const TiffFile::Directory first = tiff.firstDirectory();
        if (first.next == 0) return;
        rest = clearThumbnail(stream, tiff, tiff.directory(first.next));
        tiff.write32(first.nextPlace, 0);
    });
    // The rest is still 0 if there is no second directory or an error came before the thumbnail
    // was cleared. The data then keep just the changes of blankPictures().
    if (rest == 0) return hasPictures;
    data = stream.take();
    data.resize(size_t(rest));
    return true;
}

std::vector<uint8_t> turnedExif(std::span<const uint8_t> block, const TurnedPicture& picture) {
    std::vector<uint8_t> data(block.begin(), block.end());
    blankPictures(data);
    MemoryStream stream;
    stream.write(data.data(), data.size());
    // Skips "Exif" and two zeros, 4 + 2 bytes, to reach the TIFF header.
    stream.seek(6);
    errorOf([&] { adjust(stream, picture); });
    return stream.take();
}
