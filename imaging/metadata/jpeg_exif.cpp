/*
 * Rewrites JPEG files by copying ranges of bytes, and inserts, replaces, moves or removes metadata
 * on the way. Changes to a file go through rewriteFile(), which gets a function that writes the
 * new version from the old one. Where the Exif segment changes or moves, correctPictureIndex()
 * runs last, once the rest has been written. Removal works differently: bareJpeg() reduces the
 * photograph and the pictures behind it one by one, and copyBarePictures() joins them again.
 */
#include "imaging/metadata/jpeg_exif.h"

#include <algorithm>

#include "imaging/codecs/foreign_texts.h"
#include "imaging/core/codec.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/file_rewrite.h"
#include "imaging/metadata/jpeg_turn.h"
#include "imaging/metadata/light_map.h"
#include "imaging/metadata/picture_index.h"
#include "imaging/metadata/transforms.h"
#include "platform/base/bytes.h"

namespace {
// The second bytes of the JPEG markers APP0, APP1 and APP2.
constexpr uint8_t headerCode = 0xE0, exifCode = 0xE1, profileCode = 0xE2;

// Returns a block with nothing but the orientation and the sign of Adobe RGB; empty if there is neither. An upright
// orientation is kept, too: it tells that the picture was turned since a backup of its data.
std::vector<uint8_t> blockForDisplay(ByteStream& jpeg) {
    const auto exif = parseExifBlock(exifBlock(jpeg));
    if (!exif) return {};
    CImageExifData own = exif->adobeColors();
    const ExifTagEntry* const orientation = exif->FindImageTag(orientationTag);
    if (orientation) own.SetImageTag(*orientation);
    if (!orientation && own.GetExifList().empty()) return {};
    // The zeros mean no picture size and no thumbnail.
    return buildExifBlock(own, 0, 0, 0);
}

// A picture with only the data that affect its display: orientation, colour profile or space, and gain map parameters.
struct BareJpeg {
    // Kept apart, so that a packet can still be added behind the leading segments before file()
    // joins both.
    std::vector<uint8_t> head, rest;
    std::string packet; // parameters, if the picture is a gain map
    std::vector<uint8_t> file() const {
        std::vector<uint8_t> all = head;
        all.insert(all.end(), rest.begin(), rest.end());
        return all;
    }
};

// Appends to the end of the head, so it must be called before file().
void putPacket(std::vector<uint8_t>& head, const std::string& packet) {
    if (packet.empty()) return;
    MemoryStream segment;
    const std::string text = std::string(packetMark) + packet;
    writeSegment(segment, packetMarker, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    const std::vector<uint8_t> bytes = segment.take();
    head.insert(head.end(), bytes.begin(), bytes.end());
}

BareJpeg bareJpeg(ByteStream& from) {
    constexpr std::string_view profileMark = "ICC_PROFILE";
    const JpegSegments segments = readSegments(from);
    const std::vector<uint8_t> exif = blockForDisplay(from);
    MemoryStream bare, head, rest;
    // Reading the segments and the Exif data has moved the position.
    from.seek(0);
    jpegLosslessCopyStream(from, bare);
    // A position in the bare copy, while those in `segments` belong to `from`. The two must not be
    // mixed.
    const uint64_t begin = readSegments(bare).leadingEnd;
    copyBytes(bare, head, 0, begin);
    copyRest(bare, rest, begin);
    if (!exif.empty()) writeSegment(head, exifCode, exif);
    BareJpeg picture;
    for (const JpegSegment& segment : segments.all) {
        // A large profile is spread over several segments, so every matching one is copied, in the
        // old order.
        const bool isKept = segment.head.starts_with(profileMark) || segment.head.starts_with(lightMapMark);
        if (segment.code == profileCode && isKept)
            copyBytes(from, head, segment.position, segment.position + segment.size);
        // Takes the first packet with parameters. It is stored instead of written, because the
        // photograph gets a new one that fits the new size of its gain map.
        if (segment.code == packetMarker && segment.head.starts_with(packetMark) && picture.packet.empty())
            picture.packet = lightMapPacket(asText(segmentBytes(from, segment)));
    }
    picture.head = head.take();
    picture.rest = rest.take();
    return picture;
}

JpegSegments segmentsOf(const std::string& path) {
    FileStream file(path);
    return readSegments(file);
}

// Loads a reduced picture, with the Exif data and the size of the file.
KblLoadRequest readForThumbnail(const std::string& path) {
    FileStream file(path);
    KblLoadRequest request;
    request.request = requestImage | requestPreview | requestDecoded | requestInfo | requestExif;
    request.width = 160;
    request.height = 120;
    findCodec(jpegFormat)->reader->read(file, request, Transfer(Transfer::load));
    return request;
}
} // namespace

// Replaces, inserts or removes the segment, depending on whether there is an old one and whether
// the block is empty.
void updateJpegExif(const std::string& path, const std::optional<FileStamp>& whenRead, std::span<const uint8_t> block,
                    ExifPlace place) {
    const JpegSegments segments = segmentsOf(path);
    const JpegSegment* old = segments.exif();
    // Nothing to remove, so the file isn't rewritten at all.
    if (!old && block.empty()) return;
    // Behind the two bytes of the start marker. With an 18-byte header segment at 2, behindHeader
    // gives 20 instead.
    uint64_t begin = 2;
    if (old)
        begin = old->position;
    else if (place == ExifPlace::behindHeader && segments.leading > 0 && segments.all[0].code == headerCode)
        // Never after another segment, whose data may continue in the next one.
        begin = segments.all[0].position + segments.all[0].size;
    const auto write = [&](ByteStream& from, ByteStream& to) {
        copyBytes(from, to, 0, begin);
        if (!block.empty()) writeSegment(to, exifCode, block);
        // An old segment of 100 bytes at 20 is skipped by continuing at 120. Without one, nothing
        // is skipped.
        copyRest(from, to, old ? old->position + old->size : begin);
        correctPictureIndex(from, to);
    };
    // The positions above come from an earlier read. The stamp lets rewriteFile() refuse if the
    // file has changed since then.
    rewriteFile(path, path, write, whenRead);
}

void copyBarePictures(ByteStream& from, ByteStream& to) {
    BareJpeg photograph = bareJpeg(from);
    std::vector<PictureBehind> maps, others;
    std::string packet; // parameters of the first gain map
    for (const IndexedPicture& picture : picturesBehind(from)) {
        MemoryStream file;
        copyBytes(from, file, picture.position, picture.position + picture.size);
        BareJpeg bare;
        if (errorOf([&] { bare = bareJpeg(file); }) != KxlError::none) continue; // damaged, so it can't be displayed
        // Before bare.file() below, so that the size announced in the photograph includes this
        // packet.
        putPacket(bare.head, bare.packet);
        if (packet.empty()) packet = bare.packet;
        (bare.packet.empty() ? others : maps).push_back({picture.kind, bare.file()});
    }
    // The photograph can only announce a picture that directly follows it.
    if (!maps.empty()) putPacket(photograph.head, packetAboutLightMap(packet, maps[0].file.size()));
    // Gain maps stay in front, so that the announced one directly follows the photograph.
    maps.insert(maps.end(), others.begin(), others.end());
    const std::vector<uint8_t> bare = photograph.file();
    MemoryStream file(bare);
    writeWithPicturesBehind(file, maps, to);
}

// Nothing was read before, so rewriteFile() takes the stamp itself.
void removeJpegExif(const std::string& path) { rewriteFile(path, path, copyBarePictures); }

bool hasRemovableData(ByteStream& jpeg) {
    const JpegSegments segments = readSegments(jpeg);
    // The announcement to expect for the first picture behind the photograph. Without such a
    // picture it is empty, so that any packet with content counts as removable.
    const auto packetOfPicture = [&] {
        const std::vector<IndexedPicture> behind = picturesBehind(jpeg);
        return behind.empty() ? std::string() : packetAboutLightMap(lightMapPrefix, behind[0].size);
    };
    return std::ranges::any_of(segments.all, [&](const JpegSegment& segment) {
        if (!segment.isApplication() || segment.belongsToPixels()) return false;
        // Exif data that already equal the reduced block don't count; otherwise a file would still
        // seem to have removable data after removeJpegExif().
        if (segment.isExif()) return exifBlock(jpeg, segments) != blockForDisplay(jpeg);
        // The text is compared from behind the marker and the length, two bytes each, and the
        // packet's mark.
        return !segment.head.starts_with(packetMark) ||
               asText(segmentBytes(jpeg, segment)).substr(4 + packetMark.size()) != packetOfPicture();
    });
}

std::vector<uint8_t> exifWithThumbnailOf(const std::string& path, const CImageExifData* exif) {
    const KblLoadRequest picture = readForThumbnail(path);
    // May still be null if the file has no Exif data; the next line then starts with empty data.
    if (!exif) exif = picture.exif.get();
    const auto own = exifOfPicture(exif ? *exif : CImageExifData(), picture.width, picture.height);
    std::vector<uint8_t> block = buildExifBlock(*own, picture.width, picture.height, picture.image.get());
    // updateJpegExif() would take an empty block as an order to remove the data.
    if (block.empty()) throw KxlError::failed;
    return block;
}

void renewJpegThumbnail(const std::string& path) {
    // Taken before the picture is loaded, so that a change during the loading is noticed, too.
    const auto whenRead = FileStamp::of(path);
    updateJpegExif(path, whenRead, exifWithThumbnailOf(path, nullptr), ExifPlace::first);
}

void putExifFirst(const std::string& path) {
    const auto whenRead = FileStamp::of(path);
    const JpegSegments segments = segmentsOf(path);
    const JpegSegment* exif = segments.exif();
    // Position 2 is directly behind the start marker, so the segment is already first.
    if (!exif || exif->position == 2) return;
    const auto write = [&](ByteStream& from, ByteStream& to) {
        const uint64_t end = exif->position + exif->size;
        copyBytes(from, to, 0, 2);
        copyBytes(from, to, exif->position, end);
        // The segments that were in front now follow. With Exif data from 20 to 120, the bytes 2
        // to 20 move to 102, and everything from 120 on keeps its position.
        copyBytes(from, to, 2, exif->position);
        copyRest(from, to, end);
        correctPictureIndex(from, to);
    };
    rewriteFile(path, path, write, whenRead);
}
