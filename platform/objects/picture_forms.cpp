#include "platform/objects/picture_forms.h"

#include <cstring>

#include "platform/base/reader.h"
#include "platform/graphics/dib.h"

namespace {
constexpr size_t fileHeaderSize = 14;

// The offset of the rows according to the header; 0 if the bitmap is invalid.
size_t rowsBegin(std::span<const uint8_t> block) {
    BITMAPINFOHEADER header;
    if (block.size() < sizeof header) return 0;
    std::memcpy(&header, block.data(), sizeof header);
    if (header.biSize < sizeof header || header.biSize > block.size()) return 0;
    size_t begin = header.biSize;
    if (header.biCompression == BI_BITFIELDS && header.biSize == sizeof header) begin += 12;
    if (header.biBitCount <= 8)
        begin += 4 * size_t(header.biClrUsed && header.biClrUsed <= 256 ? header.biClrUsed : 1u << header.biBitCount);
    else if (header.biClrUsed <= 256)
        begin += 4 * size_t(header.biClrUsed);
    return begin < block.size() ? begin : 0;
}

Pixels pixelsFrom(std::span<const uint8_t> head, std::span<const uint8_t> rows) {
    // Large enough for a full colour table, which the reader may access.
    std::vector<uint32_t> room(std::max(head.size(), sizeof(BITMAPINFOHEADER) + 1024 + 12) / 4 + 1);
    std::memcpy(room.data(), head.data(), head.size());
    const auto& info = *reinterpret_cast<const BITMAPINFO*>(room.data());
    const auto layout = layoutOf(info);
    if (!layout) return nullptr;
    const auto picture = openDib(info, rows, 0, layout->height);
    if (!picture) return nullptr;
    Pixels pixels = createPixels({layout->width, layout->height, 24});
    if (!pixels) return nullptr;
    for (int y = 0; y < pixels->height; ++y) {
        uint8_t* out = pixels->row(y);
        for (int x = 0; x < pixels->width; ++x, out += 3) {
            const COLORREF color = picture->view.color(picture->view.pixel(x, y));
            out[0] = GetBValue(color);
            out[1] = GetGValue(color);
            out[2] = GetRValue(color);
        }
    }
    return pixels;
}
} // namespace

Pixels pixelsFromDib(std::span<const uint8_t> block) {
    const size_t begin = rowsBegin(block);
    return begin ? pixelsFrom(block.first(begin), block.subspan(begin)) : nullptr;
}

Pixels pixelsFromBmp(std::span<const uint8_t> file) {
    ByteReader reader(file);
    if (reader.text(2) != "BM") return nullptr;
    reader.skip(8);
    const size_t begin = reader.u32();
    if (reader.failed() || begin <= fileHeaderSize || begin >= file.size()) return nullptr;
    const auto block = file.subspan(fileHeaderSize);
    const size_t head = rowsBegin(block);
    return head ? pixelsFrom(block.first(std::min(head, begin - fileHeaderSize)), file.subspan(begin)) : nullptr;
}

std::vector<uint8_t> dibFromPixels(const PixelMemory& pixels) {
    const Pixels colors = trueColor(pixels);
    if (!colors) return {};
    BITMAPINFOHEADER header;
    header.biWidth = colors->width;
    header.biHeight = colors->height;
    header.biBitCount = 24;
    header.biSizeImage = DWORD(colors->byteCount());
    std::vector<uint8_t> block(sizeof header + colors->byteCount());
    std::memcpy(block.data(), &header, sizeof header);
    std::memcpy(block.data() + sizeof header, colors->bits, colors->byteCount());
    return block;
}

std::vector<uint8_t> bmpFromPixels(const PixelMemory& pixels) {
    const std::vector<uint8_t> block = dibFromPixels(pixels);
    std::vector<uint8_t> file = {'B', 'M'};
    for (uint32_t number :
         {uint32_t(fileHeaderSize + block.size()), 0u, uint32_t(fileHeaderSize + sizeof(BITMAPINFOHEADER))})
        for (int shift = 0; shift < 32; shift += 8)
            file.push_back(uint8_t(number >> shift));
    file.insert(file.end(), block.begin(), block.end());
    return file;
}

Pixels trueColor(const PixelMemory& pixels) {
    Pixels result = createPixels({pixels.width, pixels.height, 24});
    if (!result) return nullptr;
    const Bitmap view = viewOf(const_cast<PixelMemory&>(pixels)); // the view is only read from
    for (int y = 0; y < pixels.height; ++y) {
        uint8_t* out = result->row(y);
        if (pixels.bitsPerPixel == 24) {
            std::memcpy(out, pixels.row(y), size_t(pixels.width) * 3);
            continue;
        }
        for (int x = 0; x < pixels.width; ++x, out += 3) {
            const COLORREF color = view.color(view.pixel(x, y));
            out[0] = GetBValue(color);
            out[1] = GetGValue(color);
            out[2] = GetRValue(color);
        }
    }
    return result;
}

Pixels overWhite(const PixelMemory& withAlpha) {
    Pixels result = createPixels({withAlpha.width, withAlpha.height, 24});
    if (!result) return nullptr;
    for (int y = 0; y < withAlpha.height; ++y) {
        const uint8_t* from = withAlpha.row(y);
        uint8_t* to = result->row(y);
        for (int x = 0; x < withAlpha.width; ++x, from += 4, to += 3)
            for (int i = 0; i < 3; ++i)
                to[i] = uint8_t((from[i] * from[3] + 255 * (255 - from[3]) + 127) / 255);
    }
    return result;
}
