// The interfaces between the library and its codecs. A codec is one source file and one row in codecs/format_table.cpp.
//
// There are two kinds. Stream readers and writers process whole images with their pages, frames, transparency and Exif
// data. Row codecs only exchange rows of pixels; they are used for simple formats, for pictures inside other files, and
// for files that a stream reader has rejected.
//
// All codecs throw KxlError, keep no state between calls, and may run on several threads at once. They must check sizes
// from a file before they allocate memory; createImage() rejects impossible ones.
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

// What a row codec has read from a file, or the settings for writing one.
struct KblCodecHeader {
    std::string description; // a short text for the user, such as the compression
    int width = 0, height = 0;
    int bpp = 0; // of the rows; values other than 1, 4, 8, 24 and 32 are rounded up to the next of these
    int flags = 0;
    int options = 0;
    int quality = 0;
    int fillIndex = 0; // the colour nearest to white, for padding at the end of rows
    uint64_t fileSize = 0;
    uint64_t imageSize = 0; // 0: unknown
    std::array<RGBQUAD, 256> palette{};
    bool latePalette = false;  // reading: the palette is complete only after readRows()
    bool localPalette = false; // writing GIF
    int imageCount = 1;
    int imageIndex = 0;
    bool keepExtensions = true; // GIF
    // Photo CD: the available sizes, a bit for each, of which the lowest is loaded. Before readInfo(): one of these
    // constants, which selects the sizes.
    static constexpr int basePcdSize = -1, smallestPcdSize = -2, allPcdSizes = -3;
    int pcdResolution = basePcdSize;
    int rotateAngle = 0;
    int rowDepth = 0; // writing GIF: the depth of the rows to be written
    int xDpi = 0, yDpi = 0;
    std::string fileName; // writing: the path of the file; empty for streams
    std::shared_ptr<CImageExifData> exif;
    std::shared_ptr<AnimFrameExtra> animExt;
    std::vector<KblTransparencyEntry> transparency;
};

// Receives the rows that a reader decodes, in the depth of the image. Row 0 is the top one.
class RowSink {
public:
    RowSink(PixelMemory& pixels, const Transfer& transfer)
        : pixels(pixels)
        , transfer(transfer) {}
    void put(const void* row, int index); // reports progress, so it may throw KxlError::stopped
    uint8_t* row(int index);              // for decoding directly into the image; call tell() afterwards
    void tell(int index) const { transfer.report(index + 1, pixels.height); }
    size_t rowBytes() const { return pixels.rowBytes; }
    int depth() const { return pixels.bitsPerPixel; }

private:
    PixelMemory& pixels;
    const Transfer& transfer;
};

// Provides the rows for a writer, with 1, 4, 8 or 24 bits.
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
    // Asks the user for options such as the size. Called before the image is created from the header.
    virtual void choose(HWND, KblCodecHeader&) const {}
    // The header is the one that readInfo() has filled. If the file is damaged, a reader may return instead of throwing
    // KxlError::read: the rows that it has delivered are then kept.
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
    requestPages = 0x40,         // TIFF: attaches the further pages to the first one
    requestMarkers = 0x400,      // JPEG: keeps unknown segments as special data
    requestAll = 0xFFFF,         // everything that a full load needs
    requestPalette = 0x10000,    // PNG: keeps the palette of opaque pictures, which takes up to 24 times less memory
    requestDecoded = 0x10000000, // creates a preview from the picture itself, not from a thumbnail in the file
    requestTransparency = 0x20000000, // keeps alpha and masks in the image; otherwise the picture is laid over white
    requestIndex = 0x40000000,        // loads the page or frame with the given index
    requestPreview = 0x80000000       // width and height are the least size that the preview needs; it may be larger
};

struct KblLoadRequest {
    uint32_t request = 0;
    int width = 0, height = 0; // before: the size of the preview; afterwards: of the picture in the file
    int index = 0;

    int format = 0;
    Resolution resolution;
    int bpp = 0;
    int count = 0;
    OwnedImage image;
    std::shared_ptr<CImageExifData> exif;
    bool wholeBlocks = false; // JPEG: width and height are multiples of a block, so lossless turning cuts nothing off
    int options = 0;          // these four are the same as in tagKxlFormatInfo
    double quality = 0;
    int colorMode = 0;
    uint32_t formatFlags = 0;

    bool wants(uint32_t bits) const { return request & bits; }
};

class StreamReader {
public:
    virtual void read(ByteStream& from, KblLoadRequest& request, const Transfer& transfer) const = 0;

protected:
    ~StreamReader() = default;
};

class StreamWriter {
public:
    // The settings are complete: the quality is 1 to 100. The image contains the pages, mask, Exif and special data to
    // be written.
    virtual void write(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings,
                       const Transfer& transfer) const = 0;

protected:
    ~StreamWriter() = default;
};

// ---- the table --------------------------------------------------------------------------------------------------

using FirstBytes = std::array<uint8_t, 10>;

// Everything that the suite knows about a format. Lists, dialogs and conversions use this table, too.
struct FormatCodec {
    struct Name {
        const char* extension;
        int text; // resource id of the name that is shown to users
    };
    int id;
    std::vector<Name> names; // the first one is the default
    PictureAbilities abilities;
    bool (*recognises)(const FirstBytes& bytes) = nullptr; // null: detected by the extension only
    bool onlyByName = false; // the first bytes aren't distinctive, so the extension has to match as well
    const RowCodec* rows = nullptr;
    const StreamReader* reader = nullptr;
    const StreamWriter* writer = nullptr;
};

template <size_t count>
bool startsWith(const FirstBytes& bytes, const char (&text)[count]) {
    return std::equal(text, text + count - 1, bytes.begin(), [](char a, uint8_t b) { return uint8_t(a) == b; });
}

const std::vector<FormatCodec>& formatTable(); // in the order in which files are tested
const FormatCodec* findCodec(int format);      // null if there is none

// Allocates the pixels for a picture of the size that its header contains. Throws KxlError::damaged if the file is too
// short for that size even with the best compression, so that a few bytes can't allocate gigabytes.
Pixels pixelsFor(ByteStream& file, int64_t width, int64_t height, int bpp);

// The pixels in a depth that files support: 16 and 32 bits become 24.
Pixels pixelsForWriting(const ReadLock& image);
// For formats without transparency: transparent pixels become white. Palette images keep their palette.
Pixels opaquePixels(const ReadLock& image);
