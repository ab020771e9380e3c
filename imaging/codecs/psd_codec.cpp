// Reads the merged picture of Photoshop files, with its colour profile, resolution and texts.
#include <algorithm>
#include <cstring>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/codecs.h"
#include "imaging/codecs/color_profile.h"
#include "imaging/codecs/color_spaces.h"
#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/photoshop_resources.h"
#include "imaging/core/formats.h"
#include "imaging/core/palettes.h"
#include "imaging/core/special_data.h"
#include "imaging/core/texts.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"

using namespace KXL5Res_ids;

namespace {
// The values are the mode numbers in the file, which the constructor of PsdHeader looks up in
// `modes`. Hence the gap before 7; duotone is 8 and lab is 9.
enum Mode { bitmap, grey, indexed, rgb, cmyk, multichannel = 7, duotone, lab };

struct ModeRow {
    // `channels` is the minimum in the file, `depth` that of the image, `colorMode` as in tagKxlFormatInfo.
    int mode, channels, depth, colorMode;
};
using Info = tagKxlFormatInfo;
// Channels beyond the minimum are accepted but not read: an RGB file with 4 channels gives a
// picture of the first 3.
constexpr ModeRow modes[] = {{bitmap, 1, 1, Info::unknownColors}, {grey, 1, 8, Info::grey},
                             {indexed, 1, 8, Info::palette},      {rgb, 3, 24, Info::rgb},
                             {cmyk, 4, 24, Info::cmyk},           {multichannel, 3, 24, Info::unknownColors},
                             {duotone, 1, 8, Info::grey},         {lab, 3, 24, Info::lab}};

// The constructor reads the sections in the order of the file and leaves the stream at the row
// lengths or the rows themselves. ChannelRows continues from there, so nothing else may move the
// stream in between.
struct PsdHeader {
    int channels = 0, bits = 0;
    uint32_t width = 0, height = 0;
    ModeRow mode{};
    bool packed = false;
    std::vector<uint8_t> colors; // the palette of an indexed picture: 256 reds, 256 greens, 256 blues
    std::vector<uint8_t> resources;

    explicit PsdHeader(ByteStream& from); // moves the stream to the picture's data
    // Bytes in an unpacked row of one channel: 13 pixels take 2 bytes at 1 bit, 13 at 8 bits and
    // 26 at 16 bits.
    size_t rowBytes() const { return bits == 1 ? (size_t(width) + 7) / 8 : size_t(width) * size_t(bits) / 8; }
};

// `bytes` must be 2 or 4, as in the calls below. PSD files store the highest byte first.
uint32_t readNumber(ByteStream& from, size_t bytes) {
    uint8_t data[4];
    from.readExactly(data, bytes);
    ByteReader reader({data, bytes}, true);
    return bytes == 4 ? reader.u32() : reader.u16();
}

PsdHeader::PsdHeader(ByteStream& from) {
    uint8_t head[26];
    from.seek(0);
    from.readExactly(head, sizeof head);
    ByteReader reader(head, true);
    if (reader.text(4) != "8BPS" || reader.u16() != 1) throw KxlError::wrongFormat;
    reader.skip(6);
    channels = reader.u16();
    height = reader.u32();
    width = reader.u32();
    bits = reader.u16();
    const int modeNumber = reader.u16();
    if (bits != 1 && bits != 8 && bits != 16) throw KxlError::damaged;
    const auto found = std::ranges::find(modes, modeNumber, &ModeRow::mode);
    if (found == std::end(modes)) throw KxlError::unsupported;
    mode = *found;
    // Bitmaps need 1 bit and indexed pictures 8. All other modes take 8 or 16, since other depths
    // were refused above.
    const bool depthFits = mode.mode == bitmap ? bits == 1 : mode.mode == indexed ? bits == 8 : bits > 1;
    if (!depthFits || channels < mode.channels) throw KxlError::unsupported;
    if (width == 0 || height == 0) throw KxlError::damaged;

    const uint32_t modeData = readNumber(from, 4);
    // Only indexed pictures have a palette here. The data of other modes, such as the inks of
    // duotones, is skipped, so duotones appear as greys.
    if (mode.mode == indexed && modeData > 0) {
        colors.resize(768);
        from.readExactly(colors.data(), colors.size());
        if (modeData > colors.size()) from.skip(int64_t(modeData - colors.size()));
    } else {
        from.skip(modeData);
    }
    resources = from.readBlock(readNumber(from, 4));
    from.skip(readNumber(from, 4)); // layers
    // 0 means plain rows and 1 means rows packed with PackBits; other methods are refused.
    const uint32_t compression = readNumber(from, 2);
    if (compression > 1) throw KxlError::unsupported;
    packed = compression == 1;
}

// Dots per inch, whatever unit the file names for showing them.
Resolution resolutionOf(const PsdHeader& psd) {
    constexpr uint16_t resolutionId = 0x03ED;
    // 72 dots per inch are stored as 72 * 65536 = 4718592.
    constexpr double one = 65536; // both numbers are fixed-point
    for (const PhotoshopResource& resource : resourcesIn(asText(psd.resources))) {
        if (resource.id != resolutionId) continue;
        ByteReader reader(asBytes(resource.data), true);
        const uint32_t x = reader.u32();
        reader.skip(4); // units
        const uint32_t y = reader.u32();
        // One check after all reads is enough. A resource that is too short is passed over, and
        // without a usable one the result is a default Resolution.
        if (!reader.failed()) return {Resolution::inch, x / one, y / one};
    }
    return {};
}

// Like other formats, keeps the profile in any case, and the texts on request.
void keepResources(const PsdHeader& psd, bool withTexts, KblImageRecord& image) {
    constexpr std::pair<uint16_t, uint32_t> kept[] = {
        {0x040F, profileTag}, {0x0424, packetTag}, {recordsId, recordsTag}, {0x0422, cameraChunk}};
    // Resources that are not in the table are dropped. Without `withTexts`, only the profile
    // passes.
    for (const PhotoshopResource& resource : resourcesIn(asText(psd.resources)))
        for (const auto& [id, tag] : kept)
            if (resource.id == id && (withTexts || tag == profileTag))
                keepSpecialData(image, psdFormat, tag, asBytes(resource.data));
}

// Reads the rows of one channel after the other and converts them to 8 bits per pixel, except for rows of 1 bit.
class ChannelRows {
public:
    // In packed files, a table with 2 bytes for each row of every channel precedes the rows: 3
    // channels of 400 rows take 2400 bytes. It must be read whole, including the channels that
    // nobody asks for, to reach the first row.
    ChannelRows(ByteStream& from, const PsdHeader& psd)
        : from(from)
        , psd(psd)
        , row(psd.rowBytes())
        , lengths(psd.packed ? from.readBlock(size_t(psd.channels) * psd.height * 2) : std::vector<uint8_t>()) {
        // With the full length ensured here, unpack() can read the table without checks, as long
        // as next() isn't called more often than the file has rows.
        if (psd.packed && lengths.size() != size_t(psd.channels) * psd.height * 2) throw KxlError::read;
    }

    // Returns the next row in the order of the file. The span refers to the `row` buffer, so it is
    // only valid until the next call.
    std::span<const uint8_t> next() {
        if (psd.packed)
            unpack();
        else
            from.readExactly(row.data(), row.size());
        if (psd.bits < 16) return row;
        // This works in place, from left to right, because no byte is overwritten before it has
        // been read: x is never beyond 2 * x.
        for (size_t x = 0; x < psd.width; ++x)
            row[x] = row[2 * x]; // uses the high byte, which comes first
        return std::span(row).first(psd.width);
    }

private:
    void unpack() {
        const size_t length = size_t(lengths[at] << 8 | lengths[at + 1]);
        at += 2;
        // Packed rows are normally little longer than plain ones, so a length beyond this limit is
        // taken for damage before anything is read.
        if (length > 2 * row.size() + 2) throw KxlError::damaged;
        packed.resize(length);
        from.readExactly(packed.data(), length);
        // If the packed data ends early, the rest of the row is zero and not a remnant of the
        // previous row.
        std::ranges::fill(row, 0);
        UnpackBitsRow(packed, row);
    }

    // Expands PackBits data and never writes beyond `out`. The code 2 copies the next 3 bytes; the
    // code 0xFE, which is -2, repeats the next byte 3 times; -128 does nothing.
    static void UnpackBitsRow(std::span<const uint8_t> packed, std::span<uint8_t> out) {
        size_t at = 0, filled = 0;
        while (at < packed.size() && filled < out.size()) {
            const int code = int8_t(packed[at++]);
            if (code == -128) continue;
            const size_t room = out.size() - filled, left = packed.size() - at;
            size_t count = code >= 0 ? size_t(code) + 1 : size_t(1 - code);
            if (code >= 0) {
                // Copies no more than the row can take and the data still has. `at` may then pass
                // the end of the data, which ends the loop.
                const size_t part = std::min({count, room, left});
                std::copy_n(packed.data() + at, part, out.data() + filled);
                at += count;
                filled += part;
            } else if (left > 0) {
                count = std::min(count, room);
                std::fill_n(out.data() + filled, count, packed[at++]);
                filled += count;
            }
        }
    }

    ByteStream& from;
    const PsdHeader& psd;
    std::vector<uint8_t> row, packed;
    const std::vector<uint8_t> lengths;
    // Position in `lengths`. It only moves forward, so rows can't be skipped or read again.
    size_t at = 0;
};

// Joins a colour ink with black. Both at 255 give 255, which is white; full black ink with no
// colour ink gives 255 * 0.75 - 127 = 64, and sums below 170 end at 0.
uint8_t lightOfPsdInks(int color, int black) {
    return uint8_t(std::clamp(int((color + black) * 0.75 - 127), 0, 255)); // 255 is no ink
}

// Expects lightness in byte 2, a in byte 1 and b in byte 0, where readPixels() puts the first
// three channels. Both a and b are stored with 128 as their zero.
void labRow(uint8_t* pixel, int width) {
    for (int x = 0; x < width; ++x, pixel += 3) {
        const RGBQUAD color = labToRgb(pixel[2], pixel[1] - 128, pixel[0] - 128);
        pixel[0] = color.rgbBlue;
        pixel[1] = color.rgbGreen;
        pixel[2] = color.rgbRed;
    }
}

Pixels readPixels(ByteStream& from, const PsdHeader& psd, const Transfer& transfer) {
    const Pixels pixels = pixelsFor(from, psd.width, psd.height, psd.mode.depth);
    // A set bit is black in bitmaps, so white comes first.
    if (psd.mode.mode == bitmap)
        pixels->colors = {{255, 255, 255, 0}, {0, 0, 0, 0}};
    else if (psd.mode.depth == 8)
        setGreyRamp(*pixels);
    // The file's palette has all reds, then all greens, then all blues, while an entry here begins
    // with blue. Without a palette in the file this does nothing, and the grey ramp stays.
    for (size_t i = 0; i < psd.colors.size() / 3; ++i)
        pixels->colors[i] = {psd.colors[512 + i], psd.colors[256 + i], psd.colors[i], 0};

    ChannelRows rows(from, psd);
    const int channels = psd.mode.channels;
    for (int channel = 0; channel < channels; ++channel)
        for (int y = 0; y < pixels->height; ++y) {
            const std::span<const uint8_t> row = rows.next();
            uint8_t* out = pixels->row(y);
            // Channel 0 goes to byte 2 of each pixel and channel 2 to byte 0, since pixels are
            // stored blue first. The fourth channel of CMYK is black: it is joined with the three
            // inks already in the row, so it must come after them.
            if (psd.mode.depth < 24)
                std::ranges::copy(row, out);
            else if (channel < 3)
                for (size_t x = 0; x < row.size(); ++x)
                    out[3 * x + 2 - size_t(channel)] = row[x];
            else
                for (size_t i = 0; i < 3 * row.size(); ++i)
                    out[i] = lightOfPsdInks(out[i], row[i / 3]);
            // The conversion needs all three values of a pixel, and they are complete only after
            // the third channel.
            if (psd.mode.mode == lab && channel == 2) labRow(out, pixels->width);
            transfer.report(channel * pixels->height + y, channels * pixels->height - 1);
        }
    return pixels;
}

// Has no state: each call parses the header anew, so one constant object can serve all calls.
class PsdReader final : public RowCodec, public StreamReader {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        const PsdHeader psd(from);
        header.description = resourceText(psd.packed ? HeldRle8Bits : HeldUncompressed);
        // The file's sizes are unsigned, so larger ones are limited to what an int can hold.
        header.width = int(std::min<uint32_t>(psd.width, INT32_MAX));
        header.height = int(std::min<uint32_t>(psd.height, INT32_MAX));
        // Counts all channels in the file: 4 channels of 16 bits give 64, though the image itself
        // has at most 24.
        header.bpp = psd.bits * psd.channels;
        header.fileSize = from.size();
        const Resolution resolution = resolutionOf(psd);
        header.xDpi = int(resolution.x + 0.5);
        header.yDpi = int(resolution.y + 0.5);
        for (size_t i = 0; i < 256; ++i)
            header.palette[i] = {BYTE(i), BYTE(i), BYTE(i), 0};
    }

    void read(ByteStream& from, KblLoadRequest& request, const Transfer& transfer) const override {
        const PsdHeader psd(from);
        request.format = psdFormat;
        request.options = psd.packed ? 2 : 1;
        request.colorMode = psd.mode.colorMode;
        request.width = int(std::min<uint32_t>(psd.width, INT32_MAX));
        request.height = int(std::min<uint32_t>(psd.height, INT32_MAX));
        request.bpp = psd.bits * psd.channels;
        request.count = 1;
        request.resolution = resolutionOf(psd);
        // Everything above comes from the header, so a caller who wants no pixels still gets size,
        // format and resolution without reading the rows.
        if (!request.wants(requestImage | requestPreview)) return;
        request.image = createImage(readPixels(from, psd, transfer));
        // The resources were read along with the header, but they can only be attached once the
        // image exists.
        keepResources(psd, request.wants(requestMarkers), *WriteLock(request.image.get()));
    }
};
const PsdReader reader;
} // namespace

FormatCodec psdCodec() {
    // The codec keeps pointers to `reader`, which is static and so outlives every copy of it.
    return {.id = psdFormat, .names = {{".psd", PhotoshopPicture}}, .rows = &reader, .reader = &reader};
}
