// Every image of the process by its handle: records, their locks, and who owns them.
//
// Any thread may call. Readers of an image share it, a writer has it alone, and a thread that holds an image may take
// it again. Copies share their pixels until one of them is written.
#pragma once

#include <array>
#include <memory>
#include <utility>
#include <vector>

#include "imaging/core/image_types.h"
#include "imaging/core/owned_image.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/pixels.h"

class CImageExifData;
struct AnimFrameExtra;
class SpecialDataSection;

// The resolution that came with the file; 0 = unknown.
struct Resolution {
    enum Unit : int32_t { none, inch, centimetre, metre };
    int32_t unit = none;
    double x = 0, y = 0;
};

// A header with its colours as callers get it. What they change there counts from the image's next lock on.
struct BitmapHeader {
    BITMAPINFOHEADER header;
    RGBQUAD colors[256]; // or the three masks of a 16-bit image
};

struct KblImageRecord {
    HIMAGE handle = 0;

    // The picture. Its memory may belong to copies too: write only through WriteLock::pixels().
    Pixels pixels;

    OwnedImage nextFrame;  // the rest of an animation belongs to its frame before
    HIMAGE firstFrame = 0; // only borrowed
    bool frameLoaded = false;
    std::shared_ptr<AnimFrameExtra> animInfo;

    std::array<KblTransparencyEntry, 10> transparency;
    int transparencyCount = 0;
    OwnedImage maskImage;  // made from the entries above when it is needed: 1 = transparent
    OwnedImage alphaImage; // set by a caller or read from a file; 8 bits: 255 = opaque

    int rotateAngle = 0; // -359 to 359
    OwnedImage rotatedImage;

    tagKxlFormatInfo format{.quality = 80, .colorMode = tagKxlFormatInfo::rgb}; // subsampling is never kept
    Resolution resolution;
    std::shared_ptr<CImageExifData> exif;
    std::unique_ptr<SpecialDataSection> specialData;
    std::vector<OwnedImage> pages; // all but the first

    KblImageRecord();
    ~KblImageRecord();
    KblImageRecord(const KblImageRecord&) = delete;

private:
    friend class ImageStore;
    struct Holder;
    std::unique_ptr<BitmapHeader> header;
    HBITMAP bitmap = nullptr;
    bool exposed = false; // an address or bitmap was handed out: the pixels are never shared again
    bool deleted = false; // waits for its last lock to end
    int references = 1;
    std::vector<Holder> holders;
    KblImageRecord* nextDoomed = nullptr;
};

// Holds an image for reading. Empty when there is no such image, or when it stayed busy for 3 seconds.
class ReadLock {
public:
    explicit ReadLock(HIMAGE image);
    ReadLock(ReadLock&& other) noexcept
        : record(std::exchange(other.record, nullptr)) {}
    ~ReadLock();

    explicit operator bool() const { return record; }
    const KblImageRecord* operator->() const { return record; }
    const KblImageRecord& operator*() const { return *record; }
    const PixelMemory& pixels() const { return *record->pixels; }

private:
    KblImageRecord* record;
};

// Holds an image alone. Taken by a thread that reads it already, it waits for the other readers only.
class WriteLock {
public:
    explicit WriteLock(HIMAGE image);
    WriteLock(WriteLock&& other) noexcept
        : record(std::exchange(other.record, nullptr)) {}
    ~WriteLock();

    explicit operator bool() const { return record; }
    KblImageRecord* operator->() const { return record; }
    KblImageRecord& operator*() const { return *record; }

    // For changing pixels or colours: gives the image memory of its own first.
    PixelMemory& pixels() const;
    // In place of the old pixels; not for images whose address was handed out.
    void setPixels(Pixels pixels) const;

private:
    KblImageRecord* record;
};

constexpr int maxSide = 32767;
constexpr int bits565 = 16000; // asks createImage for 16 bits (5-6-5); 16 itself means 24 as everywhere in the library

int normalDepth(int bpp); // 1, 4, 8, 24 or 32

// Zeroed pixels; black and white, the 16-colour or the 256-colour palette of the library. Throws KxlError when the size
// is impossible or memory is short, so callers may pass what a file says.
Pixels newPixels(int64_t width, int64_t height, int bpp);
OwnedImage createImage(Pixels pixels);
inline OwnedImage createImage(int64_t width, int64_t height, int bpp) {
    return createImage(newPixels(width, height, bpp));
}
OwnedImage attachBitmap(HBITMAP section); // takes the bitmap over; empty for a bad handle, which stays the caller's

// The pixels for another image or a thread of one's own; without a copy where possible.
Pixels sharedPixels(const ReadLock& image);

// Another reference to the same image: as many KBLDeleteImage calls are needed.
OwnedImage shareImage(HIMAGE image);
int ReleaseImage(HIMAGE image); // the references that remain

// What callers may keep and write to; null for a bad handle.
HBITMAP exposeBitmap(HIMAGE image);
uint8_t* exposeBits(HIMAGE image);
BitmapHeader* exposeHeader(HIMAGE image);
HBITMAP detachBitmap(HIMAGE image); // the caller's own; one reference to the image is given back

size_t headerSize(const PixelMemory& pixels); // of the header with its colours or masks
void fillHeader(const PixelMemory& pixels, BitmapHeader& header);

void FreeAllImages(); // when the library ends
