// What stands before the picture in a JPEG file: Exif data, colour profiles, comments, notes, tables.
#pragma once

#include <string>

#include "imaging/core/byte_stream.h"

struct JpegSegment {
    uint8_t code = 0;
    uint64_t position = 0; // of its marker
    uint32_t size = 0;     // with marker and length
    std::string head;      // the first bytes of its data: enough to know what it is

    bool isApplication() const { return code >= 0xE0; } // comments are among these
    bool isPictureIndex() const;                        // see picture_index.h
    bool belongsToPixels() const;                       // says how they are to be seen, and nothing else
    bool isExif() const { return code == 0xE1 && size > 10 && head.starts_with(std::string_view("Exif\0", 5)); }
};

struct JpegSegments {
    std::vector<JpegSegment> all;    // up to the picture, or to what is no segment
    size_t leading = 0;              // so many application segments come before anything else
    uint64_t leadingEnd = 0;         // behind them
    const JpegSegment* exif() const; // null when there is none
};

// 90 JPEG or 30 TIFF by the first bytes, else 0. The stream goes back to its beginning.
int detectExifContainer(ByteStream& stream);

// The same by its name, also for endings that the library's own list of formats lacks.
int photographFormatOf(const char* path);

// Throws KxlError::wrongFormat when the stream, read from its beginning, is no JPEG file.
JpegSegments readSegments(ByteStream& jpeg);
JpegSegments segmentsFrom(ByteStream& stream, uint64_t position);                // where only segments stand
std::vector<uint8_t> segmentBytes(ByteStream& jpeg, const JpegSegment& segment); // all of it
std::vector<uint8_t> exifBlock(ByteStream& jpeg, const JpegSegments& segments);
std::vector<uint8_t> exifBlock(ByteStream& jpeg); // empty when there is none

void writeSegment(ByteStream& to, uint8_t code, std::span<const uint8_t> data); // at most 65533 bytes
void copyBytes(ByteStream& from, ByteStream& to, uint64_t begin, uint64_t end);
void copyRest(ByteStream& from, ByteStream& to, uint64_t begin);
// Phones put a film behind the photograph, found by its distance from the file's end. Further pictures are left out:
// they show the photograph as it was.
void copyFilm(ByteStream& from, ByteStream& to);
