/*
 * Keeps several bitmaps of one area of a view and works out from them what to invert on the
 * screen. `original` is the view without marks, `paper` is the same with a white frame, `fine`
 * holds the enlarged letters, `text` the finished picture and `marks` the difference now shown.
 * For an update, clean() restores the background, letters are drawn through the context, finish()
 * reduces them, and change() finds the pixels to update. take() then stores the new difference for
 * invert().
 */
#include "drawing_tools/texts/text_picture.h"

#include <algorithm>

#include "common/drawing/draw_device.h"
#include "common/drawing/mapper.h"
#include "common/drawing/views.h"
#include "drawing/geometry/matrix.h"
#include "drawing/painting/draw_context.h"
#include "platform/graphics/saved_state.h"

namespace {
// Copies the view without the marks of tools.
void copyView(IVnxView& view, const RECT& area, HDC to) {
    uint32_t state = 0;
    HDC window = nullptr;
    view.GetDrawState(&state);
    view.SetDrawState(state & ~showToolMarks);
    // The view must repaint with the marks switched off before its pixels are copied, or they
    // would end up in the background. The old state is set again at the end, even if no device
    // context was available.
    view.Update(&area, nullptr);
    if (SUCCEEDED(view.GetDeviceDC(&window))) {
        BitBlt(to, area.left, area.top, area.width(), area.height(), window, area.left, area.top, SRCCOPY);
        view.ReleaseDeviceDC(window);
    }
    view.SetDrawState(state);
}

Holder<IVnxMapper> mapperOf(IVnxView& view) {
    Holder<IVnxMapper> mapper;
    view.CreateViewMapper(mapper.out(), false);
    return mapper;
}

DrawDevice deviceOf(IVnxView& view) {
    DrawDevice device;
    view.GetDeviceType(&device);
    return device;
}

// The factor that the view uses for antialiasing. Smaller for very large windows, in which typing would become slow.
int factorOf(const DrawDevice& device, const RECT& area) {
    constexpr int usual = 4;
    constexpr int64_t mostPixels = 1 << 25;
    if (device.qualityLevel() != DrawDevice::smooth) return 1;
    const int asked = device.finer & 0xFFFF;
    // A request of 0 or 1 gives the usual factor; larger ones are limited to `finestFactor`.
    int factor = asked > 1 ? std::min(asked, finestFactor) : usual;
    // The limit is 33,554,432 pixels. An area of 1920 x 1080 needs 33,177,600 at factor 4 and
    // keeps it; 2560 x 1440 would need 58,982,400 and drops to 2.
    while (factor > 1 && int64_t(area.width()) * area.height() * factor * factor > mostPixels)
        factor /= 2;
    return factor;
}
} // namespace

TextPicture::TextPicture(IVnxView& view, const RECT& area, std::span<const POINT> frame)
    : area(area)
    , factor(factorOf(deviceOf(view), area))
    , original(area.width(), area.height())
    , paper(area.width(), area.height())
    , text(area.width(), area.height())
    , marks(area.width(), area.height())
    , fine(area.width() * factor, area.height() * factor)
    , places(mapperOf(view)) {
    // Leaves `context` empty, which makes the object convert to false.
    if (!original || !paper || !text || !marks || !fine) return;
    // Lets these bitmaps be drawn in client coordinates although they begin at the corner of the
    // area. `fine` gets its offset from the matrix below instead.
    for (const Canvas* canvas : {&original, &paper, &text, &marks})
        SetViewportOrgEx(canvas->dc(), -area.left, -area.top);
    copyView(view, area, original.dc());
    BitBlt(paper.dc(), area.left, area.top, area.width(), area.height(), original.dc(), area.left, area.top, SRCCOPY);
    std::vector<POINT> corners(frame.size());
    places->TransformPoints(frame.data(), corners.data(), uint32_t(corners.size()));
    {
        const SavedState before(paper.dc());
        SelectObject(paper.dc(), GetStockPen(StockPen::White));
        SelectObject(paper.dc(), GetStockBrush(StockBrush::White));
        Polygon(paper.dc(), corners);
    }

    const double f = factor;
    // Moves the area to the origin and enlarges it. With factor 4 and a left edge of 100, client x
    // 110 becomes 4 * 110 - 400 = 40.
    const tagTRANSFORMMATRIX2D finer = {f, 0, 0, f, -f * area.left, -f * area.top};
    const Holder<IVnxMapper> toLetters = mapperOf(view);
    toLetters->ModifyMapping(nullptr, &finer, nullptr, nullptr, float(factor));
    DrawDevice device = deviceOf(view);
    device.quality = std::min(device.quality, int(DrawDevice::normal));
    device.finer = factor;
    KmfCreateDrawContext(context.out(), fine.dc(), toLetters.get(), nullptr, &device);
}

void TextPicture::clean(const RECT& part) const {
    for (int y = part.top - area.top; y < part.bottom - area.top; ++y) {
        // Each pixel of the paper becomes a square of factor x factor pixels. With factor 4, row 3
        // fills the fine rows 12 to 15: the first is built pixel by pixel, the others are copies.
        uint32_t* const first = fine.row(y * factor);
        for (int x = 0; x < paper.width; ++x)
            std::fill_n(first + x * factor, factor, paper.row(y)[x]);
        for (int copy = 1; copy < factor; ++copy)
            std::copy_n(first, fine.width, fine.row(y * factor + copy));
    }
}

void TextPicture::finish(const RECT& part) const {
    reduceRows(fine, text, factor, part.top - area.top, part.bottom - area.top);
}

RECT TextPicture::change(const RECT& part) const {
    int left = text.width, right = 0, top = text.height, bottom = 0;
    for (int y = part.top - area.top; y < part.bottom - area.top; ++y) {
        const uint32_t *from = original.row(y), *now = text.row(y), *shown = marks.row(y);
        // The difference between original and text should equal the one already shown, and then
        // the three values cancel out. White paper with a black letter that is already inverted
        // gives FFFFFF ^ 000000 ^ FFFFFF = 0. The top byte is not part of the colour and is masked
        // out.
        const auto differs = [&](int x) { return (from[x] ^ now[x] ^ shown[x]) & 0xFFFFFF; };
        int first = 0, last = text.width;
        while (first < last && !differs(first))
            ++first;
        if (first == last) continue;
        // Needs no lower bound, since the pixel at `first` is known to differ.
        while (!differs(last - 1))
            --last;
        left = std::min(left, first);
        right = std::max(right, last);
        top = std::min(top, y);
        bottom = y + 1;
    }
    // No row differed, so the start values are unchanged and the result is an empty rectangle.
    if (left >= right) return {};
    return {area.left + left, area.top + top, area.left + right, area.top + bottom};
}

// Overwrites the difference that invert() draws. The old one must be removed from the view with
// invert() before this call, because afterwards it is no longer known.
void TextPicture::take(const RECT& changed) const {
    for (int y = changed.top - area.top; y < changed.bottom - area.top; ++y)
        for (int x = changed.left - area.left; x < changed.right - area.left; ++x)
            marks.row(y)[x] = (original.row(y)[x] ^ text.row(y)[x]) & 0xFFFFFF;
}

void TextPicture::invert(HDC dc, const RECT& part) const {
    BitBlt(dc, part.left, part.top, part.width(), part.height(), marks.dc(), part.left, part.top, SRCINVERT);
}

std::optional<POINT> TextPicture::wayTo(IVnxMapper& mapper) const {
    const POINT corners[] = {{area.left, area.top}, {area.right, area.bottom}};
    POINT now[2];
    // Goes back to document units with the mapper from the time of the picture, then forward with
    // the current one. That shows where the area lies now.
    places->TransformPoints(corners, now, 2, {IVnxMapper::toDocument});
    mapper.TransformPoints(now, now, 2);
    const POINT way = {now[0].x - area.left, now[0].y - area.top};
    // Both corners must have moved equally, give or take one pixel for rounding. After zooming to
    // double size an area 200 wide would span 400, and there is no way to return.
    const bool isAsLarge =
        std::abs(now[1].x - area.right - way.x) <= 1 && std::abs(now[1].y - area.bottom - way.y) <= 1;
    return isAsLarge ? std::optional(way) : std::nullopt;
}

void TextPicture::cover(HDC dc, IVnxMapper& mapper) const {
    if (const auto way = wayTo(mapper))
        BitBlt(dc, area.left + way->x, area.top + way->y, area.width(), area.height(), text.dc(), area.left, area.top,
               SRCCOPY);
}
