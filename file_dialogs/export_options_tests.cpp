// Checks that sizes, depths and compressions stay consistent, and that the codecs can write everything that is offered.
#include "file_dialogs/export_options.h"

#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/saving.h"
#include "platform/base/test_folder.h"

namespace {
// 210 x 297 mm in hundredths of a millimetre.
constexpr RECT a4{0, 0, 21000, 29700};

// Saves a small picture of the given depth with the format and compression of `options`, and
// returns the depth that the file then reports.
int depthInFile(const std::string& path, const tagBMPEXPORTOPTIONS& options, int bpp) {
    const HIMAGE image = KBLCreateImage(20, 10, bpp);
    KBLSaveImageEx(image, path.c_str(), options.format, options.compress, options.jpegQuality, nullptr);
    KBLDeleteImage(image);
    tagKblFileInfo info{};
    KBLGetInfoFile(path.c_str(), &info);
    return info.bpp;
}

// Tries each export format with each depth, so a new format is covered as soon as the enumeration
// returns it.
TEST(BitmapExport, OffersTheDepthsThatCodecsWrite) {
    const TestFolder folder;
    KblFormatRecord format;
    for (int i = 0; KBLEnumerateExportFormats(i, &format); ++i)
        for (const int bpp : {1, 4, 8, 24}) {
            BitmapExport options({.format = format.id, .box = a4});
            options.setDepth(bpp);
            // The picture has the asked depth, not the fitted one in the record. A depth that
            // isn't offered must therefore come back as a different one.
            const int written = depthInFile(folder.path + "/picture" + format.extension, options.record, bpp);
            // These formats store 16 or 2 colours with 8 bits per pixel.
            const bool inWiderPixels = (format.id == tiffFormat && bpp == 4) || (format.id == tgaFormat && bpp == 1);
            EXPECT_EQ(options.offersDepth(bpp), written == bpp || inWiderPixels) << format.name << " " << bpp;
            // setDepth may change the depth only if the format doesn't offer it.
            EXPECT_EQ(options.record.bpp == bpp, options.offersDepth(bpp)) << format.name << " " << bpp;
        }
}

// The constructor alone has to correct these records. The depth is fitted first, so the expected
// compression is one that fits the new depth: JPEG moves from 8 to 24 bits and then gets its own
// method.
TEST(BitmapExport, ChoosesWhatTheFormatHas) {
    const struct {
        int format, bpp, compress; // the initial values
        int gotBpp, gotCompress;
    } cases[] = {
        {jpegFormat, 8, PackedCompression, 24, JpegCompression},
        {100, 4, NoCompression | InterlacedPicture, 4, PackedCompression | InterlacedPicture},
        {gifFormat, 24, PackedCompression, 8, PackedCompression},
        {50, 24, RunLengths, 8, RunLengths},
        {tiffFormat, 1, FaxCompression, 1, FaxCompression}, // remains as the user has chosen it
        {tiffFormat, 8, FaxCompression, 8, PackedCompression},
        {40, 24, JpegCompression | CmykColors, 24, NoCompression},
        {60, 8, RunLengths, 24, NoCompression},
    };
    for (const auto& each : cases) {
        const BitmapExport options({.format = each.format, .box = a4, .bpp = each.bpp, .compress = each.compress});
        EXPECT_EQ(options.record.bpp, each.gotBpp) << each.format;
        EXPECT_EQ(options.record.compress, each.gotCompress) << each.format;
    }
    // Both options are valid for GIF with 8 bits. The change to JPEG raises the depth to 24, which
    // ends the grey scale, and JPEG has no transparent colour.
    BitmapExport options({.format = gifFormat, .box = a4, .bpp = 8, .grayScale = 1, .transparent = 1});
    options.setFormat(jpegFormat);
    EXPECT_FALSE(options.record.grayScale || options.record.transparent);
}

// Each case calls one setter and checks all three values, since any of them may be adapted. Width
// 640 on A4 is 32.8125 units per pixel, so the height is 29700 / 32.8125 = 905 and the resolution
// 640 * 2540 / 21000 = 77.
TEST(BitmapExport, SizesFollowEachOther) {
    using Set = void (BitmapExport::*)(int);
    const struct {
        const char* name;
        RECT box;
        int proportions;
        Set set;
        int value;
        int width, height, dpi;
    } cases[] = {
        {"resolution", a4, 1, &BitmapExport::setResolution, 300, 2480, 3507, 300},
        {"width", a4, 1, &BitmapExport::setWidth, 640, 640, 905, 77},
        {"width alone", a4, 0, &BitmapExport::setWidth, 800, 800, 480, 96},
        {"height", a4, 1, &BitmapExport::setHeight, 905, 640, 905, 77},
        {"box in disorder", {21000, 29700, 0, 0}, 1, &BitmapExport::setResolution, 300, 2480, 3507, 300},
        {"too high", {0, 0, 1000, 4000}, 1, &BitmapExport::setWidth, 9999, 2500, 9999, 2500},
        {"too fine", {0, 0, 100000, 50000}, 1, &BitmapExport::setResolution, 2500, 9960, 4980, 253},
        {"a line", {0, 0, 1000, 0}, 1, &BitmapExport::setWidth, 500, 500, 480, 1270},
        {"nothing", {}, 1, &BitmapExport::setHeight, 500, 640, 500, 75},
        {"no resolution", {}, 1, &BitmapExport::setResolution, 100, 10, 10, 100},
    };
    for (const auto& each : cases) {
        // The record gives no size, so the height 480 and the width 640 expected for boxes without
        // proportions are its defaults, which the setter must leave alone.
        BitmapExport options({.format = 100, .box = each.box, .isProportion = each.proportions});
        (options.*each.set)(each.value);
        EXPECT_EQ(options.record.sizeX, each.width) << each.name;
        EXPECT_EQ(options.record.sizeY, each.height) << each.name;
        EXPECT_EQ(options.record.sizeDPI, each.dpi) << each.name;
    }
}
} // namespace
