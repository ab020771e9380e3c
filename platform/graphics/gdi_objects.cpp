/*
 * Creates, selects and deletes the pens, brushes and bitmaps that contexts draw with. Pens and
 * brushes are immutable once made and live in handle tables as shared pointers. Selecting one
 * stores both its handle and a shared pointer in the context's state, so deleting the handle
 * doesn't destroy an object that is still selected. Stock objects sit in the same tables but are
 * never removed by DeleteObject.
 */
#include "platform/graphics/context.h"

namespace {

constexpr COLORREF black = RGB(0, 0, 0), white = RGB(255, 255, 255);

HPEN addPen(Pen pen) { return pens().add(std::make_shared<const Pen>(std::move(pen))); }
HBRUSH addBrush(Brush brush) { return brushes().add(std::make_shared<const Brush>(std::move(brush))); }

// GetStockPen and GetStockBrush use the enum value as an index, so the order of these arrays must
// match StockPen and StockBrush.
struct StockObjects {
    HPEN pens[3] = {addPen({PS_SOLID, 1, white}), addPen({PS_SOLID, 1, black}), addPen({PS_NULL, 1, black})};
    HBRUSH brushes[6] = {addBrush({Brush::Solid, white}),
                         addBrush({Brush::Solid, RGB(192, 192, 192)}),
                         addBrush({Brush::Solid, RGB(128, 128, 128)}),
                         addBrush({Brush::Solid, RGB(64, 64, 64)}),
                         addBrush({Brush::Solid, black}),
                         addBrush({Brush::Null})};
};

const StockObjects& stock() {
    // Made on first use and only once, so the stock handles stay the same for the whole run.
    static const StockObjects objects;
    return objects;
}

template <typename Handle, size_t count>
bool among(const Handle (&handles)[count], Handle handle) {
    return std::find(handles, handles + count, handle) != handles + count;
}

// Returns the handle that was selected before.
template <typename Handle, typename Object>
Handle exchange(SelectedObject<Handle, const Object>& place, Handle handle, std::shared_ptr<const Object> object) {
    Handle old = place.handle;
    place = {handle, std::move(object)};
    return old;
}

} // namespace

HPEN SelectObject(HDC dc, HPEN pen) {
    auto context = contexts().find(dc);
    auto object = pens().find(pen);
    if (!context || !object) return nullptr;
    // The recorder gets the object itself, not the handle, which may be deleted later.
    if (auto* recorder = context->recorder()) recorder->select(*object);
    return exchange(context->state.pen, pen, std::move(object));
}

HBRUSH SelectObject(HDC dc, HBRUSH brush) {
    auto context = contexts().find(dc);
    auto object = brushes().find(brush);
    if (!context || !object) return nullptr;
    if (auto* recorder = context->recorder()) recorder->select(*object);
    return exchange(context->state.brush, brush, std::move(object));
}

HBITMAP SelectObject(HDC dc, HBITMAP bitmap) {
    auto context = contexts().find(dc);
    auto object = bitmaps().find(bitmap);
    // The sink may refuse the bitmap, so it is asked before the state changes.
    if (!context || !object || !context->sink().selectBitmap(*object)) return nullptr;
    HBITMAP old = exchange(context->state.bitmap, bitmap, std::move(object));
    // Sent only once the state holds the new bitmap, since the sink is given that state.
    context->sink().clipChanged(context->state);
    // With no earlier bitmap, the new handle is returned, because null would look like a failure.
    return old ? old : bitmap;
}

HPEN CurrentPen(HDC dc) {
    auto context = contexts().find(dc);
    return context ? context->state.pen.handle : nullptr;
}

HBRUSH CurrentBrush(HDC dc) {
    auto context = contexts().find(dc);
    return context ? context->state.brush.handle : nullptr;
}

HBITMAP CurrentBitmap(HDC dc) {
    auto context = contexts().find(dc);
    return context ? context->state.bitmap.handle : nullptr;
}

// Deleting a stock object reports success but does nothing, so it stays usable for other callers.
bool DeleteObject(HPEN pen) { return among(stock().pens, pen) || pens().remove(pen); }
bool DeleteObject(HBRUSH brush) { return among(stock().brushes, brush) || brushes().remove(brush); }
bool DeleteObject(HBITMAP bitmap) { return bitmaps().remove(bitmap) != nullptr; }
bool DeleteObject(HRGN region) { return regions().remove(region) != nullptr; }
bool DeleteObject(HPALETTE palette) { return palettes().remove(palette) != nullptr; }

HPEN CreatePen(int style, int width, COLORREF color) {
    if (style < PS_SOLID || style > PS_INSIDEFRAME) return nullptr;
    // This kind of pen can be dashed only if it is one pixel wide; wider ones are solid.
    if (width > 1 && style != PS_NULL && style != PS_INSIDEFRAME) style = PS_SOLID;
    // A negative width becomes 0. A PS_DASH pen of width 3 arrives here as PS_SOLID with width 3,
    // and GetPenInfo reports it that way.
    return addPen({style, std::max(0, width), color});
}

HPEN ExtCreatePen(int style, int width, COLORREF color, std::span<const DWORD> dashes) {
    constexpr int knownBits = 15 | 0x300 | 0x3000 | PS_GEOMETRIC;
    int kind = style & 15;
    // The low four bits select the kind of line. Styles with bits outside the mask are refused,
    // not trimmed.
    if ((style & ~knownBits) || kind > PS_USERSTYLE || width < 0 || dashes.size() > 16) return nullptr;
    // Sixteen 32-bit lengths can't overflow a 64-bit sum, so the limit below is tested against the
    // true total.
    uint64_t total = 0;
    for (DWORD dash : dashes)
        total += dash;
    // A pattern of zero length would never advance along a line. Single zeros are fine: 0 and 5
    // pass, 0 and 0 don't.
    if (kind == PS_USERSTYLE && (total == 0 || total > INT32_MAX)) return nullptr;
    // Only geometric pens keep their width; others are always 1 wide.
    return addPen({style, style & PS_GEOMETRIC ? width : 1, color, {dashes.begin(), dashes.end()}});
}

HBRUSH CreateSolidBrush(COLORREF color) { return addBrush({Brush::Solid, color}); }

HBRUSH CreateHatchBrush(int hatch, COLORREF color) {
    if (hatch < HS_HORIZONTAL || hatch > HS_DIAGCROSS) return nullptr;
    return addBrush({Brush::Hatch, color, hatch});
}

HBRUSH CreatePatternBrush(HBITMAP pattern) {
    auto bitmap = bitmaps().find(pattern);
    // The brush gets its own copy of the pixels, so drawing into the bitmap or deleting it later
    // doesn't change the brush. An unknown handle and a failed copy both end in the null test
    // below, before `bitmap` is used again.
    Pixels copy = bitmap ? copyPixels(*bitmap->pixels) : nullptr;
    if (!copy) return nullptr;
    return addBrush({Brush::Pattern, 0, 0, pattern, {copy, bitmap->monochrome}});
}

HPEN GetStockPen(StockPen pen) { return stock().pens[int(pen)]; }
HBRUSH GetStockBrush(StockBrush brush) { return stock().brushes[int(brush)]; }

std::optional<LOGPEN> GetPenInfo(HPEN handle) {
    auto pen = pens().find(handle);
    if (!pen) return std::nullopt;
    return LOGPEN{pen->style, pen->width, pen->color};
}
