#include "graphic_filters/driver_support/cell_picture.h"

#include <algorithm>
#include <cmath>

#include "platform/classes/gdi_objects.h"

namespace {
// The value of a cell: an index, or a colour as it lies in bitmaps.
class CellReader {
public:
    explicit CellReader(const Cells& cells)
        : cells(cells)
        , rowBytes(cellRowBytes(cells.columns, cells.bits)) {}

    const uint8_t* row(int y) const { return cells.data.data() + rowBytes * size_t(y); }
    uint32_t at(int x, int y) const {
        const uint8_t* bytes = row(y);
        if (cells.bits >= 24) {
            bytes += size_t(x) * size_t(cells.bits / 8);
            return uint32_t(bytes[0]) << 16 | uint32_t(bytes[1]) << 8 | bytes[2];
        }
        const int perByte = 8 / cells.bits, shift = 8 - cells.bits * (x % perByte + 1);
        return uint32_t(bytes[x / perByte] >> shift) & ((1u << cells.bits) - 1);
    }

private:
    const Cells& cells;
    size_t rowBytes;
};

class CellWriter {
public:
    explicit CellWriter(PixelMemory& pixels)
        : pixels(pixels) {}
    void put(int x, int y, uint32_t value) {
        uint8_t* row = pixels.row(y);
        const int bits = pixels.bitsPerPixel;
        if (bits >= 24) {
            row += size_t(x) * size_t(bits / 8);
            for (int i = 0; i < bits / 8; ++i)
                row[i] = uint8_t(value >> 8 * i);
            return;
        }
        const int perByte = 8 / bits;
        row[x / perByte] |= uint8_t(value << (8 - bits * (x % perByte + 1)));
    }

private:
    PixelMemory& pixels;
};

// From the centres of target pixels to cells.
struct Unturn {
    RealPoint first, alongRow, downRows;
    RealPoint cellAt(double x, double y) const {
        const double size = alongRow.x * downRows.y - alongRow.y * downRows.x;
        const double dx = x - first.x, dy = y - first.y;
        return {(dx * downRows.y - dy * downRows.x) / size, (alongRow.x * dy - alongRow.y * dx) / size};
    }
};

uint32_t withAlpha(COLORREF color) { // opaque, as it lies in bitmaps
    return 0xFF000000 | (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}

// The usual case: the first row on top.
void copyRows(const Cells& cells, const CellReader& reader, PixelMemory& pixels) {
    for (int y = 0; y < cells.rows; ++y) {
        uint8_t* out = pixels.row(y);
        const uint8_t* in = reader.row(y);
        if (cells.bits < 24) {
            std::copy_n(in, (size_t(cells.columns) * size_t(cells.bits) + 7) / 8, out);
            continue;
        }
        for (int x = 0; x < cells.columns; ++x, in += cells.bits / 8, out += 3) {
            out[0] = in[2];
            out[1] = in[1];
            out[2] = in[0];
        }
    }
}

// The colour at a place, multiplied by its alpha.
uint32_t blended(const uint8_t* cell) {
    const auto part = [&](int i) { return uint32_t(cell[i] * cell[3] + 127) / 255; };
    return uint32_t(cell[3]) << 24 | part(0) << 16 | part(1) << 8 | part(2);
}

int pixelsAlong(double length) { return std::clamp(int(std::lround(length)), 1, 1 << 15); }
} // namespace

size_t cellRowBytes(int columns, int bits) { return (size_t(columns) * size_t(bits) + 31) / 32 * 4; }

std::optional<CellPicture> pictureOf(const Cells& cells, const CellCorners& corners, COLORREF maskColor,
                                     const std::function<COLORREF(int index)>& colorOf) {
    constexpr int depths[] = {1, 2, 4, 8, 24, 32};
    if (cells.columns < 1 || cells.rows < 1 || (cells.hasAlpha && cells.bits != 32) ||
        std::ranges::find(depths, cells.bits) == std::end(depths) ||
        cells.data.size() / cellRowBytes(cells.columns, cells.bits) < size_t(cells.rows))
        return std::nullopt;
    const auto& [first, last, rowEnd] = corners;
    const RealPoint along{rowEnd.x - first.x, rowEnd.y - first.y}, down{last.x - rowEnd.x, last.y - rowEnd.y};
    const double size = std::abs(along.x * down.y - along.y * down.x);
    if (!(size > 0)) return std::nullopt;

    constexpr double straight = 0.5; // less than that isn't seen
    const bool isUpright = std::abs(along.y) < straight && std::abs(down.x) < straight;
    const bool isOnSide = std::abs(along.x) < straight && std::abs(down.y) < straight;
    const bool isTurned = !isUpright && !isOnSide;
    const double xs[] = {0, along.x, down.x, along.x + down.x}, ys[] = {0, along.y, down.y, along.y + down.y};
    const auto [left, right] = std::ranges::minmax(xs);
    const auto [top, bottom] = std::ranges::minmax(ys);
    int width = isOnSide ? cells.rows : cells.columns, height = isOnSide ? cells.columns : cells.rows;
    if (isTurned) { // about as fine as the cells are
        const double fineness = std::sqrt(double(cells.columns) * cells.rows / size);
        width = pixelsAlong((right - left) * fineness);
        height = pixelsAlong((bottom - top) * fineness);
    }

    CellPicture picture;
    picture.hasAlpha = isTurned || cells.isMask || cells.hasAlpha;
    picture.place = {int(std::lround(first.x + left)), int(std::lround(first.y + top)),
                     int(std::lround(first.x + right)), int(std::lround(first.y + bottom))};
    const int depth = picture.hasAlpha ? 32 : cells.bits == 2 ? 4 : std::min(cells.bits, 24);
    picture.pixels = createPixels({width, height, depth, true});
    if (!picture.pixels) return std::nullopt;
    std::vector<uint32_t> colors(cells.bits < 24 ? size_t(1) << cells.bits : 0);
    for (size_t i = 0; i < colors.size(); ++i)
        colors[i] = cells.isMask ? (i ? withAlpha(maskColor) : 0) : withAlpha(colorOf(int(i)));
    for (size_t i = 0; i < colors.size() && i < picture.pixels->colors.size(); ++i)
        picture.pixels->colors[i] = {BYTE(colors[i]), BYTE(colors[i] >> 8), BYTE(colors[i] >> 16)};

    const CellReader reader(cells);
    if (isUpright && !picture.hasAlpha && cells.bits != 2 && along.x > 0 && down.y > 0) {
        copyRows(cells, reader, *picture.pixels);
        return picture;
    }
    CellWriter writer(*picture.pixels);
    const Unturn unturn{{-left, -top}, along, down};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const RealPoint cell =
                unturn.cellAt((x + 0.5) * (right - left) / width, (y + 0.5) * (bottom - top) / height);
            if (cell.x < 0 || cell.x >= 1 || cell.y < 0 || cell.y >= 1) continue;
            const int column = int(cell.x * cells.columns), line = int(cell.y * cells.rows);
            if (cells.hasAlpha) {
                writer.put(x, y, blended(reader.row(line) + size_t(column) * 4));
                continue;
            }
            const uint32_t value = reader.at(column, line);
            const bool isIndex = cells.bits < 24;
            writer.put(x, y, !picture.hasAlpha ? value : isIndex ? colors[value] : 0xFF000000 | value);
        }
    return picture;
}

bool drawPicture(HDC dc, const CellPicture& picture, DWORD rop) {
    const CBitmap bitmap = bitmapFromPixels(picture.pixels);
    const HDC source = CreateCompatibleDC(dc);
    SelectObject(source, HBITMAP(bitmap));
    const RECT& to = picture.place;
    const int width = picture.pixels->width, height = picture.pixels->height;
    const bool done = picture.hasAlpha
                          ? AlphaBlend(dc, to.left, to.top, to.width(), to.height(), source, 0, 0, width, height, 255)
                          : StretchBlt(dc, to.left, to.top, to.width(), to.height(), source, 0, 0, width, height, rop);
    DeleteDC(source);
    return done;
}
