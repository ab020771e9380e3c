/*
 * Copies blocks of pixels between contexts, or from pictures in memory, with raster operations,
 * masks or opacity. Most functions describe the source as a BlockCopy, and sendCopy() then records
 * it, maps the target rectangle to pixels and hands it to the sink. Operations that don't read a
 * source are passed to PatBlt(). SetDIBitsToDevice() goes to the sink itself, since its size isn't
 * mapped.
 */
#include "platform/geometry/plane.h"
#include "platform/graphics/context.h"
#include "platform/graphics/dib.h"

namespace {

struct Place {
    int x, y, width, height;
    // Numbers small enough that their sums don't overflow.
    bool sound() const {
        // Below 2^30 each, two numbers add up to less than 2^31, so x + width fits an int. The
        // 64-bit llabs also copes with the smallest int, whose absolute value doesn't fit 32 bits.
        return std::max({std::llabs(x), std::llabs(y), std::llabs(width), std::llabs(height)}) < 1 << 30;
    }
};

// The rectangle in device pixels, and whether the mapping or a negative size mirrors it.
struct DeviceBox {
    RECT box;
    bool turnedX, turnedY;

    // Both corners are mapped before they are compared, so a negative width and a mirroring
    // mapping cancel out. Without a mapping, x = 100 and width = -50 give the corners 100 and 50:
    // a turned box from 50 to 100.
    DeviceBox(const Mapping& mapping, const Place& place) {
        POINT a = mapping.toPixel({place.x, place.y});
        POINT b = mapping.toPixel({place.x + place.width, place.y + place.height});
        turnedX = a.x > b.x;
        turnedY = a.y > b.y;
        box = boxBetween(a, b);
    }
};

bool sendCopy(Context& context, const Place& place, BlockCopy copy, DWORD rop, bool blends) {
    if (!place.sound()) return false;
    // The recorder gets the logical rectangle, before the mapping is applied.
    if (auto* recorder = context.recorder())
        recorder->copy(
            {RECT{place.x, place.y, place.x + place.width, place.y + place.height}, copy, rop, blends, copy.opacity});
    DeviceBox to(context.state.mapping, place);
    copy.to = to.box;
    // Exclusive or, because a source and a target that are both mirrored give an upright picture.
    copy.mirrorX ^= to.turnedX;
    copy.mirrorY ^= to.turnedY;
    // An empty copy counts as success, and the sink needn't deal with it.
    if (copy.to.empty() || copy.from.empty()) return true;
    return blends ? context.sink().blend(context.state, copy) : context.sink().copy(context.state, copy);
}

// The source's pixels. A plain monochrome source gets the text and background colour of the target.
class CopySource {
public:
    CopySource(HDC dc, const Context& target, const Place& place)
        : context(contexts().find(dc)) {
        const Bitmap* pixels = context ? context->sink().pixels() : nullptr;
        if (!pixels || !place.sound()) return;
        DeviceBox from(context->state.mapping, place);
        copy = {*pixels, from.box, {}, from.turnedX, from.turnedY};
        copy.lock = context->sink().lock();
        // In GDI, a coloured source that is copied to a monochrome target becomes one where it has
        // its own context's background colour.
        copy.ones = context->state.backgroundColor;
        auto monochrome = [](const Context& one) { return one.state.bitmap && one.state.bitmap->monochrome; };
        if (monochrome(*context) && !monochrome(target)) {
            setColor(0, target.state.textColor);
            setColor(1, target.state.backgroundColor);
            // This refers to the array in this object instead of copying it, so the CopySource has
            // to live until the copy is drawn.
            copy.source.colors = colors;
        }
        found = true;
    }
    explicit operator bool() const { return found; }

    BlockCopy copy;

private:
    // RGBQUAD stores blue first, while a COLORREF has red in its lowest byte.
    void setColor(int index, COLORREF color) { colors[index] = {GetBValue(color), GetGValue(color), GetRValue(color)}; }
    ContextPointer context;
    RGBQUAD colors[2];
    bool found = false;
};

} // namespace

bool BitBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, DWORD rop) {
    return StretchBlt(target, x, y, width, height, source, sourceX, sourceY, width, height, rop);
}

bool StretchBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, DWORD rop) {
    // Checked before the source is looked up, so such operations work without a source context.
    if (!readsSource(tableOf(rop))) return PatBlt(target, x, y, width, height, rop);
    auto context = contexts().find(target);
    if (!context) return false;
    CopySource from(source, *context, {sourceX, sourceY, sourceWidth, sourceHeight});
    if (!from) return false;
    from.copy.table = tableOf(rop);
    return sendCopy(*context, {x, y, width, height}, from.copy, rop, false);
}

// The mask is converted to two clip regions, for its ones and zeros, and each operation is drawn in one of them.
bool MaskBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, HBITMAP mask,
             int maskX, int maskY, DWORD foregroundRop, DWORD backgroundRop) {
    auto context = contexts().find(target);
    Pixels pixels = pixelsOfBitmap(mask);
    if (!context || !pixels || pixels->bitsPerPixel != 1 || !Place{x, y, width, height}.sound()) return false;
    // The mask isn't scaled: one of its pixels belongs to one device pixel of the target box.
    RECT box = DeviceBox(context->state.mapping, {x, y, width, height}).box;
    Bitmap view = viewOf(*pixels);
    Runs ones;
    for (int row = 0; row < box.height(); ++row)
        for (int column = 0; column < box.width(); ++column) {
            POINT at{maskX + column, maskY + row};
            // A mask that is too small fails here, before anything is drawn.
            if (!view.bounds.contains(at)) return false;
            if (!view.pixel(at.x, at.y)) continue;
            Run run{box.top + row, box.left + column, box.left + column + 1};
            // Joins neighbours in a row: ones in columns 3, 4 and 5 become a single run from 3 to
            // 6, with the right end excluded.
            if (!ones.empty() && ones.back().y == run.y && ones.back().right == run.left)
                ++ones.back().right;
            else
                ones.push_back(run);
        }
    Region foreground(ones), background(box);
    background -= foreground;
    // Taken before the loop, which replaces the context's clip. Each part is cut with it, so
    // nothing is drawn outside the caller's clip.
    auto clip = context->state.clip;
    bool done = true;
    for (auto [part, rop] : {std::pair(&foreground, foregroundRop), std::pair(&background, backgroundRop)}) {
        if (clip) *part &= *clip;
        const int state = SaveDC(target);
        context->setClip(std::make_shared<Region>(*part));
        // The recorder has to learn of the clip separately, whereas SaveDC() and RestoreDC()
        // record themselves.
        if (auto* recorder = context->recorder()) recorder->selectClip(part->rects(), RGN_COPY);
        // The copy stands before "&& done", so the second part is drawn even if the first one
        // failed.
        done = BitBlt(target, x, y, width, height, source, sourceX, sourceY, rop) && done;
        RestoreDC(target, state);
    }
    return done;
}

bool AlphaBlend(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, int opacity) {
    auto context = contexts().find(target);
    if (!context || opacity < 0 || opacity > 255) return false;
    CopySource from(source, *context, {sourceX, sourceY, sourceWidth, sourceHeight});
    if (!from) return false;
    from.copy.opacity = opacity;
    return sendCopy(*context, {x, y, width, height}, from.copy, SRCCOPY, true);
}

int StretchDIBits(HDC dc, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth,
                  int sourceHeight, const void* bits, const BITMAPINFO& info, DWORD rop) {
    auto context = contexts().find(dc);
    if (!context) return 0;
    if (!readsSource(tableOf(rop))) return PatBlt(dc, x, y, width, height, rop) ? std::abs(height) : 0;
    auto picture = openDib(info, bits);
    if (!picture || !Place{sourceX, sourceY, sourceWidth, sourceHeight}.sound()) return 0;
    int rows = std::abs(sourceHeight), columns = std::abs(sourceWidth);
    // A negative size extends to the left or downwards in row numbers: sourceX = 100 and
    // sourceWidth = -40 give the columns 60 to 99, mirrored.
    int left = std::min(sourceX, sourceX + sourceWidth), low = std::min(sourceY, sourceY + sourceHeight);
    // Turns the caller's row number into a row of the view, which counts from the top.
    int top = picture->layout.topRow(low, rows);
    BlockCopy copy{picture->view, {left, top, left + columns, top + rows}, {}, sourceWidth < 0, sourceHeight < 0};
    copy.table = tableOf(rop);
    copy.ones = context->state.backgroundColor;
    // The result is the height of the whole picture, not the number of rows drawn.
    return sendCopy(*context, {x, y, width, height}, copy, rop, false) ? picture->layout.height : 0;
}

int SetDIBitsToDevice(HDC dc, int x, int y, int width, int height, int sourceX, int sourceY, int firstRow, int rowCount,
                      const void* bits, const BITMAPINFO& info) {
    auto context = contexts().find(dc);
    auto picture = openDib(info, bits, firstRow, rowCount);
    if (!context || !picture || width < 0 || height < 0 || !Place{x, y, width, height}.sound() ||
        !Place{sourceX, sourceY}.sound())
        return 0;
    int top = picture->layout.topRow(sourceY, height);
    BlockCopy copy{picture->view, {sourceX, top, sourceX + width, top + height}};
    copy.ones = context->state.backgroundColor;
    // The size is in pixels, independent of the mapping.
    POINT at = context->state.mapping.toPixel({x, y});
    copy.to = {at.x, at.y, at.x + width, at.y + height};
    if (auto* recorder = context->recorder()) recorder->copy({RECT{x, y, x + width, y + height}, copy});
    return copy.to.empty() || context->sink().copy(context->state, copy) ? rowCount : 0;
}

bool GdiComment(HDC dc, std::span<const uint8_t> data) {
    auto context = contexts().find(dc);
    if (!context) return false;
    // Comments matter to recordings alone; other contexts accept and ignore them.
    if (auto* recorder = context->recorder()) recorder->comment(data);
    return true;
}
