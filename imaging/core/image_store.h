// Stores all images of the process: their records, locks and reference counts.
//
// All functions may be called on any thread. Several threads can read an image at the same time, but only one can write
// it. A thread can lock an image again that it has locked already. Copies share their pixels until one of them is
// modified.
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

// The resolution that was stored in the file; 0 = unknown.
struct Resolution {
    enum Unit : int32_t { none, inch, centimetre, metre };
    int32_t unit = none;
    double x = 0, y = 0;
};

// A bitmap header with colours, for callers of the library. Colours that they change are taken over at the next lock of
// the image.
struct BitmapHeader {
    BITMAPINFOHEADER header;
    RGBQUAD colors[256]; // or the three masks of a 16-bit image
};

struct KblImageRecord {
    HIMAGE handle = 0;

    // These pixels may be shared with copies, so modify them only through WriteLock::pixels().
    Pixels pixels;

    OwnedImage nextFrame;  // each frame of an animation owns the next one
    HIMAGE firstFrame = 0; // not owned
    bool frameLoaded = false;
    std::shared_ptr<AnimFrameExtra> animInfo;

    std::array<KblTransparencyEntry, 10> transparency;
    int transparencyCount = 0;
    OwnedImage maskImage;  // created from the entries above when needed: 1 = transparent
    OwnedImage alphaImage; // set by a caller or loaded from a file; 8 bits: 255 = opaque

    int rotateAngle = 0; // -359 to 359
    OwnedImage rotatedImage;

    tagKxlFormatInfo format{.quality = 80, .colorMode = tagKxlFormatInfo::rgb}; // subsampling isn't kept
    Resolution resolution;
    std::shared_ptr<CImageExifData> exif;
    std::unique_ptr<SpecialDataSection> specialData;
    std::vector<OwnedImage> pages; // without the first page, which is this image

    KblImageRecord();
    ~KblImageRecord();
    KblImageRecord(const KblImageRecord&) = delete;

private:
    friend class ImageStore;
    struct Holder;
    std::unique_ptr<BitmapHeader> header;
    HBITMAP bitmap = nullptr;
    bool exposed = false; // a caller has an address or bitmap of the pixels, so they are never shared again
    bool deleted = false; // will be destroyed when its last lock ends
    int references = 1;
    std::vector<Holder> holders;
    KblImageRecord* nextDoomed = nullptr;
};

// Locks an image for reading. Converts to false if there is no such image, or if it was locked for more than 3 seconds.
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

// Locks an image for writing. If the thread already reads the image, it only waits for other readers.
class WriteLock {
public:
    explicit WriteLock(HIMAGE image);
    WriteLock(WriteLock&& other) noexcept
        : record(std::exchange(other.record, nullptr)) {}
    ~WriteLock();

    explicit operator bool() const { return record; }
    KblImageRecord* operator->() const { return record; }
    KblImageRecord& operator*() const { return *record; }

    // For modifying pixels or colours: first replaces pixels that are shared with copies.
    PixelMemory& pixels() const;
    // Replaces the pixels. Not for images whose address or bitmap was passed to a caller.
    void setPixels(Pixels pixels) const;

private:
    KblImageRecord* record;
};

constexpr int maxSide = 32767;
// Makes createImage() use 16 bits (5-6-5); 16 is rounded to 24 everywhere in the library.
constexpr int bits565 = 16000;

int normalDepth(int bpp); // rounds up to 1, 4, 8, 24 or 32

// Returns zeroed pixels with a default palette: black and white, 16 colours, or the library's 256 colours. Throws
// KxlError if the size is invalid or memory is short, so sizes from files may be passed unchecked.
Pixels newPixels(int64_t width, int64_t height, int bpp);
OwnedImage createImage(Pixels pixels);
inline OwnedImage createImage(int64_t width, int64_t height, int bpp) {
    return createImage(newPixels(width, height, bpp));
}
// Takes the ownership of the bitmap; returns an empty image for an invalid handle.
OwnedImage attachBitmap(HBITMAP section);

// Returns pixels for use in another image or on another thread, copied only if they can't be shared.
Pixels sharedPixels(const ReadLock& image);

// Adds a reference: the image exists until KBLDeleteImage() was called for each one.
OwnedImage shareImage(HIMAGE image);
int ReleaseImage(HIMAGE image); // returns the number of remaining references

// Return objects that callers may keep and modify, valid as long as the image; null for an invalid handle.
HBITMAP exposeBitmap(HIMAGE image);
uint8_t* exposeBits(HIMAGE image);
BitmapHeader* exposeHeader(HIMAGE image);
HBITMAP detachBitmap(HIMAGE image); // the caller takes the ownership; releases one reference to the image

size_t headerSize(const PixelMemory& pixels); // including colours or masks
void fillHeader(const PixelMemory& pixels, BitmapHeader& header);

void FreeAllImages(); // called when the library is unloaded
