// What the library and its codecs agree on. A codec is one file and one row in codecs/format_table.cpp.
//
// There are two ways to a picture. A stream reader or writer works on whole images with all that belongs to them:
// pages, frames, transparency, Exif data. A row codec exchanges plain rows; it serves the formats that have no more,
// files inside other files, and those that a stream reader declined.
//
// All of them throw KxlError, keep no state between calls, and may run on several threads at once. Sizes from a file
// are checked before anything is allocated: createImage() refuses impossible ones.
#pragma once

#include <algorithm>
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "imaging/core/byte_stream.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_store.h"
#include "imaging/core/transfer.h"

// ---- rows -------------------------------------------------------------------------------------------------------

// What a row codec tells of a file, and what it is told for writing one.
struct KblCodecHeader {
    std::string description; // short
    int width = 0, height = 0;
    int bpp = 0; // of the rows; anything but 1, 4, 8, 24 and 32 stands for the next of these
    int flags = 0;
    int options = 0;
    int quality = 0;
    int fillIndex = 0; // the colour nearest to white, for pixels that only fill a row up
    uint64_t fileSize = 0;
    uint64_t imageSize = 0; // 0: unknown
    std::array<RGBQUAD, 256> palette{};
    bool latePalette = false;  // reading: the palette is complete only after the rows
    bool localPalette = false; // writing GIF
    int imageCount = 1;
    int imageIndex = 0;
    bool keepExtensions = true; // GIF
    // Photo CD: a bit for each size that is there, the lowest counts. In readInfo() also what to offer.
    static constexpr int basePcdSize = -1, smallestPcdSize = -2, allPcdSizes = -3;
    int pcdResolution = basePcdSize;
    int rotateAngle = 0;
    int rowDepth = 0; // writing GIF: the depth of the rows that come
    int xDpi = 0, yDpi = 0;
    std::string fileName; // writing: of the target; empty for streams
    std::shared_ptr<CImageExifData> exif;
    std::shared_ptr<AnimFrameExtra> animExt;
    std::vector<KblTransparencyEntry> transparency;
};

// Takes the rows that a reader delivers, in the image's own depth. Row 0 is the top one.
class RowSink {
public:
    RowSink(PixelMemory& pixels, const Transfer& transfer)
        : pixels(pixels)
        , transfer(transfer) {}
    void put(const void* row, int index); // reports progress, so it may throw KxlError::stopped
    uint8_t* row(int index);              // for decoding in place; tell() afterwards
    void tell(int index) const { transfer.report(index + 1, pixels.height); }
    size_t rowBytes() const { return pixels.rowBytes; }
    int depth() const { return pixels.bitsPerPixel; }

private:
    PixelMemory& pixels;
    const Transfer& transfer;
};

// Gives a writer its rows: 1, 4, 8 or 24 bits.
class RowSource {
public:
    RowSource(const PixelMemory& pixels, const Transfer& transfer)
        : pixels(pixels)
        , transfer(transfer) {}
    const uint8_t* row(int index) const;
    size_t rowBytes() const { return pixels.rowBytes; }
    int depth() const { return pixels.bitsPerPixel; }

private:
    const PixelMemory& pixels;
    const Transfer& transfer;
};

class RowCodec {
public:
    virtual void readInfo(ByteStream& from, KblCodecHeader& header) const = 0;
    // Asks the user for what only he can say, before an image of the header's size is made.
    virtual void choose(HWND, KblCodecHeader&) const {}
    // The header is the one that readInfo() filled. What was delivered before a KxlError::read stays in the picture
    // when the reader returns instead of throwing.
    virtual void readRows(ByteStream& from, KblCodecHeader& header, RowSink& rows) const;
    virtual void writeRows(ByteStream& to, const KblCodecHeader& header, const RowSource& rows) const;

protected:
    ~RowCodec() = default;
};

// ---- whole images -----------------------------------------------------------------------------------------------

enum RequestBits : uint32_t {
    requestFormat = 0x1, // format and its options
    requestInfo = 0x2,   // size, depth, resolution
    requestCount = 0x4,  // pages or frames
    requestImage = 0x8,
    requestExif = 0x10,
    requestAnimation = 0x20,
    requestPages = 0x40,              // TIFF: the further pages come attached to the first
    requestMarkers = 0x400,           // JPEG: unknown segments are kept as special data
    requestAll = 0xFFFF,              // what a full load needs
    requestPalette = 0x10000,         // PNG: opaque pictures keep theirs, and take up to 24 times less memory
    requestDecoded = 0x10000000,      // a preview is made from the picture, not from a thumbnail in the file
    requestTransparency = 0x20000000, // alpha and masks stay beside the picture, which else is laid over white
    requestIndex = 0x40000000,        // the page or frame of this index
    requestPreview = 0x80000000       // width and height say how large the preview needs to be; it may be larger
};

struct KblLoadRequest {
    uint32_t request = 0;
    int width = 0, height = 0; // in: of the preview; out: of the picture in the file
    int index = 0;

    int format = 0;
    Resolution resolution;
    int bpp = 0;
    int count = 0;
    OwnedImage image;
    std::shared_ptr<CImageExifData> exif;
    bool wholeBlocks = false; // JPEG: turning it without loss trims nothing
    int options = 0;          // these four as in tagKxlFormatInfo
    double quality = 0;
    int colorMode = 0;
    uint32_t formatFlags = 0;

    bool wants(uint32_t bits) const { return request & bits; }
};

// Files that count by the metre can't hold 300 dots per inch: 11811 means them. Other files count whole inches or
// centimetres, and would make 299.7 of it.
Resolution resolutionByMetre(double x, double y);

class StreamReader {
public:
    virtual void read(ByteStream& from, KblLoadRequest& request, const Transfer& transfer) const = 0;

protected:
    ~StreamReader() = default;
};

class StreamWriter {
public:
    // The settings are complete: the quality is 1 to 100. The image comes with its pages, mask, Exif and special data.
    virtual void write(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings,
                       const Transfer& transfer) const = 0;

protected:
    ~StreamWriter() = default;
};

// ---- the table --------------------------------------------------------------------------------------------------

using FirstBytes = std::array<uint8_t, 10>;

// All that the suite knows of a format; lists, dialogs and conversions ask here.
struct FormatCodec {
    struct Name {
        const char* extension;
        int text; // for users
    };
    int id;
    std::vector<Name> names; // the first one is usual
    PictureAbilities abilities;
    bool (*recognises)(const FirstBytes& bytes) = nullptr; // null: the name alone tells
    bool onlyByName = false; // the first bytes say too little, so the extension has to agree
    const RowCodec* rows = nullptr;
    const StreamReader* reader = nullptr;
    const StreamWriter* writer = nullptr;
};

template <size_t count>
bool startsWith(const FirstBytes& bytes, const char (&text)[count]) {
    return std::equal(text, text + count - 1, bytes.begin(), [](char a, uint8_t b) { return uint8_t(a) == b; });
}

const std::vector<FormatCodec>& formatTable(); // in the order in which files are tested
const FormatCodec* findCodec(int format);      // null when there is none

// Empty pixels for what a file says of its picture. Even the best packing has its limits, and a few bytes mustn't take
// gigabytes: throws KxlError::damaged.
Pixels pixelsFor(ByteStream& file, int64_t width, int64_t height, int bpp);

// The rows of an image as files hold them: 16 and 32 bits become 24.
Pixels pixelsForWriting(const ReadLock& image);
// For formats without transparency: what shows through is white. A palette stays one.
Pixels opaquePixels(const ReadLock& image);
