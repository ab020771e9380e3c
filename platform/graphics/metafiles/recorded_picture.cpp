/*
 * Turns the source of a recorded copy into pixels that a metafile can store, and writes them as a
 * bitmap. pictureOf() copies the existing part of the source and moves the target corners to
 * match, while storedSource() describes the source's own memory if that already has the stored
 * layout. Either result can go to writeDibHead() and then dibRows(), in this order, because the
 * rows follow the header and colour table.
 */
#include "platform/graphics/metafiles/recorded_picture.h"

#include <tuple>

#include "platform/graphics/copy.h"

std::optional<RecordedPicture> pictureOf(const RecordedCopy& copy, int depth, bool topDown) {
    const BlockCopy& block = copy.source;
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

    // Where the source is cut off, the target is reduced accordingly.
    const RECT& from = block.from;
    int left = part.left - from.left, right = part.right - from.left, top = part.top - from.top,
        bottom = part.bottom - from.top;
    // Mirroring moves a missing part to the opposite side. With a source rectangle 10 wide of
    // which 0 to 8 exist, the target range becomes 2 to 10.
    if (block.mirrorX) std::tie(left, right) = std::pair(from.width() - right, from.width() - left);
    if (block.mirrorY) std::tie(top, bottom) = std::pair(from.height() - bottom, from.height() - top);
    const PicturePlace& whole = copy.to;
    // Finds a target point along the two edges from the upper left corner, so turned pictures work
    // too. For edges from x = 100 to 300, width 10 and offset 2, it gives 100 + 200 * 2 / 10 =
    // 140. The products have 64 bits because they can exceed an int.
    const auto corner = [&](int x, int y) {
        const auto at = [&](LONG start, LONG along, LONG down) {
            return int(start + (int64_t(along) - start) * x / from.width() +
                       (int64_t(down) - start) * y / from.height());
        };
        return POINT{at(whole.upperLeft.x, whole.upperRight.x, whole.lowerLeft.x),
                     at(whole.upperLeft.y, whole.upperRight.y, whole.lowerLeft.y)};
    };
    picture.to = {corner(left, top), corner(right, top), corner(left, bottom)};
    return picture;
}

std::optional<PixelMemory> storedSource(const BlockCopy& block) {
    constexpr int depth = 24;
    const Bitmap& source = block.source;
    const int width = source.bounds.right, height = source.bounds.bottom;
    const size_t rowBytes = rowBytesFor(width, depth);
    if (source.depth != depth || source.stride != -ptrdiff_t(rowBytes) || block.mirrorX || block.mirrorY ||
        source.bounds != RECT{0, 0, width, height} || block.from != source.bounds || source.bounds.empty())
        return std::nullopt;
    // The negative stride means that rows are stored from the bottom up, so the last one has the
    // lowest address and is where the memory begins. The result points into the source and is
    // valid as long as its pixels are.
    return PixelMemory{width, height, depth, false, source.fiveSixFive, rowBytes, {}, source.row(height - 1)};
}

void writeDibHead(ByteWriter& out, const PixelMemory& pixels) {
    BITMAPINFOHEADER header;
    header.biWidth = pixels.width;
    // In a bitmap header, a negative height marks rows stored from the top down.
    header.biHeight = pixels.topDown ? -pixels.height : pixels.height;
    header.biPlanes = 1;
    header.biBitCount = WORD(pixels.bitsPerPixel);
    header.biSizeImage = DWORD(pixels.byteCount());
    out.add({reinterpret_cast<const uint8_t*>(&header), sizeof header});
    out.add({reinterpret_cast<const uint8_t*>(pixels.colors.data()), pixels.colors.size() * sizeof(RGBQUAD)});
}

std::span<const uint8_t> dibRows(const PixelMemory& pixels) { return {pixels.bits, pixels.byteCount()}; }
