// A C++ interface for the JPEG library: its errors, which leave C code by longjmp(), are thrown as KxlError, and it
// reads and writes byte streams. The order of the channels is blue, green, red.
#pragma once

#include <csetjmp>
#include <cstddef>
#include <cstdio>
#include <memory>
#include <string_view>

#include <jpeglib.h>

#include "imaging/core/byte_stream.h"
#include "imaging/core/transfer.h"

// In this marker phones list further pictures behind the photograph. New files don't contain these.
constexpr int pictureIndexMarker = JPEG_APP0 + 2;
constexpr std::string_view pictureIndexMark("MPF\0", 4);

class JpegErrors : public jpeg_error_mgr {
public:
    JpegErrors();
    JpegErrors(const JpegErrors&) = delete;

    // `work` must not contain objects with destructors, since errors leave it by longjmp(). Calls must not be nested.
    template <typename Work>
    void run(Work&& work) {
        if (setjmp(back)) throw error;
        work();
    }
    // For callbacks of the library: passes on exceptions as errors of the library, since C code can't handle
    // exceptions.
    template <typename Work>
    void inside(Work&& work) {
        const KxlError thrown = errorOf(work);
        if (thrown != KxlError::none) leave(thrown);
    }

    // Whether a part of the picture couldn't be decoded, or is missing because the file is incomplete.
    bool lostData = false;
    bool lacksEnd = false; // the file has no end marker

private:
    [[noreturn]] void leave(KxlError with);
    static void errorExit(j_common_ptr info);
    static void warn(j_common_ptr info, int level);
    jmp_buf back;
    KxlError error = KxlError::none;
};

// Reads from the current position of the stream. Incomplete files return the rows that exist.
class JpegDecoder {
public:
    JpegDecoder(ByteStream& from, const Transfer& transfer);
    ~JpegDecoder();
    JpegDecoder(const JpegDecoder&) = delete;

    jpeg_decompress_struct info{};
    JpegErrors errors;

    void saveMarkers(bool exif, bool all); // to be called before readHeader()
    void readHeader();
    void finish(); // moves the stream behind the picture

    ByteStream& stream() { return *source->from; }
    // The position of the next byte to be decoded.
    uint64_t position() const { return source->from->position() - source->bytes_in_buffer; }

private:
    struct Source : jpeg_source_mgr {
        ByteStream* from;
        bool started = false;
        JOCTET buffer[64 << 10];
    };
    struct Watch : jpeg_progress_mgr {
        const Transfer* transfer;
    };
    static JpegErrors& errorsOf(j_common_ptr info) { return *static_cast<JpegErrors*>(info->err); }
    static boolean fill(j_decompress_ptr info);
    static void skip(j_decompress_ptr info, long count);
    static void watch(j_common_ptr info);

    std::unique_ptr<Source> source;
    Watch progress{};
};

class JpegEncoder {
public:
    explicit JpegEncoder(ByteStream& to);
    ~JpegEncoder();
    JpegEncoder(const JpegEncoder&) = delete;

    jpeg_compress_struct info{};
    JpegErrors errors;

    // Throws KxlError::badArgument if size exceeds 65533 bytes.
    void writeMarker(int code, const void* data, size_t size);

private:
    struct Target : jpeg_destination_mgr {
        ByteStream* to;
        JOCTET buffer[64 << 10];
    };
    static boolean empty(j_compress_ptr info);
    static void end(j_compress_ptr info);

    std::unique_ptr<Target> target;
};
