/*
 * Converts a cell array to pixels and draws them on a device context. The corners tell how the
 * picture lies on the target, and this decides whether a photograph is used as it is, whole rows
 * are copied or cells are moved one by one. Mirroring and right angles are settled while the
 * pixels are written, so that drawing only has to stretch them; for other angles the cells keep
 * their order and the corners are passed on for drawing. Indices, masks and translucent cells end
 * up in one form with premultiplied alpha whenever transparency is needed.
 */
#include "graphic_filters/driver_support/cell_picture.h"

#include <algorithm>
#include <cmath>

#include "platform/base/parallel.h"
#include "platform/classes/gdi_objects.h"

namespace {
// Reads the value of a cell: an index, or a colour with blue in the lowest byte.
class CellReader {
public:
    // Keeps a reference, so the cells must outlive the reader.
    explicit CellReader(const Cells& cells)
        : cells(cells)
        , rowBytes(cellRowBytes(cells.columns, cells.bits)) {}

    const uint8_t* row(int y) const {
        return cells.photograph ? cells.photograph->row(y) : cells.data.data() + rowBytes * size_t(y);
    }
    uint32_t at(int x, int y) const {
        const uint8_t* bytes = row(y);
        if (cells.bits >= 24) {
            bytes += size_t(x) * size_t(cells.bits / 8);
            // A photograph stores blue first and plain cell data red first. The two branches bring
            // both to the same order.
            if (cells.photograph) return uint32_t(bytes[2]) << 16 | uint32_t(bytes[1]) << 8 | bytes[0];
            return uint32_t(bytes[0]) << 16 | uint32_t(bytes[1]) << 8 | bytes[2];
        }
        // The leftmost cell is in the highest bits. With 4 bits, cell 3 is in byte 1 with shift 8
        // - 4 * 2 = 0, which is the lower half.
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
            // The lowest byte goes first, which puts blue in front; with 24 bits the alpha byte is
            // left out.
            for (int i = 0; i < bits / 8; ++i)
                row[i] = uint8_t(value >> 8 * i);
            return;
        }
        const int perByte = 8 / bits;
        // Bits are only added, so the row must be zero beforehand and each pixel may be written
        // just once.
        row[x / perByte] |= uint8_t(value << (8 - bits * (x % perByte + 1)));
    }

private:
    PixelMemory& pixels;
};

// The orientation of a picture on the target, where y goes downwards.
struct Lying {
    RealPoint along, down; // along the first row, and from its end to the end of the last row
    bool isUpright, isOnSide;

    explicit Lying(const CellCorners& at)
        : along{at.rowEnd.x - at.first.x, at.rowEnd.y - at.first.y}
        , down{at.last.x - at.rowEnd.x, at.last.y - at.rowEnd.y} {
        // Half a pixel: a first row that runs 100 to the right and 0.3 down still counts as
        // upright.
        constexpr double straight = 0.5; // smaller deviations are invisible
        isUpright = std::abs(along.y) < straight && std::abs(down.x) < straight;
        // The test for upright comes first, so a tiny picture that meets both conditions is never
        // on its side as well.
        isOnSide = !isUpright && std::abs(along.x) < straight && std::abs(down.y) < straight;
    }
    bool isTurned() const { return !isUpright && !isOnSide; }
    bool isUsual() const { return isUpright && along.x > 0 && down.y > 0; }
    // The cross product of the two sides; it is 0 if they are parallel or one of them has no
    // length.
    double area() const { return std::abs(along.x * down.y - along.y * down.x); }

    // Returns the cell for a pixel of the upright picture.
    POINT cellAt(int x, int y, const Cells& cells) const {
        if (isTurned()) return {x, y};
        // On its side, the picture's x runs over rows and its y over columns. Take 3 columns and 2
        // rows turned clockwise: `along` points down and `down` points left, so pixel (0, 0) gets
        // column 0 and row 2 - 1 - 0 = 1, the first cell of the last row.
        const int column = isOnSide ? y : x, row = isOnSide ? x : y;
        const bool isMirrored = (isOnSide ? along.y : along.x) < 0, isFlipped = (isOnSide ? down.x : down.y) < 0;
        return {isMirrored ? cells.columns - 1 - column : column, isFlipped ? cells.rows - 1 - row : row};
    }
};

uint32_t withAlpha(COLORREF color) { // opaque, with blue in the lowest byte
    // COLORREF has red in the lowest byte, so red and blue change places: RGB(255, 0, 0) is
    // 0x0000FF and becomes 0xFFFF0000.
    return 0xFF000000 | (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}

// For pictures that need no rearrangement.
void copyRows(const Cells& cells, const CellReader& reader, PixelMemory& pixels) {
    const auto copyRow = [&](int y) {
        uint8_t* out = pixels.row(y);
        const uint8_t* in = reader.row(y);
        if (cells.bits < 24) {
            // Packed indices have the same layout on both sides. The byte count is rounded up: 10
            // cells of 1 bit take 2 bytes.
            std::copy_n(in, (size_t(cells.columns) * size_t(cells.bits) + 7) / 8, out);
            return;
        }
        // Reverses red first to blue first. Cells of 32 bits advance by 4 bytes, so their last
        // byte is skipped.
        for (int x = 0; x < cells.columns; ++x, in += cells.bits / 8, out += 3) {
            out[0] = in[2];
            out[1] = in[1];
            out[2] = in[0];
        }
    };
    constexpr size_t share = 1 << 20; // bytes for which another thread is worthwhile
    // Rows don't depend on each other, so they can be divided among threads.
    inParallel(cells.rows, threadsFor(pixels.byteCount(), share), [&](int from, int to) {
        for (int y = from; y < to; ++y)
            copyRow(y);
    });
}

// Returns the colour with premultiplied alpha.
uint32_t blended(const uint8_t* cell) {
    // Adding 127 rounds to the nearest number: 200 with alpha 128 gives (25600 + 127) / 255 = 100.
    const auto part = [&](int i) { return uint32_t(cell[i] * cell[3] + 127) / 255; };
    return uint32_t(cell[3]) << 24 | part(0) << 16 | part(1) << 8 | part(2);
}

POINT wholePoint(double x, double y) { return {int(std::lround(x)), int(std::lround(y))}; }

void place(CellPicture& picture, const CellCorners& at, const Lying& lying) {
    // The fourth corner follows from the other three, as the picture is a parallelogram: a first
    // corner (10, 10) and `down` (0, 50) give (10, 60).
    const RealPoint lowerLeft{at.first.x + lying.down.x, at.first.y + lying.down.y};
    const auto [left, right] = std::minmax({at.first.x, at.rowEnd.x, lowerLeft.x, at.last.x});
    const auto [top, bottom] = std::minmax({at.first.y, at.rowEnd.y, lowerLeft.y, at.last.y});
    const POINT from = wholePoint(left, top), to = wholePoint(right, bottom);
    picture.place = {from.x, from.y, to.x, to.y};
    picture.isTurned = lying.isTurned();
    picture.corners[0] = wholePoint(at.first.x, at.first.y);
    picture.corners[1] = wholePoint(at.rowEnd.x, at.rowEnd.y);
    picture.corners[2] = wholePoint(lowerLeft.x, lowerLeft.y);
}

// The colours of all indices. In a mask, these are transparent and the mask's colour.
std::vector<uint32_t> colorsOf(const Cells& cells, COLORREF maskColor, const std::function<COLORREF(int)>& colorOf) {
    // Stays empty for 24 and 32 bits, where cells hold colours instead of indices.
    std::vector<uint32_t> colors(cells.bits < 24 ? size_t(1) << cells.bits : 0);
    for (size_t i = 0; i < colors.size(); ++i)
        colors[i] = !cells.isMask ? withAlpha(colorOf(int(i))) : i ? withAlpha(maskColor) : 0;
    return colors;
}
} // namespace

// For example, 5 columns of 24 bits are 120 bits; (120 + 31) / 32 * 4 gives 16 bytes. The factors
// are widened before they are multiplied, so that the product doesn't overflow an int.
size_t cellRowBytes(int columns, int bits) { return (size_t(columns) * size_t(bits) + 31) / 32 * 4; }

std::optional<CellPicture> pictureOf(const Cells& cells, const CellCorners& corners, COLORREF maskColor,
                                     const std::function<COLORREF(int index)>& colorOf) {
    constexpr int depths[] = {1, 2, 4, 8, 24, 32};
    // The order matters: columns and depth are checked before the division, so that the row size
    // can't be 0.
    if (cells.columns < 1 || cells.rows < 1 || (cells.hasAlpha && cells.bits != 32) ||
        std::ranges::find(depths, cells.bits) == std::end(depths) ||
        (!cells.photograph && cells.data.size() / cellRowBytes(cells.columns, cells.bits) < size_t(cells.rows)))
        return std::nullopt;
    const Lying lying(corners);
    // Written as a negation so that an area of NaN is refused too.
    if (!(lying.area() > 0)) return std::nullopt;
    CellPicture picture;
    place(picture, corners, lying);
    picture.hasAlpha = lying.isTurned() || cells.isMask || cells.hasAlpha;
    if (cells.photograph && lying.isUsual()) {
        picture.pixels = cells.photograph;
        return picture;
    }
    const int width = lying.isOnSide ? cells.rows : cells.columns, height = lying.isOnSide ? cells.columns : cells.rows;
    // Cells of 2 bits are widened to 4, and 32 bits without alpha shrink to 24.
    const int depth = picture.hasAlpha ? 32 : cells.bits == 2 ? 4 : std::min(cells.bits, 24);
    picture.pixels = createPixels({width, height, depth}); // in the formats that metafiles can store
    if (!picture.pixels) return std::nullopt;
    const std::vector<uint32_t> colors = colorsOf(cells, maskColor, colorOf);
    // The two tables can differ in size: 2-bit cells bring 4 colours for a picture of 4 bits.
    for (size_t i = 0; i < colors.size() && i < picture.pixels->colors.size(); ++i)
        picture.pixels->colors[i] = {BYTE(colors[i]), BYTE(colors[i] >> 8), BYTE(colors[i] >> 16)};

    const CellReader reader(cells);
    if (lying.isUsual() && !picture.hasAlpha && cells.bits != 2) {
        copyRows(cells, reader, *picture.pixels);
        return picture;
    }
    CellWriter writer(*picture.pixels);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const POINT cell = lying.cellAt(x, y, cells);
            if (cells.hasAlpha) {
                writer.put(x, y, blended(reader.row(cell.y) + size_t(cell.x) * 4));
                continue;
            }
            const uint32_t value = reader.at(cell.x, cell.y);
            // Without alpha, the index or colour is stored unchanged. With alpha, an index is
            // replaced by its colour, and a colour is made opaque.
            writer.put(x, y, !picture.hasAlpha ? value : cells.bits < 24 ? colors[value] : 0xFF000000 | value);
        }
    return picture;
}

bool drawPicture(HDC dc, const CellPicture& picture, DWORD rop) {
    if (picture.isTurned) return DrawTurned(dc, picture.pixels, picture.corners);
    const CBitmap bitmap = bitmapFromPixels(picture.pixels);
    const HDC source = CreateCompatibleDC(dc);
    SelectObject(source, HBITMAP(bitmap));
    const RECT& to = picture.place;
    const int width = picture.pixels->width, height = picture.pixels->height;
    const bool done = picture.hasAlpha
                          ? AlphaBlend(dc, to.left, to.top, to.width(), to.height(), source, 0, 0, width, height, 255)
                          : StretchBlt(dc, to.left, to.top, to.width(), to.height(), source, 0, 0, width, height, rop);
    // The context goes before the bitmap, since GDI can't delete a bitmap that is still selected.
    DeleteDC(source);
    return done;
}
