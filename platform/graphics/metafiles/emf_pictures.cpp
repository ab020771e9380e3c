// Bitmaps of enhanced metafiles. Plain copies keep their raster operation; transparent, masked and turned ones become
// layers with alpha.
#include <algorithm>
#include <cmath>

#include "platform/base/numbers.h"
#include "platform/graphics/metafiles/emf_play.h"
#include "platform/graphics/packed_dib.h"
#include "platform/graphics/turned_copy.h"

namespace {
// In logical units; p.state maps it to the target.
struct Box {
    RealPoint at;
    double width = 0, height = 0;
};

Box readBox(EmfPlay& p) {
    // The second pair is a width and a height, not the opposite corner.
    const RealPoint at = p.finePoint(), size = p.finePoint();
    return {at, size.x, size.y};
}

// Offsets and sizes of the bitmap's header and of its rows, as stored in the record. They are
// unchecked numbers until p.part turns them into bytes.
struct Bits {
    uint32_t headAt = 0, headSize = 0, rowsAt = 0, rowsSize = 0;
};

Bits readBits(EmfPlay& p) {
    // Declarators are evaluated one after the other, so the fields are read in the order of the
    // file. As arguments of a function call, their order would be unspecified.
    const uint32_t headAt = p.in.u32(), headSize = p.in.u32(), rowsAt = p.in.u32(), rowsSize = p.in.u32();
    return {headAt, headSize, rowsAt, rowsSize};
}

// Empty also if the record has no rows, which blockCopy takes as a fill. With usage 1,
// DIB_PAL_COLORS, the colour table holds indices into the palette of p.dc, which is why the
// context is passed on.
std::optional<PackedDib> openBits(const EmfPlay& p, const Bits& bits, uint32_t usage) {
    const auto rows = p.part(bits.rowsAt, bits.rowsSize);
    if (rows.empty()) return std::nullopt;
    return PackedDib::read(p.part(bits.headAt, bits.headSize), rows,
                           usage == 1 ? PackedDib::Colors::Palette : PackedDib::Colors::Own, p.dc);
}

// ---- layers -----------------------------------------------------------------------------------------------------

// 32 bits, top row first, colours multiplied by their alpha.
Pixels layerOf(const PackedDib& dib) {
    // The result can be null, so callers check it before they set alpha or draw.
    const HBITMAP bitmap = dib.toBitmap(false);
    const Pixels pixels = pixelsOfBitmap(bitmap);
    DeleteObject(bitmap);
    return pixels;
}

// Replaces the alpha of each pixel and multiplies its colours by it. alphaOf must return 0 to 255
// and sees the pixel before the change, which transparentBlt needs to compare colours.
template <typename Alpha>
void setAlpha(PixelMemory& layer, const Alpha& alphaOf) {
    for (int y = 0; y < layer.height; ++y)
        for (int x = 0; x < layer.width; ++x) {
            uint8_t* pixel = layer.row(y) + 4 * ptrdiff_t(x);
            const int alpha = alphaOf(x, y, pixel);
            // Adding 127 rounds to the nearest value: 200 with alpha 128 gives 25727 / 255 = 100.
            // Bytes are in the order blue, green, red.
            for (int channel = 0; channel < 3; ++channel)
                pixel[channel] = uint8_t((pixel[channel] * alpha + 127) / 255);
            pixel[3] = uint8_t(alpha);
        }
}

void blendLayer(HDC dc, const Pixels& layer, const RECT& to, const PackedDib::Place& from, int opacity) {
    const HDC source = CreateCompatibleDC(dc);
    const HBITMAP bitmap = bitmapFromPixels(layer);
    SelectObject(source, bitmap);
    AlphaBlend(dc, to.left, to.top, to.width(), to.height(), source, from.x, from.y, from.width, from.height, opacity);
    // The context goes first, because a bitmap can't be deleted while it is selected into one.
    DeleteDC(source);
    DeleteObject(bitmap);
}

// Draws the part of the layer transformed to the target.
bool blendTurned(EmfPlay& p, const Pixels& layer, const PackedDib::Place& from, const Matrix& toTarget, int opacity) {
    // Offsets count from the place's starting corner. Three transformed corners are enough, as the
    // fourth of a parallelogram follows from them.
    const auto corner = [&](int x, int y) {
        const RealPoint at = toTarget({double(from.x) + x, double(from.y) + y});
        return POINT{cut(std::floor(at.x + 0.5)), cut(std::floor(at.y + 0.5))};
    };
    // A place with negative size extends to the left or upwards: x 10 with width -4 covers 6 to
    // 10. The rectangle is put in order here, and the two flags of the source keep the direction.
    const RECT part{std::min(from.x, from.x + from.width), std::min(from.y, from.y + from.height),
                    std::max(from.x, from.x + from.width), std::max(from.y, from.y + from.height)};
    const BlockCopy source{viewOf(*layer), part, {}, from.width < 0, from.height < 0};
    // An opaque layer at full opacity needs no blending and can be copied.
    const bool blends = opacity < 255 || !isOpaque(*layer);
    return drawTurned(
        p.dc, {{corner(0, 0), corner(from.width, 0), corner(0, from.height)}, source, SRCCOPY, blends, opacity});
}

// Maps the source's place onto the box. For x 10 and width 20 onto a box at 100 with width 40, the
// scale is 2 and the shift 100 - 10 * 2 = 80, so 10 lands on 100 and 30 on 140. A size of 0 counts
// as 1 to avoid dividing by it.
Matrix placing(const PackedDib::Place& from, const Box& to) {
    const double x = to.width / (from.width ? from.width : 1), y = to.height / (from.height ? from.height : 1);
    return {x, 0, 0, y, to.at.x - from.x * x, to.at.y - from.y * y};
}

bool drawLayer(EmfPlay& p, const Pixels& layer, const Box& to, const PackedDib::Place& from, int opacity) {
    if (!layer) return false;
    // AlphaBlend takes only upright rectangles, so turned layers go through drawTurned.
    if (p.state.matrix().isTurned())
        return blendTurned(p, layer, from, placing(from, to).then(p.state.matrix()), opacity);
    // Both corners are mapped instead of the size, so that pictures with a common edge also share
    // it in pixels.
    const POINT a = p.state.point(to.at), b = p.state.point({to.at.x + to.width, to.at.y + to.height});
    blendLayer(p.dc, layer, {a.x, a.y, b.x, b.y}, from, opacity);
    return true;
}

// ---- records ----------------------------------------------------------------------------------------------------

// For operations that use only the pattern and the target.
bool fillBox(EmfPlay& p, const Box& to, DWORD rop) {
    const RealPoint end{to.at.x + to.width, to.at.y + to.height};
    if (!p.state.matrix().isTurned()) {
        const POINT a = p.state.point(to.at), b = p.state.point(end);
        return PatBlt(p.dc, a.x, a.y, b.x - a.x, b.y - a.y, rop);
    }
    // PatBlt can't fill a turned box, so it is drawn as a polygon. The null pen keeps an outline
    // from being added.
    const HPEN pen = SelectObject(p.dc, GetStockPen(StockPen::Null));
    // Without its source, a raster operation combines only pattern and target, which one of the 16
    // ROP2 modes can express: PATCOPY corresponds to R2_COPYPEN.
    const int mode = SetROP2(p.dc, modeOf(withoutSource(tableOf(rop))));
    const POINT corners[] = {p.state.point(to.at), p.state.point({end.x, to.at.y}), p.state.point(end),
                             p.state.point({to.at.x, end.y})};
    const bool done = Polygon(p.dc, corners);
    // Later records draw with the same context, so its mode and pen are put back.
    SetROP2(p.dc, mode);
    SelectObject(p.dc, pen);
    return done;
}

bool draw(EmfPlay& p, const PackedDib& dib, const Box& to, const PackedDib::Place& from, DWORD rop) {
    // The bitmap doesn't matter for such operations, so they take the same path as records without
    // one.
    if (!readsSource(tableOf(rop))) return fillBox(p, to, rop);
    if (p.state.matrix().isTurned()) {
        const Pixels layer = layerOf(dib);
        if (!layer) return false;
        // The fourth byte of 32-bit pixels is normally unused and would otherwise count as alpha.
        setAlpha(*layer, [](int, int, const uint8_t*) { return 255; });
        return drawLayer(p, layer, to, from, 255);
    }
    const POINT a = p.state.point(to.at), b = p.state.point({to.at.x + to.width, to.at.y + to.height});
    return dib.draw(p.dc, {a.x, a.y, b.x - a.x, b.y - a.y}, from, rop);
}

// Limits numbers from the file, so that their sums don't overflow.
PackedDib::Place placeOf(RealPoint at, RealPoint size) {
    // Clamped before the conversion, since a double outside the range of int has no defined
    // result.
    const auto number = [](double value) { return int(std::clamp(value, -1e8, 1e8)); };
    return {number(at.x), number(at.y), number(size.x), number(size.y)};
}

// `rop` holds the field after the target box, whatever it means: a raster operation for BitBlt and
// StretchBlt, the blend function for AlphaBlend and the transparent colour for TransparentBlt.
struct Copy {
    Box to;
    DWORD rop = 0;
    PackedDib::Place from{};
    std::optional<PackedDib> dib;
};

// Reads the fields that all records for copies between contexts begin with.
Copy readCopy(EmfPlay& p, bool stretched) {
    // The record's bounds, which aren't needed for drawing.
    p.in.skip(16);
    Copy copy;
    copy.to = readBox(p);
    copy.rop = p.in.u32();
    const RealPoint at = p.finePoint();
    p.in.skip(28); // the source's transform and background
    const uint32_t usage = p.in.u32();
    const Bits bits = readBits(p);
    // The source's size follows the bitmap's offsets, so it has to be read after them. Records
    // that don't stretch have none and use the target's.
    copy.from = placeOf(at, stretched ? p.finePoint() : RealPoint{copy.to.width, copy.to.height});
    if (!p.in.failed()) copy.dib = openBits(p, bits, usage);
    return copy;
}

template <bool stretched>
bool blockCopy(EmfPlay& p) {
    const Copy copy = readCopy(p, stretched);
    if (p.in.failed()) return false;
    if (copy.dib) return draw(p, *copy.dib, copy.to, copy.from, copy.rop);
    // PatBlt is recorded as a BitBlt without a bitmap. A record that ended too early was rejected
    // above, so it doesn't get here as a fill.
    return fillBox(p, copy.to, copy.rop);
}

bool alphaBlend(EmfPlay& p) {
    Copy copy = readCopy(p, true);
    const Pixels layer = copy.dib ? layerOf(*copy.dib) : nullptr;
    if (!layer) return false;
    // The top byte is the alpha format, and 1 means that the pixels have alpha and are already
    // multiplied by it. The byte below is the opacity for the whole picture: 0x01800000 stands for
    // own alpha and opacity 128.
    const bool ownAlpha = copy.rop >> 24 == 1 && copy.dib->depth() == 32;
    if (!ownAlpha) setAlpha(*layer, [](int, int, const uint8_t*) { return 255; });
    return drawLayer(p, layer, copy.to, copy.from, copy.rop >> 16 & 255);
}

bool transparentBlt(EmfPlay& p) {
    Copy copy = readCopy(p, true);
    const Pixels layer = copy.dib ? layerOf(*copy.dib) : nullptr;
    if (!layer) return false;
    setAlpha(*layer, [&](int, int, const uint8_t* pixel) {
        // The mask drops the top byte, which isn't part of the colour.
        return RGB(pixel[2], pixel[1], pixel[0]) == (copy.rop & 0xFFFFFF) ? 0 : 255;
    });
    return drawLayer(p, layer, copy.to, copy.from, 255);
}

// Where the mask is 0, the target stays unchanged.
void applyMask(EmfPlay& p, PixelMemory& layer, const PackedDib::Place& from) {
    // Continues reading where the source bitmap's fields end, so callers must have read exactly
    // those. A mask that is missing or doesn't have 1 bit per pixel leaves the whole layer opaque.
    const int left = p.in.i32(), top = p.in.i32();
    const uint32_t usage = p.in.u32();
    const auto mask = openBits(p, readBits(p), usage);
    const HBITMAP bitmap = mask && mask->depth() == 1 ? mask->toBitmap(true) : nullptr;
    const Pixels ones = pixelsOfBitmap(bitmap);
    setAlpha(layer, [&](int x, int y, const uint8_t*) {
        if (!ones) return 255;
        // The source's starting corner lies on (left, top) of the mask. With from.x 10 and left 3,
        // layer column 12 uses mask column 5. 64 bits are needed because left and top can be any
        // 32-bit numbers.
        const int64_t maskX = int64_t(x) - from.x + left, maskY = int64_t(y) - from.y + top;
        const bool inside = maskX >= 0 && maskY >= 0 && maskX < ones->width && maskY < ones->height;
        // The leftmost pixel is the highest bit, so column 5 is bit 2 of byte 0. Pixels outside
        // the mask become transparent.
        return inside && ones->row(int(maskY))[maskX / 8] >> (7 - maskX % 8) & 1 ? 255 : 0;
    });
    if (bitmap) DeleteObject(bitmap);
}

bool maskBlt(EmfPlay& p) {
    Copy copy = readCopy(p, false);
    const Pixels layer = copy.dib ? layerOf(*copy.dib) : nullptr;
    if (!layer) return false;
    applyMask(p, *layer, copy.from);
    return drawLayer(p, layer, copy.to, copy.from, 255);
}

bool plgBlt(EmfPlay& p) {
    p.in.skip(16);
    // Where the source's upper left, upper right and lower left corners go.
    const RealPoint a = p.finePoint(), b = p.finePoint(), c = p.finePoint(), at = p.finePoint();
    const PackedDib::Place from = placeOf(at, p.finePoint());
    p.in.skip(28);
    const uint32_t usage = p.in.u32();
    const auto dib = openBits(p, readBits(p), usage);
    // The sizes are divisors below, so a source without width or height isn't drawn.
    const Pixels layer = dib && from.width && from.height ? layerOf(*dib) : nullptr;
    if (!layer) return false;
    applyMask(p, *layer, from);
    // One source column moves along a to b, one row along a to c: a width of 10 and b 20 right and
    // 10 below a give m11 = 2 and m12 = 1. The shift then puts the place's corner on a.
    Matrix corners{(b.x - a.x) / from.width, (b.y - a.y) / from.width, (c.x - a.x) / from.height,
                   (c.y - a.y) / from.height};
    corners.dx = a.x - from.x * corners.m11 - from.y * corners.m21;
    corners.dy = a.y - from.x * corners.m12 - from.y * corners.m22;
    return blendTurned(p, layer, from, corners.then(p.state.matrix()), 255);
}

// The two records that contain a bitmap count its rows in memory order.
PackedDib::Place fromMemory(const PackedDib& dib, PackedDib::Place from) {
    // Rows stored from the bottom up are counted from there: in a bitmap 100 high, 20 rows from
    // row 10 begin at 100 - 10 - 20 = 70 from the top.
    if (!dib.topDown()) from.y = dib.height() - from.y - from.height;
    return from;
}

bool stretchDIBits(EmfPlay& p) {
    p.in.skip(16);
    Box to{p.finePoint()};
    const RealPoint at = p.finePoint(), size = p.finePoint();
    const Bits bits = readBits(p);
    const uint32_t usage = p.in.u32();
    const DWORD rop = p.in.u32();
    // Here the target's size comes last, unlike in the records that readCopy reads.
    to.width = p.in.i32();
    to.height = p.in.i32();
    const auto dib = p.in.failed() ? std::nullopt : openBits(p, bits, usage);
    return dib && draw(p, *dib, to, fromMemory(*dib, placeOf(at, size)), rop);
}

bool setDIBitsToDevice(EmfPlay& p) {
    p.in.skip(16);
    const POINT target = p.point();
    const RealPoint at = p.finePoint(), size = p.finePoint();
    const Bits bits = readBits(p);
    const uint32_t usage = p.in.u32();
    const int firstRow = p.in.i32(), rowCount = p.in.i32();
    // If only some rows are stored, they are treated as a bitmap of their own.
    const auto head = p.part(bits.headAt, bits.headSize);
    std::vector<uint8_t> shorter(head.begin(), head.end());
    // The header must be complete before its height at byte 8 is read and replaced.
    if (p.in.failed() || shorter.size() < sizeof(BITMAPINFOHEADER) || rowCount <= 0 || firstRow < 0) return false;
    int32_t height = 0;
    std::memcpy(&height, shorter.data() + 8, sizeof height);
    // The sign tells the order of the rows and must survive.
    height = height < 0 ? -rowCount : rowCount;
    std::memcpy(shorter.data() + 8, &height, sizeof height);
    const auto dib = PackedDib::read(shorter, p.part(bits.rowsAt, bits.rowsSize),
                                     usage == 1 ? PackedDib::Colors::Palette : PackedDib::Colors::Own, p.dc);
    if (!dib) return false;
    PackedDib::Place from = placeOf(at, size);
    // Makes the place relative to the stored rows: row 45 is row 5 if they begin at 40. Both
    // numbers are at most 1e8 in size, so the difference fits. This has to precede fromMemory,
    // which uses the shortened height.
    from.y -= std::min(firstRow, int(1e8));
    const Matrix& device = p.state.deviceMatrix();
    const auto scaled = [](double length) { return cut(std::floor(length + 0.5)); };
    // The record has no target size, so it is derived from the source's.
    return dib->draw(p.dc, {target.x, target.y, scaled(from.width * device.m11), scaled(from.height * device.m22)},
                     fromMemory(*dib, from), SRCCOPY);
}

// Each function starts with p.in behind the record's type and size, and returns whether it could
// draw.
constexpr EmfEntry entries[] = {
    {Emf::BitBlt, blockCopy<false>}, {Emf::StretchBlt, blockCopy<true>},          {Emf::MaskBlt, maskBlt},
    {Emf::PlgBlt, plgBlt},           {Emf::SetDIBitsToDevice, setDIBitsToDevice}, {Emf::StretchDIBits, stretchDIBits},
    {Emf::AlphaBlend, alphaBlend},   {Emf::TransparentBlt, transparentBlt},
};
} // namespace

// The table has static storage, so the span stays valid.
std::span<const EmfEntry> emfPictures() { return entries; }
