/*
 * Makes the asked options consistent and keeps them so while single values change. A new format or
 * depth runs fitDepth and then preferMethod, in this order because the methods on offer depend on
 * the depth. setResolution derives both sides from the box, while setWidth and setHeight limit the
 * sides through follow and derive the resolution from the result.
 */
#include "file_dialogs/export_options.h"

#include <algorithm>

#include "imaging/core/formats.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
constexpr int hundredthsPerInch = 2540; // of a millimetre
} // namespace

BitmapExport::BitmapExport(const tagBMPEXPORTOPTIONS& asked)
    : record(asked) {
    for (int32_t* truth : {&record.isSizeXY, &record.isProportion, &record.grayScale, &record.isSeparateColor,
                           &record.antialiasing, &record.transparent, &record.isbkgndcolor})
        *truth = *truth != 0;
    record.isSizeDPI = !record.isSizeXY;
    record.box = inOrder(record.box);
    if (record.posTab < 0 || record.posTab > 3) record.posTab = 0;
    record.jpegQuality = std::clamp(record.jpegQuality, lowestQuality, highestQuality);
    abilities = abilitiesOf(record.format);
    fitDepth();
    // The asked method is read before preferMethod overwrites it, and returns only if the fitted
    // depth offers it. TIFF with 1 bit keeps FaxCompression, with 8 bits it gets
    // PackedCompression.
    const int wanted = method();
    preferMethod();
    if (offers(wanted)) record.compress = wanted | (record.compress & CompressionSwitches);
    if (record.isSizeDPI)
        setResolution(record.sizeDPI);
    else
        setWidth(record.sizeX);
}

// ---- formats --------------------------------------------------------------------------------------------------------

bool BitmapExport::offersTransparency() const {
    return abilities.transparency == PictureAbilities::Transparency::oneColor;
}

void BitmapExport::setFormat(int format) {
    record.format = format;
    abilities = abilitiesOf(format);
    fitDepth();
    preferMethod();
}

void BitmapExport::setDepth(int bpp) {
    record.bpp = bpp;
    fitDepth();
    preferMethod();
}

void BitmapExport::fitDepth() {
    // An offered depth stays. Otherwise the deepest of 8, 4 and 1 bits is taken, and 24 if none of
    // them is offered: 24 bits become 8 for GIF, 8 bits become 24 for JPEG.
    if (!offersDepth(record.bpp)) {
        const int others[] = {8, 4, 1};
        const auto* found = std::ranges::find_if(others, [this](int bpp) { return offersDepth(bpp); });
        record.bpp = found == std::end(others) ? 24 : *found;
    }
    if (record.bpp != 8) record.grayScale = 0;
    if (!offersTransparency()) record.transparent = 0;
}

// Selects the lossless method with the smallest files, if the format has several methods.
void BitmapExport::preferMethod() {
    constexpr int inOrder[] = {PackedCompression, JpegCompression, RunLengths, NoCompression, FaxCompression};
    const auto* found = std::ranges::find_if(inOrder, [this](int each) { return offers(each); });
    // Clears the old method and keeps only switches that this depth offers, so that the next line
    // can add one method.
    record.compress &= choices(record.bpp) & CompressionSwitches;
    record.compress |= found == std::end(inOrder) ? NoCompression : *found;
}

// ---- size -----------------------------------------------------------------------------------------------------------

void BitmapExport::setResolution(int dpi) {
    // The longer side limits the resolution, so that the proportions are kept.
    const int64_t width = record.box.width(), height = record.box.height();
    const int64_t longest = std::max<int64_t>({width, height, 1});
    // The highest resolution at which the longer side still rounds down to 9999 pixels or fewer.
    // For a side of 100000 this is 25399999 / 100000 = 253, which gives 9960 pixels.
    const int64_t highest =
        std::min<int64_t>(highestResolution, ((largestSide + 1) * int64_t(hundredthsPerInch) - 1) / longest);
    record.sizeDPI = int(std::clamp<int64_t>(dpi, lowestResolution, std::max<int64_t>(highest, lowestResolution)));
    const auto pixels = [&](int64_t length) {
        return int(std::clamp<int64_t>(length * record.sizeDPI / hundredthsPerInch, smallestSide, largestSide));
    };
    record.sizeX = pixels(width);
    record.sizeY = pixels(height);
}

// Limits `side`, and adapts `other` to it if the proportions are to be kept.
void BitmapExport::follow(int32_t& side, LONG length, int32_t& other, LONG otherLength) const {
    side = std::clamp(side, smallestSide, largestSide);
    other = std::clamp(other, smallestSide, largestSide);
    if (!record.isProportion || length <= 0 || otherLength <= 0) return;
    const float scale = float(length) / float(side);
    other = cutHalf(float(otherLength) / scale);
    // The adapted side can exceed the limit, and then it determines the first one. A box of 1000 x
    // 4000 with width 9999 would need height 39996, so the height becomes 9999 and the width 2500.
    if (other > largestSide) {
        other = largestSide;
        side = std::max(smallestSide, cutHalf(float(length) * largestSide / float(otherLength)));
    }
    other = std::max(other, smallestSide);
}

static int resolutionOf(int64_t pixels, LONG length) {
    return int(std::clamp<int64_t>(pixels * hundredthsPerInch / length, BitmapExport::lowestResolution,
                                   BitmapExport::highestResolution));
}

void BitmapExport::setWidth(int pixels) {
    const LONG width = record.box.width(), height = record.box.height();
    record.sizeX = pixels;
    follow(record.sizeX, width, record.sizeY, height);
    // Uses the width after follow, which may have reduced it. A box without width keeps its
    // resolution, as resolutionOf divides by the length.
    if (width > 0) record.sizeDPI = resolutionOf(record.sizeX, width);
}

void BitmapExport::setHeight(int pixels) {
    const LONG width = record.box.width(), height = record.box.height();
    record.sizeY = pixels;
    follow(record.sizeY, height, record.sizeX, width);
    if (height > 0) record.sizeDPI = resolutionOf(record.sizeY, height);
}

// Rows are padded to whole groups of 32 bits: 2480 pixels of 8 bits take 2480 bytes, 10 pixels of
// 1 bit take 4.
int64_t BitmapExport::memory() const { return (int64_t(record.sizeX) * record.bpp + 31) / 32 * 4 * record.sizeY; }
