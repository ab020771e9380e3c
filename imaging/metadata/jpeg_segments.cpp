/*
 * Finds the segments of JPEG streams and the ends of pictures, and copies parts of such streams.
 * readSegments checks the start marker and hands over to segmentsFrom, which walks from marker to
 * marker and keeps only the position, size and first bytes of each segment; segmentBytes and
 * exifBlock seek back for the full data. The stream's position is shared state that these
 * functions move, so a caller has to seek before it reads on. copyFilm combines the picture index
 * with a search for end markers to find where the pictures stop.
 */
#include "imaging/metadata/jpeg_segments.h"

#include <algorithm>

#include "imaging/codecs/announced_pictures.h"
#include "imaging/codecs/jpeg_library.h"
#include "imaging/core/formats.h"
#include "imaging/metadata/picture_index.h"
#include "platform/base/bytes.h"
#include "platform/base/path.h"

namespace {
constexpr size_t headSize = 41; // the longest beginning that identifies a segment: that of an audio note
constexpr uint8_t endOfImage = 0xD9, startOfScan = 0xDA;

// Returns the end of the picture that begins here. Compressed data can't contain the end marker.
uint64_t pictureEnd(ByteStream& jpeg, uint64_t begin) {
    const JpegSegments segments = segmentsFrom(jpeg, begin + 2);
    // Searches behind the last segment, since a segment can hold a thumbnail with an end marker of
    // its own.
    uint64_t at = segments.all.empty() ? begin + 2 : segments.all.back().position + segments.all.back().size;
    for (;;) {
        jpeg.seek(at);
        const std::vector<uint8_t> part = jpeg.readBlock(64 << 10);
        // Without an end marker, the picture reaches to the end of the stream. One remaining byte
        // has to stop the loop too, as the step below would be 0.
        if (part.size() < 2) return jpeg.size();
        const std::string_view bytes = asText(part);
        if (const size_t mark = bytes.find("\xFF\xD9"); mark != bytes.npos) return at + mark + 2;
        // Goes back one byte, so that a marker split between two blocks is found.
        at += part.size() - 1;
    }
}

bool isPicture(ByteStream& file, uint64_t at) {
    file.seek(at);
    return file.getByte() == 0xFF && file.getByte() == 0xD8;
}

// Skips zeros, with which pictures can be padded to whole blocks.
uint64_t behindZeros(ByteStream& file, uint64_t at) {
    file.seek(at);
    // Also stops at the end of the stream, where getByte returns a negative number.
    while (file.getByte() == 0)
        ++at;
    return at;
}
} // namespace

bool JpegSegment::isPictureIndex() const { return code == pictureIndexMarker && head.starts_with(pictureIndexMark); }

bool JpegSegment::belongsToPixels() const {
    constexpr uint8_t comment = 0xFE;
    constexpr std::string_view marks[] = {"JFIF", "JFXX", "Adobe", "ICC_PROFILE", lightMapMark};
    const bool isNamed = std::ranges::any_of(marks, [&](std::string_view mark) { return head.starts_with(mark); });
    // A comment whose text happens to begin with one of the marks, such as "Adobe", doesn't count.
    return isPictureIndex() || (isNamed && code != comment);
}

const JpegSegment* JpegSegments::exif() const {
    const auto found = std::ranges::find_if(all, &JpegSegment::isExif);
    return found == all.end() ? nullptr : &*found;
}

int detectExifContainer(ByteStream& stream) {
    stream.seek(0);
    const std::vector<uint8_t> head = stream.readBlock(4);
    stream.seek(0);
    const std::string_view start = asText(head);
    // The lengths are given because the marks contain zeros, at which a plain literal would end.
    const bool tiff = start == std::string_view("II\x2A\0", 4) || start == std::string_view("MM\0\x2A", 4);
    return start.starts_with("\xFF\xD8\xFF") ? jpegFormat : tiff ? tiffFormat : 0;
}

int photographFormatOf(const char* path) {
    if (path::hasExtension(path, ".jpe") || path::hasExtension(path, ".jfif")) return jpegFormat;
    if (path::hasExtension(path, ".tiff")) return tiffFormat;
    const int format = formatOfExtension(path);
    return format == jpegFormat || format == tiffFormat ? format : 0;
}

JpegSegments readSegments(ByteStream& jpeg) {
    jpeg.seek(0);
    if (jpeg.getByte() != 0xFF || jpeg.getByte() != 0xD8) throw KxlError::wrongFormat;
    return segmentsFrom(jpeg, 2);
}

JpegSegments segmentsFrom(ByteStream& jpeg, uint64_t at) {
    JpegSegments segments;
    segments.leadingEnd = at;
    const uint64_t end = jpeg.size();
    for (;;) {
        jpeg.seek(at);
        if (jpeg.getByte() != 0xFF) break;
        int code = jpeg.getByte();
        while (code == 0xFF) { // markers can be padded with these
            // Padding isn't part of the segment: for FF FF E1 at 2, the position becomes 3.
            ++at;
            code = jpeg.getByte();
        }
        const int high = jpeg.getByte(), low = jpeg.getByte();
        // A negative value means that the stream ended within these four bytes.
        if (low < 0 || code == startOfScan || code == endOfImage) break;
        // The stored length includes its own two bytes but not the marker: 00 10 means 16, so the
        // size is 18.
        JpegSegment segment{uint8_t(code), at, uint32_t(high << 8 | low) + 2, {}};
        // Below 4, the subtraction in the next line would wrap around. Segments that reach past
        // the end aren't listed, so segmentBytes can read each listed one completely.
        if (segment.size < 4 || segment.size > end - at) break;
        const std::vector<uint8_t> head = jpeg.readBlock(std::min<size_t>(segment.size - 4, headSize));
        segment.head.assign(head.begin(), head.end());
        at += segment.size;
        // The numbers are equal only until the first other segment: for E0, E1, DB, E2, leading
        // stays 2.
        if (segment.isApplication() && segments.leading == segments.all.size()) {
            ++segments.leading;
            segments.leadingEnd = at;
        }
        segments.all.push_back(std::move(segment));
    }
    return segments;
}

std::vector<uint8_t> segmentBytes(ByteStream& jpeg, const JpegSegment& segment) {
    std::vector<uint8_t> bytes(segment.size);
    jpeg.seek(segment.position);
    jpeg.readExactly(bytes.data(), bytes.size());
    return bytes;
}

std::vector<uint8_t> exifBlock(ByteStream& jpeg) { return exifBlock(jpeg, readSegments(jpeg)); }

std::vector<uint8_t> exifBlock(ByteStream& jpeg, const JpegSegments& segments) {
    const JpegSegment* segment = segments.exif();
    if (!segment) return {};
    std::vector<uint8_t> bytes = segmentBytes(jpeg, *segment);
    // Removes marker and length, so the block begins with "Exif".
    bytes.erase(bytes.begin(), bytes.begin() + 4);
    return bytes;
}

void writeSegment(ByteStream& to, uint8_t code, std::span<const uint8_t> data) {
    // The length includes its own two bytes: 300 bytes of data are stored as 302, or 01 2E.
    const size_t length = data.size() + 2;
    if (length > 0xFFFF) throw KxlError::badArgument;
    for (size_t byte : {size_t(0xFF), size_t(code), length >> 8, length & 0xFF})
        to.putByte(uint8_t(byte));
    to.write(data.data(), data.size());
}

void copyBytes(ByteStream& from, ByteStream& to, uint64_t begin, uint64_t end) {
    std::vector<uint8_t> buffer(size_t(std::min<uint64_t>(end - begin, 1 << 20)));
    from.seek(begin);
    while (begin < end) {
        const size_t part = size_t(std::min<uint64_t>(end - begin, buffer.size()));
        from.readExactly(buffer.data(), part);
        to.write(buffer.data(), part);
        begin += part;
    }
}

void copyRest(ByteStream& from, ByteStream& to, uint64_t begin) { copyBytes(from, to, begin, from.size()); }

void copyFilm(ByteStream& from, ByteStream& to) {
    uint64_t at = pictureEnd(from, 0);
    for (const IndexedPicture& picture : picturesBehind(from)) // there can be gaps between pictures
        at = std::max(at, picture.position + picture.size);
    // Moves on only if a picture follows the zeros. Otherwise they are copied with the rest, since
    // they can belong to the film, whose first bytes may be zero.
    for (uint64_t next = behindZeros(from, at); isPicture(from, next); next = behindZeros(from, at))
        at = pictureEnd(from, next);
    copyRest(from, to, at);
}
