/*
 * Reads GIF files and describes the format for the table of codecs. GifReader goes through the
 * stream once: findFrame() collects extensions until a picture begins, then next() unpacks it or
 * skipNext() passes over it. Data from extensions wait in extra, data and transparentIndex until
 * the next picture takes them, so these must be cleared after each one. GifStreamReader answers
 * requests with this and chains the frames. Finally finish() distributes what is only known at the
 * end of the file.
 */
#include "imaging/codecs/gif_reader.h"

#include "KXL5Res_formats_ids.h"
#include "imaging/core/formats.h"

#include <algorithm>
#include <cstring>

#include "imaging/codecs/codecs.h"
#include "imaging/core/index_rows.h"
#include "imaging/core/masks.h"
#include "imaging/core/texts.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"

using namespace KXL5Res_ids;

namespace {
// The order in which the rows of a picture are stored.
class RowOrder {
public:
    RowOrder(int height, bool interlaced)
        : height(height)
        , pass(interlaced ? 0 : 4) {}
    int row() const { return y; }
    void next() {
        static constexpr int starts[] = {0, 4, 2, 1, 0}, steps[] = {8, 8, 4, 2, 1};
        y += steps[pass];
        // Low pictures have no rows in some passes, hence a loop. With 5 rows the order is 0, 4,
        // 2, 1, 3. After the last row, row() is at least the height, which unpackPicture() uses as
        // the sign of completion.
        while (y >= height && pass < 3)
            y = starts[++pass];
    }

private:
    const int height;
    int pass, y = 0;
};

// Returns false if the data end early.
bool unpackPicture(GifBlocks& blocks, int codeSize, bool interlaced, PixelMemory& pixels) {
    std::vector<uint8_t> row(size_t(pixels.width));
    size_t filled = 0;
    RowOrder order(pixels.height, interlaced);
    const auto store = [&] {
        packIndices(row.data(), pixels.bitsPerPixel, pixels.width, pixels.row(order.row()));
        order.next();
        filled = 0;
    };
    // The result is ignored on purpose, since only the number of stored rows decides whether
    // something is missing.
    unpackLzw(blocks, codeSize, [&](std::span<const uint8_t> text) {
        while (!text.empty() && order.row() < pixels.height) {
            // The strings of the codes don't care about rows: one can end a row and start the next
            // ones.
            const size_t part = std::min(text.size(), row.size() - filled);
            std::copy_n(text.begin(), part, row.begin() + ptrdiff_t(filled));
            text = text.subspan(part);
            filled += part;
            if (filled == row.size()) store();
        }
        // Ends the unpacking as soon as the picture is full. next() skips the codes that may
        // follow.
        return order.row() < pixels.height;
    });
    return order.row() >= pixels.height;
}

class GifStreamReader final : public RowCodec, public StreamReader {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override {
        char signature[6];
        from.seek(0);
        if (from.read(signature, sizeof signature) != sizeof signature) throw KxlError::wrongFormat;
        // Without records, as the header doesn't need them.
        GifReader gif(from, false);
        header.imageCount = 0;
        while (gif.skipNext())
            if (header.imageCount++ == 0) {
                header.width = gif.frame().width;
                header.height = gif.frame().height;
                header.bpp = gif.frame().colorBits;
                header.description.assign(signature, sizeof signature);
                header.description.append(" ").append(
                    resourceText(gif.frame().interlaced ? GifInterlaced : GifNotInterlaced));
                if (gif.frame().transparent) header.description.append(", ").append(resourceText(HeldTransparent));
            }
        header.fileSize = from.size();
    }

    void read(ByteStream& from, KblLoadRequest& request, const Transfer& transfer) const override {
        GifReader gif(from, request.wants(requestAnimation));
        request.format = gifFormat;
        request.width = gif.screenWidth();
        request.height = gif.screenHeight();
        request.resolution = {};
        request.count = 0;
        if (!request.wants(requestImage | requestPreview)) {
            if (!request.wants(requestInfo | requestCount)) return;
            // Counting passes over the compressed data without unpacking them. The first picture
            // replaces the size of the screen in the request.
            while (gif.skipNext())
                if (request.count++ == 0) describe(gif.frame(), request);
            return;
        }
        const bool onlyOne = request.wants(requestIndex);
        // Frames before the wanted one aren't unpacked either. If the index is behind the last
        // frame, no image is found and the read error below is thrown.
        for (int i = 0; onlyOne && i < request.index; ++i)
            gif.skipNext();
        HIMAGE last = 0;
        while (OwnedImage frame = nextFrame(gif, request)) {
            // The handle is needed as last after the frame itself has been moved away.
            const HIMAGE handle = frame.get();
            if (gif.hasLostRows()) request.formatFlags |= tagKxlFormatInfo::incomplete;
            if (request.count++ == 0) {
                describe(gif.frame(), request);
                request.image = std::move(frame);
            } else {
                // The request owns the first frame, and each frame owns the one after it.
                linkFrame(request.image.get(), last, std::move(frame));
            }
            if (onlyOne) return;
            last = handle;
            // The position is reported in thousandths. The lower limit of 1 prevents a division by
            // zero.
            transfer.report(int(std::min<uint64_t>(from.position() * 1000 / std::max<uint64_t>(from.size(), 1), 1000)),
                            1000);
        }
        if (!request.image) throw KxlError::read;
        // Must come after the last frame, because titles, loop count and comments can also be
        // stored behind the pictures.
        gif.finish(request.image.get());
    }

private:
    // After damage, the frames so far are kept.
    static OwnedImage nextFrame(GifReader& gif, const KblLoadRequest& request) {
        OwnedImage frame;
        const KxlError error = errorOf([&] { frame = gif.next(); });
        // Lack of memory is always reported. Other errors are only reported if there is no picture
        // yet; otherwise the empty frame ends the loop in read().
        if (error == KxlError::outOfMemory || (error != KxlError::none && !request.image)) throw error;
        if (frame && !request.wants(requestTransparency)) {
            const WriteLock writing(frame.get());
            whiten(writing.pixels(), {writing->transparency.data(), size_t(writing->transparencyCount)});
        }
        return frame;
    }

    static void describe(const GifReader::Frame& frame, KblLoadRequest& request) {
        request.width = frame.width;
        request.height = frame.height;
        request.bpp = frame.colorBits;
        request.options = frame.interlaced ? 8 : 4;
        request.colorMode = tagKxlFormatInfo::palette;
    }
};
const GifStreamReader reader;
} // namespace

GifReader::GifReader(ByteStream& from, bool withRecords)
    : from(from)
    , withRecords(withRecords) {
    uint8_t head[13];
    from.seek(0);
    // Only the first three letters are compared, so the version doesn't matter.
    if (from.read(head, sizeof head) != sizeof head || std::memcmp(head, "GIF", 3) != 0) throw KxlError::wrongFormat;
    screen.screenWidth = head[6] | head[7] << 8;
    screen.screenHeight = head[8] | head[9] << 8;
    // Three bits hold the size of the table: 7 means 8 bits, or 256 colors.
    globalBits = (head[10] & 7) + 1;
    // Gives index 1 a color in files without a global table. If there is one, it replaces this.
    globalColors[1] = {255, 255, 255, 0};
    if (head[10] & 0x80) globalColors = readColors(globalBits);
}

std::array<RGBQUAD, 256> GifReader::readColors(int bits) {
    uint8_t table[768];
    const size_t count = size_t(1) << bits;
    from.readExactly(table, count * 3);
    std::array<RGBQUAD, 256> colors;
    for (size_t i = 0; i < colors.size(); ++i) {
        // Indices behind the table get its first color. With 4 colors stored, 4 to 255 look like
        // index 0.
        const uint8_t* rgb = table + (i < count ? i * 3 : 0);
        colors[i] = {rgb[2], rgb[1], rgb[0], 0};
    }
    return colors;
}

// Reads everything up to the data of the next picture. Unknown blocks are treated as the end of the file.
bool GifReader::findFrame() {
    for (;;) {
        const int introducer = from.getByte();
        // Bytes of 0xFF between blocks are passed over.
        if (introducer == 0xFF) continue;
        if (introducer == 0x21) {
            readExtension();
            continue;
        }
        uint8_t head[9];
        if (introducer != 0x2C || from.read(head, sizeof head) != sizeof head) return false;
        ByteReader reader(head);
        current.left = reader.u16();
        current.top = reader.u16();
        current.width = reader.u16();
        current.height = reader.u16();
        const int flags = reader.u8();
        current.interlaced = flags & 0x40;
        // The index comes from a control extension before this picture. It is cleared after each
        // picture, so it doesn't apply to later ones.
        current.transparent = transparentIndex >= 0;
        // A picture with its own table uses that one, others the global one.
        current.colorBits = flags & 0x80 ? (flags & 7) + 1 : globalBits;
        colors = flags & 0x80 ? readColors(current.colorBits) : globalColors;
        return true;
    }
}

bool GifReader::skipNext() {
    if (!findFrame()) return false;
    // Extensions belong to the picture behind them, so they are dropped together with a skipped
    // one.
    extra = {};
    transparentIndex = -1;
    from.getByte(); // the code size
    GifBlocks(from).skip();
    return true;
}

void GifReader::readExtension() {
    const int label = from.getByte();
    GifBlocks blocks(from);
    if (label == gifControl) {
        const auto control = blocks.block();
        if (control.size() >= 4) {
            // For example, 0x09 as the first byte means disposal 2 and a transparent index.
            extra.disposal = control[0] >> 2 & 7;
            extra.delay = control[1] | control[2] << 8;
            transparentIndex = control[0] & 1 ? control[3] : -1;
        }
    } else if (label == gifComment) {
        const std::string text = readGifText(blocks);
        // Several comments before the same picture are joined with an empty line between them.
        extra.comment += extra.comment.empty() ? text : "\r\n\r\n" + text;
    } else if (label == gifApplication) {
        const auto identifier = blocks.block();
        const std::string_view name = asText(identifier);
        // The loop count is wanted even if the records aren't.
        if (withRecords || name == "NETSCAPE2.0") data.read(blocks, name);
    }
    // Needed for unknown labels and partly read records: findFrame() must continue behind the
    // extension, not inside it.
    blocks.skip();
}

OwnedImage GifReader::next() {
    if (!findFrame()) return {};
    const int codeSize = from.getByte();
    if (codeSize < 1 || codeSize > largestCodeSize) throw KxlError::damaged;
    // The pixels get their depth from the code size, not from the color table. Code sizes above 8
    // are stored with 8 bits.
    const Pixels pixels = pixelsFor(from, current.width, current.height, std::min(codeSize, 8));
    std::copy_n(colors.begin(), pixels->colors.size(), pixels->colors.begin());
    GifBlocks blocks(from);
    // Once set, this remains set for the rest of the file.
    lostRows |= !unpackPicture(blocks, codeSize, current.interlaced, *pixels);
    blocks.skip();

    OwnedImage image = createImage(pixels);
    const WriteLock writing(image.get());
    extra.left = current.left;
    extra.top = current.top;
    extra.screenWidth = screen.screenWidth;
    extra.screenHeight = screen.screenHeight;
    extra.loopCount = data.loopCount;
    // Moves the records into this frame and leaves empty ones for the next. The same is done with
    // extra and the transparent index below.
    extra.records = std::exchange(data.records, {});
    writing->animInfo = std::make_shared<AnimFrameExtra>(std::exchange(extra, {}));
    writing->frameLoaded = true;
    if (transparentIndex >= 0) {
        writing->transparency[0] = {.blue = std::exchange(transparentIndex, -1), .kind = KblTransparencyEntry::index};
        writing->transparencyCount = 1;
    }
    return image;
}

void GifReader::finish(HIMAGE first) {
    std::string_view titles = data.titles;
    if (const WriteLock writing(first); writing) {
        writing->animInfo->loopCount = data.loopCount;
        // next() has moved the earlier comments into their frames, so only those behind the last
        // picture are left here.
        writing->animInfo->animationText = extra.comment;
    }
    for (HIMAGE frame = first; frame && !titles.empty();) {
        const WriteLock writing(frame);
        // The last title has no separator behind it, so the end of the text is used. With "a|b"
        // and three frames, the third isn't changed.
        const size_t end = std::min(titles.find('|'), titles.size());
        writing->animInfo->frameTitle = titles.substr(0, end);
        titles.remove_prefix(std::min(end + 1, titles.size()));
        frame = writing->nextFrame.get();
    }
}

void linkFrame(HIMAGE first, HIMAGE last, OwnedImage frame) {
    // Must come before the move, which empties frame.
    WriteLock(frame.get())->firstFrame = first;
    WriteLock(last)->nextFrame = std::move(frame);
}

// Rows and reader point to the same object, which has static storage and outlives the table of
// formats' use of it. True colors are left out, as GIF pictures store indices.
FormatCodec gifCodec() {
    return {.id = gifFormat,
            .names = {{".gif", FormatGifPicture}},
            .abilities = {.colors = PictureAbilities::all & ~PictureAbilities::trueColors,
                          .transparency = PictureAbilities::Transparency::oneColor,
                          .saved = true,
                          .options = {0x84, 0x84, 0x84, 0},
                          .usualOption = 0x84},
            .recognises = [](const FirstBytes& bytes) { return startsWith(bytes, "GIF"); },
            .rows = &reader,
            .reader = &reader,
            .writer = &gifWriter()};
}
