/*
 * Compresses pixels as JPEG with libjpeg and rewrites finished PDF files with qpdf. repack() loads
 * the file, replaces streams that are to be unpacked by their decoded bytes, and lets the writer
 * send the result through Pieces to the caller's function. areFew() serves both halves: it tells
 * drawings from photographs among pixels in memory and among images read back from a file.
 */
#include "platform/graphics/print_service/packing.h"

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <set>
#include <stdexcept>

#include <jpeglib.h>
#define POINTERHOLDER_TRANSITION 4 // required by qpdf: selects std::shared_ptr
#include <qpdf/Buffer.hh>
#include <qpdf/Pipeline.hh>
#include <qpdf/Pl_Flate.hh>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFWriter.hh>

namespace {
constexpr int usualDeflateLevel = 6; // the level that cairo uses

struct JpegError : jpeg_error_mgr {
    jmp_buf back;
};

// Whether there are at most as many colours as a colour table can hold.
template <typename ColorAt>
bool areFew(size_t count, ColorAt colorAt) {
    constexpr size_t most = 256;
    std::set<uint32_t> colors;
    // No colour equals this start value, since both callers pass 24 bits. Remembering the last
    // colour spares the set a lookup for each pixel of a plain area; the loop ends at the 257th
    // colour.
    uint32_t last = ~0U;
    for (size_t i = 0; i < count && colors.size() <= most; ++i)
        if (const uint32_t color = colorAt(i); color != last) colors.insert(last = color);
    return colors.size() <= most;
}

bool isPhotograph(QPDFObjectHandle image) {
    QPDFObjectHandle colors = image.getDict().getKey("/ColorSpace");
    if (!colors.isNameAndEquals("/DeviceRGB")) return false;
    const auto pixels = image.getStreamData();
    const uint8_t* const bytes = pixels->getBuffer();
    return !areFew(pixels->getSize() / 3, [bytes](size_t i) {
        return uint32_t(bytes[3 * i] | bytes[3 * i + 1] << 8 | bytes[3 * i + 2] << 16);
    });
}

bool staysPacked(QPDFObjectHandle stream, const PdfOptions& options) {
    QPDFObjectHandle about = stream.getDict(), kind = about.getKey("/Subtype");
    // An embedded TrueType font has /Length1, CFF fonts have one of the two subtypes. What is
    // neither a font nor an image goes by packPages, page contents as well as the rest.
    if (about.hasKey("/Length1") || kind.isNameAndEquals("/Type1C") || kind.isNameAndEquals("/CIDFontType0C"))
        return options.packFonts;
    if (!kind.isNameAndEquals("/Image")) return options.packPages;
    using Packing = PdfOptions::Packing;
    // If both kinds of pictures are treated alike, the answer is the same for each image, which
    // saves decoding it to count colours.
    if ((options.photographs == Packing::none) == (options.otherPictures == Packing::none))
        return options.photographs != Packing::none;
    return (isPhotograph(stream) ? options.photographs : options.otherPictures) != Packing::none;
}
} // namespace

std::vector<uint8_t> packJpeg(const PagePicture& picture, int quality) {
    jpeg_compress_struct info{};
    JpegError error;
    info.err = jpeg_std_error(&error);
    // libjpeg's own handler would end the process, and a replacement must not return to libjpeg,
    // hence the jump.
    error.error_exit = [](j_common_ptr failed) { longjmp(static_cast<JpegError*>(failed->err)->back, 1); };
    unsigned char* bytes = nullptr;
    unsigned long count = 0;
    // No objects with destructors from here on: on errors, longjmp() skips them.
    if (setjmp(error.back) == 0) {
        jpeg_create_compress(&info);
        jpeg_mem_dest(&info, &bytes, &count);
        info.image_width = JDIMENSION(picture.width);
        info.image_height = JDIMENSION(picture.height);
        info.input_components = 4;
        info.in_color_space = JCS_EXT_BGRX;
        jpeg_set_defaults(&info);
        jpeg_set_quality(&info, std::clamp(quality, 5, 100), TRUE);
        jpeg_start_compress(&info, TRUE);
        while (info.next_scanline < info.image_height) {
            JSAMPROW row = const_cast<JSAMPROW>(picture.pixels.get() + picture.rowBytes * info.next_scanline);
            jpeg_write_scanlines(&info, &row, 1);
        }
        jpeg_finish_compress(&info);
    } else {
        count = 0;
    }
    std::vector<uint8_t> packed(bytes, bytes + count);
    jpeg_destroy_compress(&info);
    std::free(bytes);
    return packed;
}

bool hasFewColors(const PagePicture& picture) {
    const size_t width = size_t(picture.width);
    // Rows may be longer than their pixels, so the index is split: with a width of 100, pixel 250
    // is column 50 of row 2.
    return areFew(width * size_t(picture.height), [&](size_t i) {
        uint32_t color;
        std::memcpy(&color, picture.pixels.get() + picture.rowBytes * (i / width) + 4 * (i % width), sizeof color);
        return color & 0xFFFFFF;
    });
}

bool wantsRepacking(const PdfOptions& options) {
    using Packing = PdfOptions::Packing;
    // True as soon as a setting differs from what cairo does by itself. JPEG for photographs
    // doesn't count, since that is done while drawing.
    return options.deflateLevel != usualDeflateLevel || !options.packPages || !options.packFonts ||
           options.photographs == Packing::none || options.otherPictures == Packing::none;
}

namespace {
class Pieces : public Pipeline {
public:
    explicit Pieces(const std::function<bool(const uint8_t*, size_t)>& take)
        : Pipeline("pages", nullptr)
        , take(take) {}
    void write(const unsigned char* bytes, size_t count) override {
        // The exception ends QPDFWriter::write() and leaves repack(), so no further pieces are
        // produced.
        if (!take(bytes, count)) throw std::runtime_error("the file takes no more");
    }
    void finish() override {}

private:
    const std::function<bool(const uint8_t*, size_t)>& take;
};
} // namespace

void repack(std::FILE* file, const PdfOptions& options, const std::function<bool(const uint8_t*, size_t)>& write) {
    QPDF pdf;
    std::rewind(file);
    pdf.processFile("pages", file, false);
    for (QPDFObjectHandle object : pdf.getAllObjects()) {
        if (!object.isStream() || object.getDict().getKey("/Filter").isNameAndEquals("/DCTDecode")) continue;
        if (staysPacked(object, options)) continue;
        // A null filter marks the decoded data as plain. Without the call after it, the writer
        // would compress the data again.
        object.replaceStreamData(object.getStreamData(), QPDFObjectHandle::newNull(), QPDFObjectHandle::newNull());
        object.setFilterOnWrite(false);
    }
    // The level is a static setting of qpdf for the whole process, so it's set anew before each
    // file is written. A level of 0 becomes 1.
    Pl_Flate::setCompressionLevel(std::clamp(options.deflateLevel, 1, 9));
    QPDFWriter writer(pdf);
    Pieces pieces(write);
    writer.setOutputPipeline(&pieces);
    writer.setRecompressFlate(options.deflateLevel != usualDeflateLevel);
    writer.setObjectStreamMode(qpdf_o_disable);
    writer.write();
}
