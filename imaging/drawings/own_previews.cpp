// Previews in drawings that the suite has saved.
#include "common/packing/drawing_preview.h"
#include "imaging/core/codec.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_sources.h"
#include "imaging/drawings/drawing_formats.h"
#include "imaging/drawings/embedded_previews.h"
#include "platform/base/memory_block.h"

namespace {
OwnedImage readBitmapFile(ByteStream& bitmap) {
    KblLoadRequest request;
    request.request = requestImage;
    findCodec(bmpFormat)->reader->read(bitmap, request, Transfer(Transfer::load));
    return std::move(request.image);
}
} // namespace

OwnedImage ReadKbrPreview(const char* path) {
    constexpr int side = 100, rowBytes = 52;
    FileStream file(path);
    // Matches the start of the file byte for byte: 2 + 2 + 100 + 64 = 168 bytes, with the pixels
    // directly behind it.
    struct {
        uint16_t key;
        int16_t type;
        uint8_t unused[100];
        RGBQUAD colors[16];
    } head;
    file.readExactly(&head, sizeof head);
    if (head.key != 666 || head.type < 0 || head.type > 5) return {};
    const Pixels pixels = newPixels(side, side, 4);
    // 100 pixels of 4 bits take 50 bytes, padded to 52. The rows are read straight into the image
    // in one block, which relies on its rows having the same length.
    file.readExactly(pixels->bits, rowBytes * side);
    for (size_t i = 0; i < 16; ++i)
        pixels->colors[i] = {head.colors[i].rgbBlue, head.colors[i].rgbGreen, head.colors[i].rgbRed, 0};
    return createImage(pixels);
}

// Chooses by the container: a compound file has the preview in a stream of its own, a zip file
// gives it as a memory block, and a plain file stores the offset of a bitmap file at byte 36,
// where 0 means that there is none.
OwnedImage ReadKmfPreview(const char* path) {
    const DrawingHead head(path);
    if (head.isCompound()) {
        const auto stream = compoundStream(path, "preview.bmp");
        if (!stream) return {};
        ComponentStream bitmap(stream.get());
        return readBitmapFile(bitmap);
    }
    if (head.isZip()) {
        const HGLOBAL block = Kmf40_LoadPreviewData(path);
        OwnedImage preview(KBLCreateImageFromGlobal(block));
        // The block belongs to this function and may be freed only after the image has been
        // created from it.
        GlobalFree(block);
        return preview;
    }
    if (!head.isPlainKmf() || head.u32(36) == 0) return {};
    FileStream bitmap(path, head.u32(36));
    return readBitmapFile(bitmap);
}
