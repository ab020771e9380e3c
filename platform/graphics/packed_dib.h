// Bitmaps embedded in records: a header, colours and rows from untrusted data, checked against the bytes that exist.
#pragma once

#include <optional>
#include <span>

#include "platform/graphics/gdi.h"

class PackedDib {
public:
    // Palette: the colour table consists of indices into the context's palette.
    enum class Colors { Own, Palette };
    static std::optional<PackedDib> read(std::span<const uint8_t> packed, Colors colors, HDC dc);
    static std::optional<PackedDib> read(std::span<const uint8_t> head, std::span<const uint8_t> rows, Colors colors,
                                         HDC dc);

    int width() const { return info.header.biWidth; }
    int height() const { return info.header.biHeight < 0 ? -info.header.biHeight : info.header.biHeight; }
    bool topDown() const { return info.header.biHeight < 0; }
    int depth() const { return info.header.biBitCount; }

    // Where to copy from and to. Source rows are counted from the top; negative sizes mirror the picture.
    struct Place {
        int x, y, width, height;
    };
    bool draw(HDC dc, const Place& to, const Place& from, DWORD rop) const;
    // Monochrome: the bitmap takes its colours from the context when it is drawn.
    HBITMAP toBitmap(bool monochrome) const;
    const BITMAPINFO& bitmapInfo() const { return reinterpret_cast<const BITMAPINFO&>(info); }
    const uint8_t* bits() const { return rows.data(); }

private:
    struct {
        BITMAPINFOHEADER header;
        RGBQUAD colors[256];
    } info;
    std::span<const uint8_t> rows;
};
