#include "imaging/metadata/jpeg_exif.h"

#include "imaging/core/formats.h"

#include "imaging/core/codec.h"
#include "imaging/core/exif_data.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/file_rewrite.h"
#include "imaging/metadata/jpeg_turn.h"
#include "imaging/metadata/picture_index.h"
#include "imaging/metadata/transforms.h"

namespace {
constexpr uint8_t headerCode = 0xE0, exifCode = 0xE1, profileCode = 0xE2;

// That alone; empty when it was held upright.
std::vector<uint8_t> blockOfOrientation(ByteStream& jpeg) {
    const auto exif = parseExifBlock(exifBlock(jpeg));
    const ExifTagEntry* const orientation = exif ? exif->FindImageTag(orientationTag) : nullptr;
    if (!orientation || KblTransformOfOrientation(int(orientation->word())) == 0) return {};
    CImageExifData own;
    own.SetImageTag(*orientation);
    return buildExifBlock(own, 0, 0, 0);
}

JpegSegments segmentsOf(const std::string& path) {
    FileStream file(path);
    return readSegments(file);
}

// The picture small, with its Exif data and full size.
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

void updateJpegExif(const std::string& path, std::span<const uint8_t> block, ExifPlace place) {
    const JpegSegments segments = segmentsOf(path);
    const JpegSegment* old = segments.exif();
    if (!old && block.empty()) return;
    uint64_t begin = 2;
    if (old)
        begin = old->position;
    else if (place == ExifPlace::behindHeader && segments.leading > 0 && segments.all[0].code == headerCode)
        begin = segments.all[0].position + segments.all[0].size; // others may go on in the next segment
    rewriteFile(path, path, [&](ByteStream& from, ByteStream& to) {
        copyBytes(from, to, 0, begin);
        if (!block.empty()) writeSegment(to, exifCode, block);
        copyRest(from, to, old ? old->position + old->size : begin);
        correctPictureIndex(from, to);
    });
}

void removeJpegExif(const std::string& path) {
    rewriteFile(path, path, [](ByteStream& from, ByteStream& to) {
        const JpegSegments segments = readSegments(from);
        const std::vector<uint8_t> orientation = blockOfOrientation(from);
        MemoryStream bare;
        from.seek(0);
        jpegLosslessCopyStream(from, bare);
        const JpegSegments header = readSegments(bare);
        const uint64_t begin = header.leadingEnd;
        copyBytes(bare, to, 0, begin);
        if (!orientation.empty()) writeSegment(to, exifCode, orientation);
        for (const JpegSegment& segment : segments.all)
            if (segment.code == profileCode && segment.head.starts_with("ICC_PROFILE"))
                copyBytes(from, to, segment.position, segment.position + segment.size);
        copyRest(bare, to, begin);
    });
}

std::vector<uint8_t> exifWithThumbnailOf(const std::string& path, const CImageExifData* exif) {
    const KblLoadRequest picture = readForThumbnail(path);
    if (!exif) exif = picture.exif.get();
    const auto own = exifOfPicture(exif ? *exif : CImageExifData(), picture.width, picture.height);
    std::vector<uint8_t> block = buildExifBlock(*own, picture.width, picture.height, picture.image.get());
    if (block.empty()) throw KxlError::failed;
    return block;
}

void renewJpegThumbnail(const std::string& path) {
    updateJpegExif(path, exifWithThumbnailOf(path, nullptr), ExifPlace::first);
}

void putExifFirst(const std::string& path) {
    const JpegSegments segments = segmentsOf(path);
    const JpegSegment* exif = segments.exif();
    if (!exif || exif->position == 2) return;
    rewriteFile(path, path, [&](ByteStream& from, ByteStream& to) {
        const uint64_t end = exif->position + exif->size;
        copyBytes(from, to, 0, 2);
        copyBytes(from, to, exif->position, end);
        copyBytes(from, to, 2, exif->position);
        copyRest(from, to, end);
        correctPictureIndex(from, to);
    });
}
