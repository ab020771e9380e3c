/*
 * Connects libpng to a ByteStream and turns its failures into exceptions. The constructor creates
 * the two library structures and installs callbacks that read or write the stream. A failure in a
 * callback or in the library stores a KxlError and jumps to `back`, where run() throws it. `back`
 * is only valid while run() is active, so library calls that can fail belong inside it.
 */
#include "imaging/codecs/png_library.h"

// Exceptions in callbacks must not pass through C code. They are converted to errors of the library, which leave it by
// longjmp().
template <typename Work>
void PngFile::inside(png_structp png, Work&& work) {
    auto& self = *static_cast<PngFile*>(png_get_io_ptr(png));
    const KxlError thrown = errorOf([&] { work(self.stream); });
    if (thrown == KxlError::none) return;
    self.error = thrown;
    longjmp(self.back, 1);
}

void PngFile::fail(png_structp png, png_const_charp) {
    auto& self = *static_cast<PngFile*>(png_get_error_ptr(png));
    self.error = self.direction == read ? KxlError::damaged : KxlError::write;
    longjmp(self.back, 1);
}

PngFile::PngFile(ByteStream& stream, Direction direction)
    : stream(stream)
    , direction(direction)
    , error(KxlError::outOfMemory) {
    const auto ignore = [](png_structp, png_const_charp) {};
    run([&] {
        png = direction == read ? png_create_read_struct(PNG_LIBPNG_VER_STRING, this, fail, ignore)
                                : png_create_write_struct(PNG_LIBPNG_VER_STRING, this, fail, ignore);
        if (png) info = png_create_info_struct(png);
    });
    // A missing `png` leaves `info` null too, so one test covers both. The destructor doesn't run
    // when a constructor throws, hence the explicit close().
    if (!info) {
        close();
        throw KxlError::outOfMemory;
    }
    if (direction == read) {
        png_set_read_fn(png, this, [](png_structp png, png_bytep to, size_t count) {
            inside(png, [&](ByteStream& from) {
                // The library needs exactly `count` bytes, so a short read means that the file
                // ends too early.
                if (from.read(to, count) != count) throw KxlError::damaged;
            });
        });
    } else {
        // The empty flush function matters: without one, libpng would use its default, which takes
        // the stream pointer for a FILE.
        png_set_write_fn(
            png, this,
            [](png_structp png, png_bytep from, size_t count) {
                inside(png, [&](ByteStream& to) { to.write(from, count); });
            },
            [](png_structp) {});
    }
}

PngFile::~PngFile() { close(); }

void PngFile::close() {
    if (direction == read)
        png_destroy_read_struct(&png, &info, nullptr);
    else
        png_destroy_write_struct(&png, &info);
}
