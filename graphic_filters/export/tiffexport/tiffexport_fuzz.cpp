// Draws a page from any bytes as a metafile.
#include "graphic_filters/export/tiffexport/tiff_driver.h"
#include "platform/graphics/metafiles/metafile.h"

// Plays the input as a page through the TIFF driver. Bytes that give no metafile are skipped.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::vector<GraphicPage> pages;
    pages.push_back({SetEnhMetaFileBits({data, size}), {0, 0, 400, 300}, 96, {}});
    if (!pages[0].picture) return 0;
    constexpr PixelFormat formats[] = {PixelFormat::BiLevel, PixelFormat::Colors16, PixelFormat::TrueColor};
    // The input's length selects the format: 100 bytes give 100 % 3 = 1, Colors16. TiffWriter
    // applies Group4 just to BiLevel and writes the other formats uncompressed.
    const Profile profile = profileOf(TiffSettings{.pixels = formats[size % std::size(formats)],
                                                   .resolution = ResolutionMode::Own,
                                                   .dotsPerInchX = 20,
                                                   .dotsPerInchY = 20,
                                                   .size = SizeMode::Own,
                                                   .compression = RasterCompression::Group4});
    auto output = OutputFile::create({});
    TiffDriver driver;
    driver.open({{}, *output, profile});
    // The callback reports success for whatever it is given, and the results of both driver calls
    // are ignored.
    driver.takePages(pages, [](std::span<const GraphicPage>) { return 0; });
    return 0;
}
