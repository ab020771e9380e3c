// A C++ interface for the PNG library, similar to jpeg_library.h: its errors are thrown as KxlError.
#pragma once

#include <csetjmp>

#include <png.h>

#include "imaging/core/byte_stream.h"

class PngFile {
public:
    enum Direction { read, write };
    PngFile(ByteStream& stream, Direction direction);
    ~PngFile();
    PngFile(const PngFile&) = delete;

    // `work` must not contain objects with destructors, since errors leave it by longjmp(). Calls must not be nested.
    template <typename Work>
    void run(Work&& work) {
        if (setjmp(back)) throw error;
        work();
    }

    png_structp png = nullptr;
    png_infop info = nullptr;

private:
    template <typename Work>
    static void inside(png_structp png, Work&& work);
    void close();
    [[noreturn]] static void fail(png_structp png, png_const_charp message);

    ByteStream& stream;
    const Direction direction;
    jmp_buf back;
    KxlError error;
};
