#include "platform/graphics/metafiles/recorded_picture.h"

#include "platform/graphics/copy.h"

std::optional<RecordedPicture> pictureOf(const RecordedCopy& copy, int depth, bool topDown) {
    const BlockCopy& block = copy.picture;
    std::unique_lock<std::recursive_mutex> guard;
    if (block.lock) guard = std::unique_lock(*block.lock);
    const RECT part = intersection(block.from, block.source.bounds);
    if (part.empty()) return std::nullopt;
    if (depth == 0) depth = block.source.depth <= 8 ? block.source.depth : 24;

    RecordedPicture picture{createPixels({part.width(), part.height(), depth, topDown}), copy.to};
    if (!picture.pixels) return std::nullopt;
    if (depth <= 8)
        std::ranges::copy(block.source.colors.first(picture.pixels->colors.size()), picture.pixels->colors.begin());
    BlockCopy plain{block.source, part, {0, 0, part.width(), part.height()}, block.mirrorX, block.mirrorY};
    const Bitmap target = viewOf(*picture.pixels);
    copyBlock(target, Region(target.bounds), plain, nullptr);

    // The target shrinks with the source, on the sides that were cut off.
    const auto cutSide = [](LONG& near, LONG& far, int before, int behind, int whole, bool mirrored) {
        const int64_t size = far - near;
        if (mirrored) std::swap(before, behind);
        near = int(near + size * before / whole);
        far = int(far - size * behind / whole);
    };
    const RECT& from = block.from;
    cutSide(picture.to.left, picture.to.right, part.left - from.left, from.right - part.right, from.width(),
            block.mirrorX);
    cutSide(picture.to.top, picture.to.bottom, part.top - from.top, from.bottom - part.bottom, from.height(),
            block.mirrorY);
    return picture;
}

void writeDibHead(ByteWriter& out, const PixelMemory& pixels) {
    BITMAPINFOHEADER header;
    header.biWidth = pixels.width;
    header.biHeight = pixels.topDown ? -pixels.height : pixels.height;
    header.biPlanes = 1;
    header.biBitCount = WORD(pixels.bitsPerPixel);
    header.biSizeImage = DWORD(pixels.byteCount());
    out.add({reinterpret_cast<const uint8_t*>(&header), sizeof header});
    out.add({reinterpret_cast<const uint8_t*>(pixels.colors.data()), pixels.colors.size() * sizeof(RGBQUAD)});
}

std::span<const uint8_t> dibRows(const PixelMemory& pixels) { return {pixels.bits, pixels.byteCount()}; }
