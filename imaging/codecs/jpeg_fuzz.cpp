/*
 * Feeds arbitrary bytes to the JPEG reader on one thread and on three, and aborts if the pictures
 * differ, before the general test of readers gets the same bytes.
 */
#include <cstdlib>
#include <cstring>

#include "imaging/codecs/jpeg_bands.h"
#include "imaging/core/fuzz_reader.h"

static OwnedImage readWith(int threads, std::span<const uint8_t> file, int width) {
    fixBands(threads);
    MemoryStream stream(file);
    KblLoadRequest request;
    request.request = requestImage | requestPreview | requestDecoded;
    request.width = request.height = width;
    // Errors are expected with such input; a failed read simply leaves no picture to compare.
    errorOf([&] { findCodec(90)->reader->read(stream, request, Transfer(Transfer::load)); });
    return std::move(request.image);
}

static bool areSame(const OwnedImage& one, const OwnedImage& other) {
    if (!one || !other) return !one && !other;
    const ReadLock oneReading(one.get()), otherReading(other.get());
    const PixelMemory &a = oneReading.pixels(), &b = otherReading.pixels();
    for (int y = 0; y < a.height; ++y)
        if (std::memcmp(a.row(y), b.row(y), size_t(a.width) * size_t(a.bitsPerPixel) / 8) != 0) return false;
    return true;
}

// Decoding in bands must have the same result as decoding the whole file.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // A small width allows decoding at a reduced scale; 65536 exceeds any JPEG picture and so asks
    // for the full size.
    for (const int width : {12, 1 << 16})
        if (!areSame(readWith(1, {data, size}, width), readWith(3, {data, size}, width))) std::abort();
    return fuzzReader(90, {data, size});
}
