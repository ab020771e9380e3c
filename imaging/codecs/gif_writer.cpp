/*
 * Writes the header and the shared colour table, then each picture with its comment, records,
 * control block and LZW data, and at the end the texts and the trailer. The GifWriter constructor,
 * put for each frame and finish have to be called in this order, since they write straight to the
 * stream. GifRowWriter does this for a single image, after gifPictureOf has reduced its
 * transparency to one palette index at most.
 */
#include "imaging/codecs/gif_writer.h"

#include <algorithm>
#include <bit>

#include "imaging/codecs/codecs.h"
#include "imaging/codecs/gif_extensions.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/masks.h"
#include "imaging/core/palettes.h"

namespace {
void putWord(ByteStream& to, int value) {
    to.putByte(uint8_t(value));
    to.putByte(uint8_t(value >> 8));
}

// The code size is at least 2, as GIF demands even for pictures of 1 bit. Interlacing only changes
// the order of the rows: 10 rows go out as 0, 8, 4, 2, 6, 1, 3, 5, 7, 9.
void packPicture(ByteStream& to, const GifFrame& frame, const Transfer& transfer) {
    const PixelMemory& pixels = frame.pixels;
    const int bits = frame.codeBits ? frame.codeBits : pixels.bitsPerPixel;
    LzwPacker packer(to, std::max(bits, 2));
    std::vector<uint8_t> row(size_t(pixels.width));
    int done = 0;
    const auto pass = [&](int start, int step) {
        for (int y = start; y < pixels.height; y += step) {
            unpackIndices(pixels.row(y), pixels.bitsPerPixel, pixels.width, row.data());
            packer.put(row);
            transfer.report(done++, pixels.height - 1);
        }
    };
    if (frame.interlaced) {
        pass(0, 8);
        pass(4, 8);
        pass(2, 4);
        pass(1, 2);
    } else {
        pass(0, 1);
    }
    packer.finish();
}

// Writes a single picture without data for animations.
class GifRowWriter final : public StreamWriter {
public:
    void write(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings,
               const Transfer& transfer) const override {
        const ReadLock reading(image);
        if (!reading) throw KxlError::badArgument;
        const GifPicture picture = gifPictureOf(reading);
        const PixelMemory& pixels = *picture.pixels;
        if (pixels.bitsPerPixel > 8) throw KxlError::unsupported;
        // A copy, since position and timing are cleared for a single picture, which fills the
        // screen from its corner.
        AnimFrameExtra extra = reading->animInfo ? *reading->animInfo : AnimFrameExtra();
        extra.left = extra.top = extra.delay = extra.disposal = 0;
        const int transparent = picture.transparentIndex;
        // The transparent index counts too, so that it lies within the table even if no pixel uses
        // it.
        const int bits = colorTableBits(std::max({usedColors(pixels), ownColors(pixels.colors), transparent + 1}));
        const auto white = int(nearestColor(pixels.colors, {255, 255, 255, 0}));
        GifWriter gif(to, {pixels.width, pixels.height}, pixels.colors, bits, white, -1);
        gif.put({.pixels = pixels,
                 .extra = extra,
                 .transparentIndex = transparent,
                 .interlaced = (settings.options & 0x80) != 0},
                GifWriter::still, transfer);
        gif.finish(extra.frameTitle, extra.animationText);
    }

private:
    // The number of colours without those at the end that repeat the first one.
    static int ownColors(std::span<const RGBQUAD> colors) {
        // A palette of 256 entries, of which those from 20 on equal entry 0, gives 20 and hence a
        // table of 32.
        size_t count = colors.size();
        while (count > 1 && colors[count - 1] == colors[0])
            --count;
        return int(count);
    }
};
const GifRowWriter writer;
} // namespace

GifWriter::GifWriter(ByteStream& to, SIZE screen, std::span<const RGBQUAD> colors, int colorBits, int background,
                     int loopCount)
    : to(to) {
    to.write("GIF89a", 6);
    putWord(to, screen.cx);
    putWord(to, screen.cy);
    // A palette of 256 colours with a table of 32 gives 0x80 | 0x70 | 4 = 0xF4.
    to.putByte(uint8_t(0x80 | (colorTableBits(int(colors.size())) - 1) << 4 | (colorBits - 1)));
    to.putByte(uint8_t(background));
    to.putByte(0);
    putColors(colors, colorBits);
    writeGifLoop(to, loopCount);
}

// Fills up with black to exactly 2^bits entries, because readers derive the length of the table
// from the bits.
void GifWriter::putColors(std::span<const RGBQUAD> colors, int bits) {
    for (size_t i = 0; i < size_t(1) << bits; ++i) {
        const RGBQUAD color = i < colors.size() ? colors[i] : RGBQUAD();
        const uint8_t rgb[] = {color.rgbRed, color.rgbGreen, color.rgbBlue};
        to.write(rgb, sizeof rgb);
    }
}

void GifWriter::put(const GifFrame& frame, Timing timing, const Transfer& transfer) {
    writeGifComment(to, frame.extra.comment);
    writeGifRecords(to, frame.extra.records);
    // The control block applies to the next picture, so it comes directly before it. Disposal 3
    // with transparency gives 1 | 3 << 2 = 0x0D.
    if (timing == animated || frame.transparentIndex >= 0) {
        const bool transparent = frame.transparentIndex >= 0;
        to.write("\x21\xF9\4", 3);
        to.putByte(uint8_t(transparent | frame.extra.disposal << 2));
        putWord(to, frame.extra.delay);
        to.putByte(uint8_t(transparent ? frame.transparentIndex : 0));
        to.putByte(0);
    }
    to.putByte(0x2C);
    for (const int value : {frame.extra.left, frame.extra.top, frame.pixels.width, frame.pixels.height})
        putWord(to, value);
    const int bits = colorTableBits(std::max(usedColors(frame.pixels), frame.transparentIndex + 1));
    to.putByte(uint8_t((frame.ownColors ? 0x80 | (bits - 1) : 0) | (frame.interlaced ? 0x40 : 0)));
    if (frame.ownColors) putColors(frame.pixels.colors, bits);
    packPicture(to, frame, transfer);
}

void GifWriter::finish(const std::string& titles, const std::string& animationText) {
    writeGifComment(to, animationText);
    writeGifTitles(to, titles);
    to.putByte(0x3B);
}

// Takes pictures of up to 8 bits that are at least one pixel wide. Index 255 gives 256, which is
// why the result is an int.
int usedColors(const PixelMemory& pixels) {
    uint8_t highest = 0;
    std::vector<uint8_t> row(size_t(pixels.width));
    for (int y = 0; y < pixels.height; ++y) {
        unpackIndices(pixels.row(y), pixels.bitsPerPixel, pixels.width, row.data());
        highest = std::max(highest, *std::ranges::max_element(row));
    }
    return highest + 1;
}

// Counts the bits of the highest index, count - 1: 16 colours need 4 bits, 17 need 5. The lower
// limit serves a single colour, whose index 0 has no bits.
int colorTableBits(int count) { return std::clamp(int(std::bit_width(unsigned(count - 1))), 1, 8); }

GifPicture gifPictureOf(const ReadLock& image) {
    const KblTransparencyEntry& first = image->transparency[0];
    const bool hasIndex = image->transparencyCount > 0 && first.kind == KblTransparencyEntry::index &&
                          first.blue >= 0 && size_t(first.blue) < image.pixels().colors.size();
    if (!hasIndex || image->alphaImage) return {opaquePixels(image), -1};
    // With a single entry no index changes, so the pixels needn't be copied.
    if (image->transparencyCount == 1) return {sharedPixels(image), first.blue};
    // Several transparent colours become one: with indices 3 and 7, the pixels of 7 are changed to
    // 3. This happens in a copy, and the mask is taken before any index changes.
    const Pixels pixels = copyPixels(image.pixels());
    if (!pixels) throw KxlError::outOfMemory;
    const Pixels mask = maskOf(*pixels, {image->transparency.data(), size_t(image->transparencyCount)});
    std::vector<uint8_t> row(size_t(pixels->width)), hidden(row.size());
    for (int y = 0; y < pixels->height; ++y) {
        unpackIndices(pixels->row(y), pixels->bitsPerPixel, pixels->width, row.data());
        unpackIndices(mask->row(y), 1, pixels->width, hidden.data());
        for (size_t x = 0; x < row.size(); ++x)
            if (hidden[x]) row[x] = uint8_t(first.blue);
        packIndices(row.data(), pixels->bitsPerPixel, pixels->width, pixels->row(y));
    }
    return {pixels, first.blue};
}

const StreamWriter& gifWriter() { return writer; }
