// Exports a page as a bitmap.
#include <algorithm>

#include "common/drawing/colors.h"
#include "drawing/plugins/file_dialog_calls.h"
#include "drawing/render/page_export.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/picture_tools.h"
#include "platform/base/numbers.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
// Turns a page into a bitmap file. The options come from a dialog if the request has an owner
// window, and from the size of the page otherwise. The page is then drawn in 24 bits, brought to
// the wanted depth by one of three conversions if needed, and saved with its resolution. Failures
// travel as a Result, except in the conversions, which return an empty image.
constexpr double unitsPerInch = 25400;
// A unit is a thousandth of a millimetre, as 25,400 make an inch; the dialog gets hundredths.
constexpr int unitsPerHundredth = 10; // hundredths of a millimetre

struct DeleteHeader {
    void operator()(tagKblImageHeader* header) const { KblDeleteImageHeader(header); }
};
using ImageHeader = std::unique_ptr<tagKblImageHeader, DeleteHeader>;

// The size of the page on a screen.
tagBMPEXPORTOPTIONS usualOptions(const PageExport& wanted) {
    constexpr int dotsPerInch = 96, mostPixels = 30'000;
    const auto pixels = [=](int length) {
        // Computed as double, because int would overflow from about 22 million units on. A page
        // 25,400 units wide gets 96 pixels; an empty one still gets 1, so that there is an image
        // to create.
        return std::clamp(cutHalf(std::abs(double(length)) * dotsPerInch / unitsPerInch), 1, mostPixels);
    };
    tagBMPEXPORTOPTIONS options{.path = wanted.path, .antialiasing = true};
    options.format = KBLGetFormatFileNDA(wanted.path.c_str());
    options.sizeX = pixels(wanted.source.width());
    options.sizeY = pixels(wanted.source.height());
    options.compress = options.jpegQuality = 0; // 0 selects the defaults of the format
    return options;
}

Result<tagBMPEXPORTOPTIONS> askForOptions(const PageExport& wanted) {
    const RECT& page = wanted.source;
    tagBMPEXPORTOPTIONS options;
    const int answer = FileDlgDoExportBmpDialog(
        wanted.request.owner, wanted.path.c_str(), page.left / unitsPerHundredth, page.top / unitsPerHundredth,
        page.right / unitsPerHundredth, page.bottom / unitsPerHundredth, &options);
    if (answer != IDOK) return gaveUp();
    return options;
}

// Returns a picture with transparent holes: an additional palette entry stands for uncovered parts of the page.
OwnedImage withHoles(const PageExport& wanted, HIMAGE page, const tagBMPEXPORTOPTIONS& options) {
    // Drawing the page again into a mask of 1 bit tells white objects from bare paper, which look
    // alike in the finished picture.
    const OwnedImage covered(KBLCreateImage(options.sizeX, options.sizeY, 1));
    OwnedImage made(KBLCreateImage(options.sizeX, options.sizeY, 8));
    const RECT all = {0, 0, options.sizeX, options.sizeY};
    // The order matters: && stops at the first failure, and the mask must be drawn and inverted
    // before the colours are converted with it. 1 << bpp is the number of colours, 16 for 4 bits.
    const bool isDone =
        covered && made &&
        wanted.document.DrawPageToBitmaps(nullptr, KBLGetBitmap(covered.get()), all,
                                          wanted.drawing(wanted.request.page)) == S_OK &&
        KBLInvert(covered.get()) && // the mask is black where the page is covered
        KBLFineColorConvert(made.get(), page, covered.get(), 1 << options.bpp, options.dithering, 0, nullptr, 0);
    return isDone ? std::move(made) : OwnedImage();
}

// Computes a palette for this page. White remains exactly white.
OwnedImage withOwnPalette(HIMAGE page, const tagBMPEXPORTOPTIONS& options) {
    // Codes that KblQuantize expects: the options 0, 1 and 2 become 0, 5 and 2. Other values are
    // clamped below, so they can't reach beyond the table.
    constexpr unsigned char plain = 0, pattern = 5, floydSteinberg = 2;
    constexpr unsigned char ditherings[] = {plain, pattern, floydSteinberg};
    OwnedImage made(KBLCreateImage(options.sizeX, options.sizeY, options.bpp));
    const ImageHeader from(KblCreateImageHeader(page)), to(KblCreateImageHeader(made.get()));
    const unsigned char dithering = ditherings[std::clamp(options.dithering, 0, 2)];
    const bool isDone =
        from && to && KblQuantize(from.get(), to.get(), unsigned(options.bpp), 0, dithering, 0, nullptr, 0);
    return isDone ? std::move(made) : OwnedImage();
}

// The first matching case wins. True colour stays as it is, even if transparency was chosen; holes
// in a GIF come before a palette of its own, and grey pictures go to convertColors.
OwnedImage inColors(const PageExport& wanted, OwnedImage page, const tagBMPEXPORTOPTIONS& options) {
    constexpr int trueColor = 24;
    if (options.bpp == trueColor) return page;
    if (options.transparent && options.format == gifFormat) return withHoles(wanted, page.get(), options);
    if (options.ditherPalette && !options.grayScale) return withOwnPalette(page.get(), options);
    return convertColors(page.get(), options.bpp,
                         {.dither = Dither(options.dithering), .grey = options.grayScale != 0});
}
} // namespace

Result<void> exportPicture(const PageExport& wanted) {
    const auto options = wanted.request.owner ? askForOptions(wanted) : usualOptions(wanted);
    if (!options) return options.error();
    OwnedImage page(KBLCreateImage(options->sizeX, options->sizeY, 24));
    if (!page) return errorOf(E_OUTOFMEMORY);
    // withHoles asks for a request of its own, so progress, quality and background set here don't
    // affect its mask.
    DrawRequest request = wanted.drawing(wanted.request.page);
    request.progress = wanted.request.progress;
    request.device.quality = options->antialiasing ? DrawDevice::smooth : DrawDevice::normal;
    // The request points to this colour, so it must live until the page is drawn.
    const tagCOLORDATALITE ground =
        options->isbkgndcolor ? tagCOLORDATALITE{0, options->bkgndcolor, 0} : *wanted.data.GetPaperColor();
    request.background = &ground;
    const HRESULT drawn = wanted.document.DrawPageToBitmaps(KBLGetBitmap(page.get()), nullptr,
                                                            {0, 0, options->sizeX, options->sizeY}, request);
    if (drawn != S_OK) return errorOf(drawn);
    const OwnedImage picture = inColors(wanted, std::move(page), *options);
    if (!picture) return errorOf(E_OUTOFMEMORY);
    // Dots per inch from the real width: 794 pixels for 210,000 units give about 96.
    KblSetResolution(picture.get(), options->sizeX * unitsPerInch / wanted.source.width());
    const bool isSaved = KBLSaveImageEx(picture.get(), options->path.c_str(), options->format, options->compress,
                                        options->jpegQuality, nullptr);
    return isSaved ? Result<void>() : errorOf(E_FAIL);
}
