// The segments before the picture in a JPEG file: Exif data, colour profiles, comments, notes, tables.
#pragma once

#include <string>

#include "imaging/core/byte_stream.h"

struct JpegSegment {
    uint8_t code = 0;
    uint64_t position = 0; // of the marker
    uint32_t size = 0;     // including marker and length
    std::string head;      // the first bytes of the data, enough to identify the segment

    bool isApplication() const { return code >= 0xE0; } // also true for comments
    bool isPictureIndex() const;                        // see picture_index.h
    bool belongsToPixels() const;                       // whether it only affects how the pixels are displayed
    bool isExif() const { return code == 0xE1 && size > 10 && head.starts_with(std::string_view("Exif\0", 5)); }
};

struct JpegSegments {
    std::vector<JpegSegment> all;    // ends at the picture, or at data that aren't a segment
    size_t leading = 0;              // the number of application segments before the first other one
    uint64_t leadingEnd = 0;         // the position behind these
    const JpegSegment* exif() const; // null if there is none
};

// Returns 90 for JPEG or 30 for TIFF by the first bytes, otherwise 0. Moves the stream to its beginning.
int detectExifContainer(ByteStream& stream);

// The same by the file name; also supports extensions that the library's list of formats doesn't contain.
int photographFormatOf(const char* path);

// Reads the stream from its beginning. Throws KxlError::wrongFormat if it isn't a JPEG file.
JpegSegments readSegments(ByteStream& jpeg);
JpegSegments segmentsFrom(ByteStream& stream, uint64_t position); // for streams that contain only segments
std::vector<uint8_t> segmentBytes(ByteStream& jpeg, const JpegSegment& segment); // including marker and length
std::vector<uint8_t> exifBlock(ByteStream& jpeg, const JpegSegments& segments);
std::vector<uint8_t> exifBlock(ByteStream& jpeg); // empty if there is none

void writeSegment(ByteStream& to, uint8_t code, std::span<const uint8_t> data); // at most 65533 bytes
void copyBytes(ByteStream& from, ByteStream& to, uint64_t begin, uint64_t end);
void copyRest(ByteStream& from, ByteStream& to, uint64_t begin);
// Copies the film that phones append to a photograph; it is located by its distance from the end of the file. Other
// appended pictures are omitted, since they show the unmodified photograph.
void copyFilm(ByteStream& from, ByteStream& to);
