#include "drawing_tools/texts/text_picture.h"

#include "common/drawing/mapper.h"
#include "common/drawing/views.h"
#include "platform/graphics/saved_state.h"

namespace {
// What the view shows without the marks of any tool.
void copyView(IVnxView& view, const RECT& area, HDC to) {
    uint32_t state = 0;
    HDC window = nullptr;
    view.GetDrawState(&state);
    view.SetDrawState(state & ~showToolMarks);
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
} // namespace

TextPicture::TextPicture(IVnxView& view, const RECT& area, std::span<const POINT> frame)
    : area(area)
    , original(area.width(), area.height())
    , paper(area.width(), area.height())
    , text(area.width(), area.height())
    , marks(area.width(), area.height())
    , places(mapperOf(view)) {
    if (!*this) return;
    for (const Canvas* canvas : {&original, &paper, &text, &marks})
        SetViewportOrgEx(canvas->dc(), -area.left, -area.top);
    copyView(view, area, original.dc());
    BitBlt(paper.dc(), area.left, area.top, area.width(), area.height(), original.dc(), area.left, area.top, SRCCOPY);
    std::vector<POINT> corners(frame.size());
    places->TransformPoints(frame.data(), corners.data(), uint32_t(corners.size()));
    const SavedState before(paper.dc());
    SelectObject(paper.dc(), GetStockPen(StockPen::White));
    SelectObject(paper.dc(), GetStockBrush(StockBrush::White));
    Polygon(paper.dc(), corners);
    clean();
}

void TextPicture::clean() const {
    BitBlt(text.dc(), area.left, area.top, area.width(), area.height(), paper.dc(), area.left, area.top, SRCCOPY);
}

RECT TextPicture::change() const {
    int left = text.width, right = 0, top = text.height, bottom = 0;
    for (int y = 0; y < text.height; ++y) {
        const uint32_t *from = original.row(y), *now = text.row(y), *shown = marks.row(y);
        const auto differs = [&](int x) { return (from[x] ^ now[x] ^ shown[x]) & 0xFFFFFF; };
        int first = 0, last = text.width;
        while (first < last && !differs(first))
            ++first;
        if (first == last) continue;
        while (!differs(last - 1))
            --last;
        left = std::min(left, first);
        right = std::max(right, last);
        top = std::min(top, y);
        bottom = y + 1;
    }
    if (left >= right) return {};
    return {area.left + left, area.top + top, area.left + right, area.top + bottom};
}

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
    places->TransformPoints(corners, now, 2, {IVnxMapper::toDocument});
    mapper.TransformPoints(now, now, 2);
    const POINT way = {now[0].x - area.left, now[0].y - area.top};
    const bool isAsLarge =
        std::abs(now[1].x - area.right - way.x) <= 1 && std::abs(now[1].y - area.bottom - way.y) <= 1;
    return isAsLarge ? std::optional(way) : std::nullopt;
}

void TextPicture::cover(HDC dc, IVnxMapper& mapper) const {
    if (const auto way = wayTo(mapper))
        BitBlt(dc, area.left + way->x, area.top + way->y, area.width(), area.height(), text.dc(), area.left, area.top,
               SRCCOPY);
}
