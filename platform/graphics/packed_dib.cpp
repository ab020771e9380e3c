/*
 * Parses bitmaps that consist of a header, an optional colour table and rows, either in one block
 * or with the rows apart, and then draws them or turns them into bitmap handles. Both forms of
 * reading end in the same function, which stores header and colours in the object but only refers
 * to the rows, so their bytes must outlive it. Drawing and conversion rely on the size check at
 * the end of reading.
 */
#include "platform/graphics/packed_dib.h"

#include <algorithm>
#include <cstring>

#include "platform/base/reader.h"
#include "platform/graphics/context.h"
#include "platform/graphics/dib.h"

namespace {
// The result is empty if the context is unknown or has no palette. Each index is then out of range
// for read, and the colours stay black.
std::vector<PALETTEENTRY> paletteOf(HDC dc) {
    const auto context = contexts().find(dc);
    return context && context->state.palette ? context->state.palette->entries : std::vector<PALETTEENTRY>();
}

// Converts any known header to the plain one. Returns the size of a colour in the table, 0 for an unknown header.
size_t readHeader(ByteReader& in, BITMAPINFOHEADER& header) {
    constexpr size_t oldHeader = 12, plainHeader = sizeof(BITMAPINFOHEADER), largestHeader = 256;
    const size_t size = in.u32();
    if (size == oldHeader) {
        // Sizes have 16 bits and no sign here, so these pictures are always stored bottom-up.
        // Missing bytes are noticed later, when read asks in.failed().
        header.biWidth = in.u16();
        header.biHeight = in.u16();
        header.biPlanes = in.u16();
        header.biBitCount = in.u16();
        return 3;
    }
    if (size < plainHeader || size > largestHeader) return 0;
    const auto rest = in.bytes(plainHeader - 4);
    if (in.failed()) return 0;
    std::memcpy(&header.biWidth, rest.data(), rest.size());
    header.biSize = plainHeader;
    // In larger headers, the masks are inside, at the place where they follow the plain header.
    const size_t masks = header.biCompression == BI_BITFIELDS ? std::min<size_t>(size - plainHeader, 12) : 0;
    in.skip(size - plainHeader - masks);
    return 4;
}
} // namespace

std::optional<PackedDib> PackedDib::read(std::span<const uint8_t> packed, Colors colors, HDC dc) {
    return read(packed, {}, colors, dc);
}

std::optional<PackedDib> PackedDib::read(std::span<const uint8_t> head, std::span<const uint8_t> rows, Colors colors,
                                         HDC dc) {
    PackedDib dib;
    dib.info = {};
    BITMAPINFOHEADER& header = dib.info.header;
    ByteReader in(head);
    const size_t colorBytes = readHeader(in, header);
    if (!colorBytes) return std::nullopt;
    if (header.biCompression == BI_BITFIELDS) {
        const auto masks = in.bytes(12);
        std::ranges::copy(masks, reinterpret_cast<uint8_t*>(dib.info.colors));
    } else if (header.biBitCount <= 8) {
        // At most 8 bits give at most 256 colours, so a large biClrUsed can't write past the
        // array. With 4 bits, 0 and 300 both lead to 16 entries.
        const size_t most = size_t(1) << header.biBitCount;
        const size_t count = header.biClrUsed ? std::min<size_t>(header.biClrUsed, most) : most;
        const auto palette = colors == Colors::Palette ? paletteOf(dc) : std::vector<PALETTEENTRY>();
        // Plain patterns may lack a colour table. Their colours are white until they are replaced.
        const bool hasTable = rows.empty() || in.left() > 0;
        if (!hasTable) dib.info.colors[count - 1] = {255, 255, 255, 0};
        for (size_t i = 0; hasTable && i < count; ++i) {
            RGBQUAD& color = dib.info.colors[i];
            if (colors == Colors::Palette) {
                const size_t index = in.u16();
                // An index beyond the palette leaves the entry black. Its two bytes are consumed
                // before the check, so the following indices keep their places.
                if (index < palette.size())
                    color = {palette[index].peBlue, palette[index].peGreen, palette[index].peRed, 0};
                continue;
            }
            // Braces guarantee evaluation from left to right: blue, green, red. Old headers have
            // no fourth byte to skip.
            color = {in.u8(), in.u8(), in.u8(), 0};
            in.skip(colorBytes - 3);
        }
        header.biClrUsed = 0;
    } else {
        // Even true-colour bitmaps may contain a colour table, as a hint for old screens. It is skipped.
        in.skip(size_t(std::min<DWORD>(header.biClrUsed, 256)) * (colors == Colors::Palette ? 2 : 4));
        header.biClrUsed = 0;
    }
    if (in.failed()) return std::nullopt;
    dib.rows = rows.empty() ? in.bytes(in.left()) : rows;
    header.biSizeImage = DWORD(std::min<size_t>(dib.rows.size(), UINT32_MAX));
    const auto layout = layoutOf(dib.bitmapInfo());
    // StretchDIBits gets a pointer without a length, so rows that are too short must be refused
    // here. Surplus bytes are allowed.
    if (!layout || dib.rows.size() < layout->imageBytes) return std::nullopt;
    return dib;
}

bool PackedDib::draw(HDC dc, const Place& to, const Place& from, DWORD rop) const {
    const int top = std::min(from.y, from.y + from.height), rowCount = std::abs(from.height);
    // The rows of a bottom-up picture are counted from below. With a height of 100, the 20 rows
    // from row 10 on begin at 100 - 10 - 20 = 70. If the source is mirrored, start is the other
    // end, 90, and the negative height leads back to 70.
    const int64_t low = info.header.biHeight < 0 ? top : int64_t(height()) - top - rowCount;
    if (low != int32_t(low)) return false;
    const int start = from.height < 0 ? int(low) + rowCount : int(low);
    return StretchDIBits(dc, to.x, to.y, to.width, to.height, from.x, start, from.width, from.height, rows.data(),
                         bitmapInfo(), rop) != 0;
}

HBITMAP PackedDib::toBitmap(bool monochrome) const {
    const auto picture = openDib(bitmapInfo(), rows, 0, height());
    if (!picture) return nullptr;
    monochrome = monochrome && depth() == 1;
    const Pixels pixels = createPixels({width(), height(), monochrome ? 1 : 32, true});
    if (!pixels) return nullptr;
    const Bitmap target = viewOf(*pixels);
    if (monochrome) {
        for (int y = 0; y < height(); ++y)
            for (int x = 0; x < width(); ++x)
                target.setPixel(x, y, picture->view.pixel(x, y));
        return bitmaps().add(std::make_shared<const BitmapObject>(BitmapObject{pixels, true}));
    }
    copyBlock(target, Region(target.bounds), BlockCopy{picture->view, target.bounds, target.bounds}, nullptr);
    return bitmapFromPixels(pixels);
}
