/*
 * Turns the picture in an object's storage into an enhanced metafile. presentationOf tries the
 * presentation stream first and falls back to CONTENTS if that is missing or gives no picture.
 * Enhanced metafiles are taken over directly, while old metafiles and images are played or painted
 * into a new one by `record`. A null result means that a format didn't fit, which lets the caller
 * try the next.
 */
#include "v3_engine/objects/presentation.h"

#include <algorithm>

#include "imaging/core/image_sources.h"
#include "imaging/core/loading.h"
#include "imaging/core/owned_image.h"
#include "imaging/effects/painting.h"
#include "platform/base/memory_block.h"
#include "platform/base/reader.h"
#include "platform/objects/data_object.h"
#include "platform/objects/streams.h"
#include "v3_engine/document/streams.h"

namespace {
using Bytes = std::span<const uint8_t>;

// Records an enhanced metafile of this size.
template <typename Draw>
Owned<HENHMETAFILE> record(SIZE size, const Draw& draw) {
    // Without a reference device CreateEnhMetaFile uses the display, so the size in pixels is
    // calculated for the display too.
    const HDC screen = CreateInformationDC();
    const auto pixels = [&](LONG length, int resolution, int extent) {
        // Device sizes are in millimetres and lengths in hundredths of them, hence the 100. With
        // 1920 pixels on 480 mm, a length of 2540 gives 101 pixels. The product is formed in 64
        // bits, as it can exceed 32.
        return std::max(1,
                        int(int64_t(length) * GetDeviceCaps(screen, resolution) / GetDeviceCaps(screen, extent) / 100));
    };
    const RECT frame = {0, 0, std::max<LONG>(size.cx, 1), std::max<LONG>(size.cy, 1)};
    const SIZE visible = {pixels(frame.right, HORZRES, HORZSIZE), pixels(frame.bottom, VERTRES, VERTSIZE)};
    DeleteDC(screen);
    const HDC dc = CreateEnhMetaFile(nullptr, &frame);
    draw(dc, visible);
    return CloseEnhMetaFile(dc);
}

Owned<HENHMETAFILE> ofOldMetafile(Bytes bits, SIZE size) {
    const Owned<HMETAFILE> metafile = SetMetaFileBitsEx(bits);
    if (!metafile) return nullptr;
    return record(size, [&](HDC dc, SIZE pixels) {
        // In this mode the extents that the old metafile sets for its window are stretched to the
        // viewport set here.
        SetMapMode(dc, MM_ANISOTROPIC);
        SetViewportExtEx(dc, pixels.cx, pixels.cy);
        PlayMetaFile(dc, metafile);
    });
}

Owned<HENHMETAFILE> ofImage(OwnedImage image, SIZE size) {
    if (!image) return nullptr;
    return record(size, [&](HDC dc, SIZE pixels) { paintImage(dc, image.get(), {0, 0, pixels.cx, pixels.cy}); });
}

OwnedImage packedImage(Bytes packed) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, packed.size());
    if (!block) return {};
    // The lock is a temporary that ends with this statement, so the block is unlocked before the
    // image is created.
    std::ranges::copy(packed, BlockLock<uint8_t>(block).get());
    OwnedImage image(KBLCreateImageFromGlobal(block));
    GlobalFree(block);
    return image;
}

// The picture follows a header about the device and view for which it was made.
Owned<HENHMETAFILE> ofPresentation(Bytes stream, SIZE size) {
    // From this value on a number follows; lower values are the length of the format's name.
    constexpr uint32_t numbered = 0xFFFFFFFE;
    constexpr size_t viewFields = 4 * 4;
    ByteReader in(stream);
    if (in.u32() < numbered) return nullptr;
    const uint32_t format = in.u32();
    const uint32_t device = in.u32(); // size of its data, including this field
    // The size counts its own 4 bytes: with 52, 48 bytes of device data and 16 of view fields are
    // skipped. Sizes below 4 are raised to 4, or the subtraction would wrap around.
    in.skip(std::max<size_t>(device, 4) - 4 + viewFields);
    const SIZE own = {in.i32(), in.i32()};
    // The caller's size stays in use unless both stored extents are positive.
    if (own.cx > 0 && own.cy > 0) size = own;
    const Bytes picture = in.bytes(in.u32());
    switch (format) {
    case CF_METAFILEPICT: return ofOldMetafile(picture, size);
    case CF_ENHMETAFILE: return SetEnhMetaFileBits(picture);
    case CF_DIB: return ofImage(packedImage(picture), size);
    default: return nullptr;
    }
}

// Some programs store the whole object as a picture file.
Owned<HENHMETAFILE> ofFile(Bytes file, SIZE size) {
    // The metafile formats are tried first; what neither accepts is loaded as an image.
    if (Owned<HENHMETAFILE> metafile = SetEnhMetaFileBits(file)) return metafile;
    if (Owned<HENHMETAFILE> metafile = ofOldMetafile(file, size)) return metafile;
    Holder<IStream> stream;
    if (FAILED(CreateStreamOnMemory(file, stream.out()))) return nullptr;
    return ofImage(OwnedImage(KBLLoadImageOleStream(nullptr, stream.get(), nullptr)), size);
}
} // namespace

Owned<HENHMETAFILE> presentationOf(IStorage& storage, SIZE size) {
    std::vector<uint8_t> bytes;
    if (SUCCEEDED(readStream(storage, "\2OlePres000", bytes)))
        if (Owned<HENHMETAFILE> metafile = ofPresentation(bytes, size)) return metafile;
    return SUCCEEDED(readStream(storage, "CONTENTS", bytes)) ? ofFile(bytes, size) : nullptr;
}
