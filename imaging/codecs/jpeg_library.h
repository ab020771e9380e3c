// The JPEG library behind C++: its errors leave C by a long jump and are thrown as KxlError on this side, and it reads
// and writes byte streams. Pixels travel in the order blue, green, red.
#pragma once

#include <csetjmp>
#include <cstddef>
#include <cstdio>
#include <memory>
#include <string_view>

#include <jpeglib.h>

#include "imaging/core/byte_stream.h"
#include "imaging/core/transfer.h"

// Phones tell there of further pictures behind the photograph, which no new file has.
constexpr int pictureIndexMarker = JPEG_APP0 + 2;
constexpr std::string_view pictureIndexMark("MPF\0", 4);

class JpegErrors : public jpeg_error_mgr {
public:
    JpegErrors();
    JpegErrors(const JpegErrors&) = delete;

    // Nothing in the work may need a destructor: an error jumps out of it. Not nested.
    template <typename Work>
    void run(Work&& work) {
        if (setjmp(back)) throw error;
        work();
    }
    // For callbacks of the library, whose own exceptions mustn't cross it either.
    template <typename Work>
    void inside(Work&& work) {
        const KxlError thrown = errorOf(work);
        if (thrown != KxlError::none) leave(thrown);
    }

    // A part of the picture couldn't be read, or is missing where the file ends.
    bool lostData = false;

private:
    [[noreturn]] void leave(KxlError with);
    static void errorExit(j_common_ptr info);
    static void warn(j_common_ptr info, int level);
    jmp_buf back;
    KxlError error = KxlError::none;
};

// Reads from where the stream stands. A file that ends early gives what is there.
class JpegDecoder {
public:
    JpegDecoder(ByteStream& from, const Transfer& transfer);
    ~JpegDecoder();
    JpegDecoder(const JpegDecoder&) = delete;

    jpeg_decompress_struct info{};
    JpegErrors errors;

    void saveMarkers(bool exif, bool all); // before readHeader()
    void readHeader();
    void finish(); // moves the stream behind the picture

    ByteStream& stream() { return *source->from; }
    uint64_t position() const { return source->from->position() - source->bytes_in_buffer; } // of what comes next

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

    void writeMarker(int code, const void* data, size_t size); // throws KxlError::badArgument above 65533 bytes

private:
    struct Target : jpeg_destination_mgr {
        ByteStream* to;
        JOCTET buffer[64 << 10];
    };
    static boolean empty(j_compress_ptr info);
    static void end(j_compress_ptr info);

    std::unique_ptr<Target> target;
};
