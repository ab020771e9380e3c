#include "platform/objects/png.h"

#include <algorithm>
#include <csetjmp>

#include <png.h>

namespace {
// A wrapper of libpng, which reports errors with longjmp(): so the functions that call it must not need any destructor.
class PngDecoder {
public:
    explicit PngDecoder(std::span<const uint8_t> file)
        : rest(file) {
        png = png_create_read_struct(
            PNG_LIBPNG_VER_STRING, this,
            [](png_structp png, png_const_charp) {
                longjmp(static_cast<PngDecoder*>(png_get_error_ptr(png))->back, 1);
            },
            [](png_structp, png_const_charp) {});
        if (png) info = png_create_info_struct(png);
        if (info) png_set_read_fn(png, this, take);
    }
    ~PngDecoder() { png_destroy_read_struct(&png, &info, nullptr); }
    PngDecoder(const PngDecoder&) = delete;

    Pixels read() {
        const size_t size = rest.size();
        if (!info || !run([](PngDecoder& self) { self.readHeader(); })) return nullptr;
        // Compression reduces pixels at most to about 1/1032, so a small file can't contain a large picture.
        constexpr uint64_t mostPerByte = 8 * 1100;
        const uint64_t width = png_get_image_width(png, info), height = png_get_image_height(png, info);
        if (width * height / mostPerByte > size) return nullptr;
        pixels = createPixels({int(width), int(height), 32, true});
        return pixels && run([](PngDecoder& self) { self.readRows(); }) ? std::move(pixels) : nullptr;
    }

private:
    bool run(void (*work)(PngDecoder&)) {
        if (setjmp(back)) return false;
        work(*this);
        return true;
    }

    static void take(png_structp png, png_bytep to, size_t count) {
        std::span<const uint8_t>& rest = static_cast<PngDecoder*>(png_get_io_ptr(png))->rest;
        if (count > rest.size()) png_error(png, "the file ends early");
        std::copy_n(rest.begin(), count, to);
        rest = rest.subspan(count);
    }

    void readHeader() {
        constexpr int allButPixels = -1; // by default, each chunk may take as much memory as it claims to need
        png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, allButPixels);
        png_read_info(png, info);
        png_set_expand(png);
        png_set_scale_16(png);
        png_set_gray_to_rgb(png);
        png_set_bgr(png);
        png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
        passes = png_set_interlace_handling(png);
        png_read_update_info(png, info);
    }

    void readRows() {
        for (int pass = 0; pass < passes; ++pass)
            for (int y = 0; y < pixels->height; ++y)
                png_read_row(png, pixels->row(y), nullptr);
    }

    std::span<const uint8_t> rest;
    png_structp png = nullptr;
    png_infop info = nullptr;
    jmp_buf back;
    int passes = 1;
    Pixels pixels;
};
} // namespace

Pixels readPng(std::span<const uint8_t> file) { return PngDecoder(file).read(); }

std::vector<uint8_t> writePng(const PixelMemory& pixels, bool withAlpha) {
    const size_t step = size_t(pixels.bitsPerPixel) / 8, width = size_t(pixels.width), kept = withAlpha ? 4 : 3;
    std::vector<uint8_t> rows(width * size_t(pixels.height) * kept);
    uint8_t* out = rows.data();
    for (int y = 0; y < pixels.height; ++y)
        for (size_t x = 0; x < width; ++x, out += kept)
            std::copy_n(pixels.row(y) + x * step, kept, out);

    png_image image{.version = PNG_IMAGE_VERSION,
                    .width = png_uint_32(pixels.width),
                    .height = png_uint_32(pixels.height),
                    .format = png_uint_32(withAlpha ? PNG_FORMAT_BGRA : PNG_FORMAT_BGR),
                    .flags = PNG_IMAGE_FLAG_FAST};
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::vector<uint8_t> file(size);
    const bool written = png_image_write_to_memory(&image, file.data(), &size, 0, rows.data(), 0, nullptr);
    file.resize(written ? size : 0);
    return file;
}
