// Converts images to a depth that a format supports.
#include <algorithm>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/codec.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/masks.h"
#include "imaging/core/pages.h"
#include "imaging/core/saving.h"
#include "imaging/core/true_color.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/transparency.h"

namespace {
// The options that older callers pass for TIFF files. They differ from the values of tagKxlFormatInfo.
enum OldCompression { oldGroup4 = 8, oldJpeg = 16, cmyk = 64 };

// TIFF is decided by the old option values, so this must run before KBLSaveImageEx translates
// them. For other formats the order of the checks counts: without true colours, 24 becomes 8 and 1
// stays 1; with true colours but no palettes, the result is 24 whatever the depth was; and 4
// becomes 8 if only the sixteen colours are lacking.
int depthFor(int format, int options, int depth) {
    if (format == tiffFormat) return options == oldGroup4 ? 1 : options == oldJpeg || options == cmyk ? 24 : depth;
    const uint32_t colors = abilitiesOf(format).colors;
    if (!(colors & PictureAbilities::trueColors)) return std::min(depth, 8);
    if (!(colors & PictureAbilities::palettes)) return 24;
    return depth == 4 && !(colors & PictureAbilities::sixteenColors) ? 8 : depth;
}

// The copy is going to be saved, so it needs the image's Exif data.
OwnedImage withDataOf(HIMAGE image, OwnedImage copy) {
    KblTransferExifData(image, copy.get());
    return copy;
}

using Transparency = PictureAbilities::Transparency;

// Gives a picture without transparency, for targets that can't store it.
OwnedImage visiblePart(HIMAGE image) {
    const ReadLock reading(image);
    if (!reading) throw KxlError::badArgument;
    return createImage(opaquePixels(reading));
}

// Only the Exif data is taken from the original, the colours come from its opaque version. Depths
// above 1 try KBLFineColorConvert first, with 1 << depth colours, which is 256 for 8 bits. If that
// fails, and for 1 bit, convertColors does the work.
OwnedImage convertedTo(HIMAGE original, int depth) {
    constexpr int ordered = 1;
    const OwnedImage visible = visiblePart(original);
    const HIMAGE image = visible.get();
    if (depth > 1) {
        OwnedImage result = createImage(KBLWidth(image), KBLHeight(image), depth);
        if (KBLFineColorConvert(result.get(), image, 0, 1 << depth, ordered, 0, nullptr, 0))
            return withDataOf(original, std::move(result));
    }
    OwnedImage result = convertColors(image, depth, {.dither = Dither::floydSteinberg, .ownPalette = true});
    if (!result) throw lastResult();
    return withDataOf(original, std::move(result));
}

// Pixels with less than half opacity get a palette entry of their own. Returns nothing if there are none, or no others:
// then the picture would be empty.
OwnedImage withOneHiddenColor(HIMAGE page) {
    const ReadLock reading(page);
    const Pixels opacity = opacityOf(*reading);
    if (!opacity) return {};
    const Pixels shown = newPixels(opacity->width, opacity->height, 1);
    bool isAnyHidden = false, isAnyShown = false;
    std::vector<uint8_t> row(size_t(opacity->width));
    for (int y = 0; y < opacity->height; ++y) {
        std::transform(opacity->row(y), opacity->row(y) + opacity->width, row.begin(), [&](uint8_t level) {
            // Level 127 is hidden, 128 is shown.
            const bool isShown = level >= 128;
            (isShown ? isAnyShown : isAnyHidden) = true;
            return uint8_t(isShown);
        });
        // The row has one byte of 0 or 1 for each pixel. Packed, it becomes a row of the one-bit
        // mask, in which 1 means shown.
        packIndices(row.data(), 1, opacity->width, shown->row(y));
    }
    // With an empty result, pageInDepth goes on to lay the picture over a ground instead.
    if (!isAnyHidden || !isAnyShown) return {};
    OwnedImage result = createImage(opacity->width, opacity->height, 8);
    constexpr int floydSteinberg = 2;
    const OwnedImage colors = createImage(trueColor(reading.pixels())), mask = createImage(shown);
    if (!KBLFineColorConvert(result.get(), colors.get(), mask.get(), 256, floydSteinberg, 0, nullptr, 0))
        throw lastResult();
    return result;
}

// The new colours can't represent transparency. It is stored in an alpha image or a transparent palette entry if the
// format supports that; otherwise the picture is laid over white.
OwnedImage pageInDepth(HIMAGE page, int depth, Transparency transparency) {
    // This way gives 8 bits whatever depth was asked for, as the hidden pixels need a palette.
    if (transparency == Transparency::oneColor)
        if (OwnedImage result = withOneHiddenColor(page)) return withDataOf(page, std::move(result));
    // If the opacity is stored beside the colours, these must stay unblended, or it would take
    // effect twice.
    const OwnedImage visible = transparency == Transparency::alpha ? shareImage(page) : visiblePart(page);
    OwnedImage result = createImage(KBLWidth(page), KBLHeight(page), depth);
    // Type 8 needs this structure, with 2 to 256 colours and none of the methods 4, 6, 7 and 8, or
    // KblConvertColors refuses it.
    const tagKblConvertColorsStruct colors{.colors = 256, .method = 2};
    if (!KblConvertColors(visible.get(), result.get(), 0, unsigned(depth), 0, &colors, nullptr, 0)) throw lastResult();
    if (transparency == Transparency::alpha) {
        // The levels are read from the page, not from the converted copy. A page without opacity
        // gets no alpha image.
        const Pixels opacity = opacityOf(*ReadLock(page));
        if (opacity) WriteLock(result.get())->alphaImage = createImage(opacity);
    }
    return withDataOf(page, std::move(result));
}
} // namespace

int KBLSaveImageEx(HIMAGE image, const char* path, int format, int options, int quality, KblYield yield) {
    return kxlExported([&] {
        const int depth = KBLbpp(image), wanted = depthFor(format, options, depth);
        // Only now may the old values be replaced, since depthFor has compared them. Others,
        // including cmyk, are passed on as they are.
        if (format == tiffFormat)
            options = options == oldGroup4 ? tagKxlFormatInfo::group4
                      : options == oldJpeg ? tagKxlFormatInfo::jpeg
                                           : options;
        // An image whose depth already fits is saved directly. The way below would make it opaque
        // first.
        if (wanted == depth) return KBLSaveImage(image, path, format, options, quality, yield);
        const OwnedImage converted = convertedTo(image, wanted);
        return KBLSaveImage(converted.get(), path, format, options, quality, yield);
    });
}

// Unlike depthFor, this doesn't look at the depth of the pages: a 1-bit page is also converted to
// 24 bits if the format has true colours, and to 8 if not. An image without pages gives an empty
// result.
HIMAGE KblConvertImageToProperDepth(HIMAGE image, tagKxlFormatInfo info) {
    return kxlExported([&]() -> HIMAGE {
        const PictureAbilities abilities = abilitiesOf(info.format);
        const int depth = abilities.colors & PictureAbilities::trueColors ? 24 : 8;
        OwnedImage result;
        for (int page = 1; page <= KblGetPageCount(image); ++page) {
            OwnedImage converted = pageInDepth(KblGetPage(image, page), depth, abilities.transparency);
            if (!result) {
                result = std::move(converted);
            } else {
                // Pages count from 1, and the first one has become the result itself. So page - 1
                // is the number of pages that the result has already: 1 when page 2 is added.
                if (!KblAddPage(result.get(), converted.get(), page - 1)) throw KxlError::failed;
                // From here on the page belongs to the result. Releasing it before the check would
                // leak it on failure.
                converted.release();
            }
        }
        return result.release();
    });
}
