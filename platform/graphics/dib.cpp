/*
 * Checks the header of a device-independent bitmap, works out how its rows lie in memory, and
 * offers the pixels as a Bitmap view. layoutOf() has to succeed first, because the later steps
 * rely on the ranges it has checked. openDib() then points the view at the caller's rows, which
 * must outlive the result, or at a converted copy that the result owns. At the end the view is
 * moved so that y counts from the top of the whole picture even if only some rows were given.
 */
#include "platform/graphics/dib.h"

#include <bit>
#include <cstdlib>
#include <cstring>

#include "platform/base/numbers.h"

namespace {

constexpr size_t largestImage = (size_t(1) << 31) - 1;

// Larger headers begin with the same fields, and contain their masks where those follow the plain header.
bool knownHeader(DWORD size) { return size == 40 || size == 52 || size == 56 || size == 108 || size == 124; }

void setMasks(DibLayout& layout, const BITMAPINFO& info) {
    if (info.bmiHeader.biCompression == BI_BITFIELDS) {
        uint32_t masks[3];
        std::memcpy(masks, reinterpret_cast<const uint8_t*>(&info) + 40, sizeof masks);
        layout.red = masks[0];
        layout.green = masks[1];
        layout.blue = masks[2];
    } else if (layout.depth == 16) {
        // Without masks, 16 bits hold five bits per colour, and the highest bit is unused.
        layout.red = 0x7C00;
        layout.green = 0x3E0;
        layout.blue = 0x1F;
    } else {
        layout.red = 0xFF0000;
        layout.green = 0xFF00;
        layout.blue = 0xFF;
    }
}

// Scales the masked bits to 0 to 255 with rounding. For the five-bit mask 0x1F, a value of 16
// gives (16 * 255 + 15) / 31 = 132. An empty mask has no largest value to divide by, so it returns
// early; 64 bits keep the product from overflowing with wide masks.
uint32_t part(uint32_t pixel, uint32_t mask) {
    if (!mask) return 0;
    uint64_t largest = mask >> std::countr_zero(mask), value = (pixel & mask) >> std::countr_zero(mask);
    return uint32_t((value * 255 + largest / 2) / largest);
}

Pixels translateMasks(const DibLayout& layout, const Bitmap& view) {
    Pixels pixels = createPixels({layout.width, view.bounds.height(), 32, true});
    if (!pixels) return nullptr;
    for (int y = 0; y < pixels->height; ++y)
        for (int x = 0; x < pixels->width; ++x) {
            uint32_t value = view.pixel(x, view.bounds.top + y);
            uint32_t color = part(value, layout.red) << 16 | part(value, layout.green) << 8 | part(value, layout.blue);
            std::memcpy(pixels->row(y) + 4 * ptrdiff_t(x), &color, 4);
        }
    return pixels;
}

// A code of two bytes fills at most 255 pixels. Pictures may be mostly empty, but a damaged height would require
// gigabytes.
bool canFill(size_t runs, size_t imageBytes) {
    // At 8 bits per pixel, two bytes of codes give at most 255 bytes, so one gives less than 128.
    // Above 64 MiB the codes must be long enough for that: 128 MiB of pixels need at least 1 MiB
    // of codes.
    constexpr size_t longestRun = 128, mayBeEmpty = 1 << 26;
    return imageBytes <= mayBeEmpty || imageBytes / longestRun <= runs;
}

} // namespace

// The green mask decides which of the two 16-bit formats is compared. Depths below 16 use a colour
// table, so their masks don't matter.
bool DibLayout::usualMasks() const {
    if (depth == 16)
        return red == (fiveSixFive() ? 0xF800u : 0x7C00u) && (fiveSixFive() || green == 0x3E0) && blue == 0x1F;
    return depth < 16 || (red == 0xFF0000 && green == 0xFF00 && blue == 0xFF);
}

std::optional<DibLayout> layoutOf(const BITMAPINFO& info) {
    const BITMAPINFOHEADER& header = info.bmiHeader;
    int depth = header.biBitCount;
    bool knownDepth = depth == 1 || depth == 4 || depth == 8 || depth == 16 || depth == 24 || depth == 32;
    // INT32_MIN is refused because std::abs() below can't represent its positive counterpart.
    if (!knownHeader(header.biSize) || !knownDepth || header.biWidth < 1 || header.biHeight == 0 ||
        header.biHeight == INT32_MIN)
        return std::nullopt;
    DWORD compression = header.biCompression;
    bool runLength = (compression == BI_RLE8 && depth == 8) || (compression == BI_RLE4 && depth == 4);
    bool masked = compression == BI_BITFIELDS && (depth == 16 || depth == 32);
    if (compression != BI_RGB && !runLength && !masked) return std::nullopt;
    DibLayout layout{header.biWidth, std::abs(header.biHeight), depth, header.biHeight < 0, runLength};
    if (runLength && layout.topDown) return std::nullopt;
    layout.rowBytes = rowBytesFor(layout.width, depth);
    // Run lengths are held to the limit too, by their decoded size, although imageBytes then takes
    // the compressed size from the header.
    auto bytes = (CheckedSize(layout.rowBytes) * uint64_t(layout.height)).upTo(largestImage);
    if (!bytes) return std::nullopt;
    layout.imageBytes = runLength ? header.biSizeImage : *bytes;
    if (depth >= 16) setMasks(layout, info);
    return layout;
}

// Entries that the header doesn't provide stay zero. With 8 bits, a biClrUsed of 16 copies 16 of
// 256 colours, 0 means all 256, and 1000 is cut to 256. The colours must follow the header in
// memory.
std::vector<RGBQUAD> colorsOf(const BITMAPINFO& info, int depth) {
    if (depth > 8) return {};
    std::vector<RGBQUAD> colors(size_t(1) << depth);
    size_t used = info.bmiHeader.biClrUsed ? std::min<size_t>(info.bmiHeader.biClrUsed, colors.size()) : colors.size();
    std::memcpy(colors.data(), reinterpret_cast<const uint8_t*>(&info) + info.bmiHeader.biSize, used * sizeof(RGBQUAD));
    return colors;
}

std::optional<DibPicture> openDib(const BITMAPINFO& info, std::span<const uint8_t> bits, int firstRow, int rowCount) {
    auto layout = layoutOf(info);
    // Subtracting from the height can't overflow, whereas firstRow + rowCount could.
    if (!layout || !bits.data() || firstRow < 0 || rowCount < 1 || firstRow > layout->height - rowCount)
        return std::nullopt;
    DibPicture picture{*layout, {}, colorsOf(info, layout->depth), nullptr};
    // In a bottom-up picture of 10 rows, three rows from row 2 in memory order begin at y = 10 - 2
    // - 3 = 5.
    int top = layout->topRow(firstRow, rowCount);
    if (layout->runLength) {
        // Has to come before createPixels(), since it prevents the large allocation.
        if (!canFill(bits.size(), layout->rowBytes * size_t(rowCount))) return std::nullopt;
        picture.translated = createPixels({layout->width, rowCount, layout->depth});
        if (!picture.translated) return std::nullopt;
        decodeRunLengths(bits, *picture.translated);
        picture.view = viewOf(*picture.translated);
    } else {
        if (bits.size() < layout->rowBytes * size_t(rowCount)) return std::nullopt;
        PixelMemory rows{layout->width,
                         rowCount,
                         layout->depth,
                         layout->topDown,
                         layout->fiveSixFive(),
                         layout->rowBytes,
                         {},
                         const_cast<uint8_t*>(bits.data())};
        picture.view = viewOf(rows);
        if (!layout->usualMasks()) {
            // Has to run before the view is moved below, as the copy replaces the view and gets
            // the same move.
            picture.translated = translateMasks(*layout, picture.view);
            if (!picture.translated) return std::nullopt;
            picture.view = viewOf(*picture.translated);
        }
    }
    // Moves the view so that its row 0 is the requested row.
    picture.view.origin -= picture.view.stride * top;
    picture.view.bounds = {0, top, layout->width, top + rowCount};
    picture.view.colors = picture.colors;
    return picture;
}

std::optional<DibPicture> openDib(const BITMAPINFO& info, const void* bits, int firstRow, int rowCount) {
    auto layout = layoutOf(info);
    if (!layout || rowCount < 1) return std::nullopt;
    // Only the size of the span is derived here; the called overload checks firstRow and rowCount
    // against the height.
    size_t size = layout->runLength ? layout->imageBytes : layout->rowBytes * size_t(rowCount);
    return openDib(info, std::span(static_cast<const uint8_t*>(bits), size), firstRow, rowCount);
}

std::optional<DibPicture> openDib(const BITMAPINFO& info, const void* bits) {
    auto layout = layoutOf(info);
    return layout ? openDib(info, bits, 0, layout->height) : std::nullopt;
}
