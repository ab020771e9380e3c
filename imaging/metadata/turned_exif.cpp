#include "imaging/metadata/turned_exif.h"

#include "imaging/core/exif_data.h"
#include "imaging/metadata/exif_room.h"
#include "imaging/metadata/exif_tags.h"

namespace {
void setSize(TiffFile& tiff, const TiffFile::Directory& directory, int tag, int size) {
    if (const TiffFile::Entry* entry = directory.find(tag))
        tiff.setNumber(*entry, ExifType::longNumber, uint32_t(size));
}

// Into the old one's place, or behind everything else when it is larger.
bool replaceThumbnail(MemoryStream& stream, TiffFile& tiff, const TiffFile::Entry& place, const TiffFile::Entry& size,
                      const std::vector<uint8_t>& thumbnail) {
    const uint64_t end = stream.size();
    const bool fits = thumbnail.size() <= size.value && tiff.start + place.value + size.value <= end;
    const uint64_t at = fits ? tiff.start + place.value : end;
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
    setSize(tiff, camera, widthTag, picture.width);
    setSize(tiff, camera, heightTag, picture.height);
    const TiffFile::Directory small = tiff.directory(first.next);
    for (const TiffFile::Directory* directory : {&first, &small})
        if (const TiffFile::Entry* entry = directory->find(orientationTag); entry && picture.upright)
            tiff.setNumber(*entry, ExifType::shortNumber, 1);

    const TiffFile::Entry *place = small.find(thumbnailOffsetTag), *size = small.find(thumbnailSizeTag);
    if (place && size && replaceThumbnail(stream, tiff, *place, *size, picture.newThumbnail)) return;
    for (const TiffFile::Entry* entry : {place, size})
        if (entry) {
            tiff.write16(entry->place, 0);
            tiff.write32(entry->place + 8, 0);
        }
}
} // namespace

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

std::vector<uint8_t> turnedExif(std::span<const uint8_t> block, const TurnedPicture& picture) {
    MemoryStream stream;
    stream.write(block.data(), block.size());
    stream.seek(6);
    errorOf([&] { adjust(stream, picture); });
    return stream.take();
}
