/*
 * Plays FLIC animations behind a few plain functions that return error numbers. FLICFileOpen()
 * creates a Flic, which reads the head of the file and makes an 8-bit picture; next() then applies
 * the chunks of one frame to that picture, and fill() copies it to the caller's image. Most chunk
 * types store just the differences to the frame before, so frames must be read in order, and the
 * sole way to jump is back to the start.
 */
#include "imaging/animation/flic.h"

#include <algorithm>

#include "imaging/core/codec.h"
#include "platform/base/reader.h"

namespace {
enum ChunkType : int {
    frameChunk = 0xF1FA,
    prefixChunk = 0xF100,
    colors256 = 4,
    wordDelta = 7,
    colors64 = 11,
    byteDelta = 12,
    black = 13,
    byteRuns = 15,
    plain = 16
};

// Writes into one row of the picture, and ignores pixels beyond its end.
class Line {
public:
    // A row outside the picture has no pixels, but its position still counts, so the decoders read
    // the same data as for a visible row.
    Line(PixelMemory& picture, int y)
        : pixels(y >= 0 && y < picture.height ? picture.row(y) : nullptr)
        , width(size_t(picture.width)) {}
    void skip(size_t count) { at += count; }
    void copy(std::span<const uint8_t> bytes) {
        for (const uint8_t byte : bytes)
            put(byte);
    }
    void repeat(size_t count, std::span<const uint8_t> bytes) {
        while (count-- > 0 && !isFull())
            copy(bytes);
    }
    void setLast(uint8_t byte) {
        if (pixels) pixels[width - 1] = byte;
    }
    bool isFull() const { return at >= width; }

private:
    void put(uint8_t byte) {
        if (pixels && at < width) pixels[at] = byte;
        ++at;
    }
    uint8_t* pixels;
    const size_t width;
    size_t at = 0;
};

class Flic : public FLICSTREAM {
public:
    explicit Flic(File opened)
        : file(std::move(opened))
        , stream(file) {
        // Must come first, because it reads the width and height that the picture is made with.
        start();
        picture = pixelsFor(stream, width, height, 8);
        std::ranges::fill(picture->colors, RGBQUAD());
    }

    void start();
    bool next();
    bool fill(HIMAGE image, bool onlyChangedPalette) const;

private:
    bool readFrame(uint64_t offset);
    void takeChunk(int type, ByteReader data);
    void takeColors(ByteReader& data, int scale);
    void takeWordDelta(ByteReader& data);
    void takeByteDelta(ByteReader& data);
    void takeRuns(ByteReader& data);

    File file;
    FileStream stream;
    Pixels picture;
    uint64_t firstFrame = 0, secondFrame = 0, nextFrame = 0;
};

void Flic::start() {
    uint8_t head[128];
    const FileAccess access(FileAccess::read);
    stream.seek(0);
    if (stream.read(head, sizeof head) != sizeof head) throw KxlError::wrongFormat;
    ByteReader reader(head);
    reader.skip(4);
    const int magic = reader.u16();
    if (magic != 0xAF11 && magic != 0xAF12) throw KxlError::wrongFormat;
    const bool old = magic == 0xAF11;
    frameCount = reader.u16();
    width = reader.u16();
    height = reader.u16();
    const int depth = reader.u16();
    if (depth != 0 && depth != 8) throw KxlError::unsupported;
    reader.skip(2);
    const uint32_t speed = reader.u32(); // old files store it in 1/70 s
    // A speed of 5 in an old file gives 5 * 1000 / 70 = 71 ms. The product has 64 bits, since it
    // would overflow 32 bits from 4294968 on.
    delay = speed == 0 ? 20 : old ? uint32_t(uint64_t(speed) * 1000 / 70) : speed;
    reader.seek(80);
    // In old files the frames follow the head of 128 bytes directly; newer ones store the offset
    // at byte 80.
    firstFrame = nextFrame = old ? sizeof head : reader.u32();
    currentFrame = 0;
    paletteChanged = true;
}

// The data after the last frame change it back to the first one. If they are missing, the animation starts again.
bool Flic::next() {
    const FileAccess access(FileAccess::read);
    paletteChanged = false;
    if (!readFrame(nextFrame)) {
        // Without enough frames, or with a single one and nothing after it, there is nothing to
        // start again.
        if (currentFrame < frameCount || currentFrame < 2) return false;
        std::fill_n(picture->bits, picture->byteCount(), uint8_t(0));
        currentFrame = 0;
        if (!readFrame(firstFrame)) return false;
    }
    // With 3 frames, the fourth one read leads from 3 back to 1: currentFrame becomes 4 and is set
    // to 1. Reading goes on at the second frame, because the picture already shows the first.
    if (++currentFrame == 1) secondFrame = nextFrame;
    if (currentFrame > frameCount) {
        currentFrame = 1;
        nextFrame = secondFrame;
    }
    return true;
}

bool Flic::readFrame(uint64_t offset) {
    uint32_t size = 0;
    for (;;) {
        uint8_t head[16];
        stream.seek(offset);
        if (stream.read(head, sizeof head) != sizeof head) return false;
        ByteReader reader(head);
        size = reader.u32();
        const int type = reader.u16();
        // Also keeps a prefix of size 0 from being read forever, and size - 16 below from wrapping
        // around.
        if (size < sizeof head) return false;
        if (type == frameChunk) break;
        if (type != prefixChunk) return false;
        offset += size;
    }
    const std::vector<uint8_t> data = stream.readBlock(size - 16);
    ByteReader chunks(data);
    while (chunks.left() >= 6) {
        const size_t start = chunks.position();
        const uint32_t length = chunks.u32();
        const int type = chunks.u16();
        if (length < 6) break;
        // The length includes the 6 bytes of the chunk's head, so 10 means 4 bytes of data. A
        // chunk that claims more than the frame has is cut at the frame's end.
        const size_t end = start + std::min<size_t>(length, data.size() - start);
        takeChunk(type, ByteReader(std::span(data).subspan(start + 6, end - start - 6)));
        // Goes by the length, not by what the decoder used, so a chunk of unknown type is simply
        // passed over.
        chunks.seek(end);
    }
    nextFrame = offset + size;
    return true;
}

void Flic::takeChunk(int type, ByteReader data) {
    switch (type) {
    case colors256: takeColors(data, 1); break;
    // These colours have 64 levels, which are stretched to a byte: 63 becomes 252.
    case colors64: takeColors(data, 4); break;
    case wordDelta: takeWordDelta(data); break;
    case byteDelta: takeByteDelta(data); break;
    case byteRuns: takeRuns(data); break;
    case black: std::fill_n(picture->bits, picture->byteCount(), uint8_t(0)); break;
    case plain:
        for (int y = 0; y < height; ++y)
            Line(*picture, y).copy(data.bytes(size_t(width)));
    }
}

void Flic::takeColors(ByteReader& data, int scale) {
    paletteChanged = true;
    size_t index = 0;
    for (int packets = data.u16(); packets > 0 && !data.failed(); --packets) {
        // The skipped entries count from the end of the last packet, not from 0. A count of 0
        // stands for 256, the whole palette.
        index += data.u8();
        const int count = data.u8();
        for (int i = 0; i < (count ? count : 256); ++i, ++index) {
            const auto rgb = data.bytes(3);
            if (index >= picture->colors.size() || data.failed()) return;
            picture->colors[index] = {BYTE(rgb[2] * scale), BYTE(rgb[1] * scale), BYTE(rgb[0] * scale), 0};
        }
    }
}

void Flic::takeWordDelta(ByteReader& data) {
    int y = 0;
    for (int lines = data.u16(); lines > 0 && !data.failed();) {
        const int word = data.u16();
        if ((word & 0xC000) == 0xC000) {
            // A negative 16-bit number skips rows: 0xFFFB is -5, so y grows by 5. Such words don't
            // count as one of the lines.
            y += 0x10000 - word;
            continue;
        }
        Line line(*picture, y);
        if (word & 0x8000) {
            // Packets write pixels in pairs, so the last one of an odd width comes this way. The
            // packets of the same row follow, so neither y nor lines changes.
            line.setLast(uint8_t(word));
            continue;
        }
        for (int packets = word; packets > 0 && !data.failed(); --packets) {
            line.skip(data.u8());
            // 0xFD is -3 and writes the next two bytes three times, which fills 6 pixels; 3 copies
            // the next 6 bytes.
            const int count = int8_t(data.u8());
            if (count < 0)
                line.repeat(size_t(-count), data.bytes(2));
            else
                line.copy(data.bytes(size_t(count) * 2));
        }
        ++y;
        --lines;
    }
}

void Flic::takeByteDelta(ByteReader& data) {
    int y = data.u16();
    for (int lines = data.u16(); lines > 0 && !data.failed(); --lines, ++y) {
        Line line(*picture, y);
        for (int packets = data.u8(); packets > 0 && !data.failed(); --packets) {
            line.skip(data.u8());
            const int count = int8_t(data.u8());
            if (count < 0)
                line.repeat(size_t(-count), data.bytes(1));
            else
                line.copy(data.bytes(size_t(count)));
        }
    }
}

// The number of packets in a row is stored in one byte, which is too small for wide rows. It is ignored: the row ends
// when it is full.
void Flic::takeRuns(ByteReader& data) {
    for (int y = 0; y < height && !data.failed(); ++y) {
        data.skip(1);
        for (Line line(*picture, y); !line.isFull() && !data.failed();) {
            // The signs mean the opposite of those in the deltas: 0xFE is -2 and copies 2 bytes,
            // while 5 repeats one byte 5 times.
            const int count = int8_t(data.u8());
            if (count < 0)
                line.copy(data.bytes(size_t(-count)));
            else
                line.repeat(size_t(count), data.bytes(1));
        }
    }
}

bool Flic::fill(HIMAGE image, bool onlyChangedPalette) const {
    const WriteLock writing(image);
    if (!writing || writing->pixels->bitsPerPixel != 8 || writing->pixels->width != width ||
        writing->pixels->height != height)
        return false;
    PixelMemory& pixels = writing.pixels();
    std::copy_n(picture->bits, picture->byteCount(), pixels.bits);
    // paletteChanged tells of the last next() or start() alone. A caller that leaves out a fill
    // must ask for the whole palette the next time, or it can miss new colours.
    if (paletteChanged || !onlyChangedPalette) pixels.colors = picture->colors;
    return true;
}
} // namespace

int FLICFileOpen(FLICSTREAM** out, const char* path) {
    if (!out) return -1;
    *out = nullptr;
    // If the constructor throws, out still points to null. The result is 1 for a wrong format, 2
    // for an unsupported one such as another colour depth, and -1 for other errors.
    const KxlError error = errorOf([&] {
        Result<File> file = File::open(path ? path : "");
        if (!file) throw KxlError::cannotOpen;
        *out = new Flic(std::move(*file));
    });
    if (error == KxlError::wrongFormat) return 1;
    return error == KxlError::unsupported ? 2 : error == KxlError::none ? 0 : -1;
}

int FLICFileRelease(FLICSTREAM* flic) {
    delete static_cast<Flic*>(flic);
    return 0;
}

int FLICStreamGetNextFrame(FLICSTREAM* flic) {
    if (!flic) return -1;
    return kxlExported([&] { return static_cast<Flic*>(flic)->next(); }) ? 0 : 1;
}

int FLICStreamSetCurFrame(FLICSTREAM* flic) {
    if (!flic) return -1;
    // Reads just the head again; the first frame comes with the next FLICStreamGetNextFrame().
    kxlExported([&] { static_cast<Flic*>(flic)->start(); });
    return 0;
}

int FLICStreamFillImage8(FLICSTREAM* flic, HIMAGE image, int paletteOnlyWhenChanged) {
    const bool done =
        flic && kxlExported([&] { return static_cast<Flic*>(flic)->fill(image, paletteOnlyWhenChanged); });
    return done ? 0 : -1;
}
