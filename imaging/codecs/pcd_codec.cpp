/*
 * Reads Photo CD pictures, which hold the same picture in several sizes. The steps share their
 * state through the header: in pcdResolution, bit n stands for size n. readInfo() turns the
 * caller's request into such bits, choose() reduces several of them to one and sets the matching
 * dimensions and depth, and readRows() decodes that size. After a request for all sizes, choose()
 * must run before readRows(), or the dimensions may not fit the size that is decoded.
 */
#include <algorithm>
#include <bit>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/codecs.h"
#include "imaging/codecs/pcd_dialog.h"
#include "imaging/codecs/pcd_picture.h"
#include "imaging/effects/colors/depths.h"

using namespace KXL5Res_ids;

namespace {
constexpr int greyFlag = 64;

// Returns the lowest size that is set, or the base size if there is none.
int resolutionOf(int request) {
    // Bits 2 and 4 together (binary 10100) give 2.
    const int bits = request & 0xFF;
    return bits ? std::countr_zero(unsigned(bits)) : PcdFile::base;
}

class PcdCodec final : public RowCodec {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        const PcdFile file(from);
        int resolution = PcdFile::base;
        if (header.pcdResolution == KblCodecHeader::allPcdSizes) {
            header.pcdResolution = file.resolutions();
        } else if (header.pcdResolution == KblCodecHeader::smallestPcdSize) {
            resolution = PcdFile::smallest;
            header.pcdResolution = 1 << resolution;
        } else {
            header.pcdResolution = 1 << PcdFile::base;
        }
        // If all sizes were requested, these are still the dimensions of the base size; choose()
        // needs them to tell whether the picture is upright.
        const SIZE size = file.sizeOf(resolution);
        header.description = "Photo YCC format";
        header.width = size.cx;
        header.height = size.cy;
        header.bpp = 24;
        header.fileSize = from.size();
    }

    void choose(HWND parent, KblCodecHeader& header) const override {
        PcdChoice choice{.resolutions = header.pcdResolution & 0xFF, .upright = header.width < header.height};
        if (std::popcount(unsigned(choice.resolutions)) < 2) return;
        choice.resolutions = 1 << PcdFile::base;
        if (parent) { // without a parent, no dialog is shown
            choice.resolutions = header.pcdResolution & 0xFF;
            ChoosePcdResolution(parent, choice);
        }
        const int resolution = resolutionOf(choice.resolutions);
        header.pcdResolution = 1 << resolution;
        header.width = (choice.upright ? 64 : 96) << resolution;
        header.height = (choice.upright ? 96 : 64) << resolution;
        // Depth 9 stands for grey levels: these also take 8 bits per pixel, so only the flag tells
        // readRows() to make them instead of a colour palette.
        header.bpp = choice.depth == 24 ? 24 : 8;
        header.flags = choice.depth == 9 ? greyFlag : 0;
    }

    void readRows(ByteStream& from, KblCodecHeader& header, RowSink& rows) const override {
        const PcdFile file(from);
        const int resolution = resolutionOf(header.pcdResolution);
        if (resolution < PcdFile::smallest || resolution > file.highest) throw KxlError::badArgument;
        OwnedImage image = createImage(readPcdPicture(from, file, resolution, Transfer(Transfer::load)));
        if (rows.depth() == 8) {
            image =
                convertColors(image.get(), 8,
                              {.dither = Dither::floydSteinberg, .ownPalette = true, .grey = header.flags == greyFlag});
            if (!image) throw KxlError::outOfMemory;
        }
        const ReadLock reading(image.get());
        const PixelMemory& pixels = reading.pixels();
        // The rows were announced with the header's dimensions, so a picture of another size must
        // not be passed on.
        if (pixels.width != header.width || pixels.height != header.height) throw KxlError::badArgument;
        for (int y = 0; y < pixels.height; ++y)
            rows.put(pixels.row(y), y);
        // The palette results from the conversion and isn't known before the rows; latePalette
        // reports this. Pictures with 24 bits have no palette.
        std::ranges::copy(pixels.colors, header.palette.begin());
        header.latePalette = !pixels.colors.empty();
    }
};
const PcdCodec codec;
} // namespace

FormatCodec pcdCodec() { return {.id = pcdFormat, .names = {{".pcd", FormatPhotoCdPicture}}, .rows = &codec}; }
