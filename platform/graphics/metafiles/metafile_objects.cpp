/*
 * Owns the objects that records create during playback and gives the caller's context back
 * afterwards. The constructor notes the selected objects, brush origin and clip; records then
 * create, select and remove objects by index, and clips they set are intersected with the
 * caller's. Numbers of saved states are kept so that records can reach no others. Two helpers
 * decode stored colours and font fields.
 */
#include "platform/graphics/metafiles/metafile_objects.h"

#include <algorithm>

#include "platform/graphics/context.h"
#include "platform/graphics/metafiles/emf_state.h"

static void destroy(MetaObject& object) {
    std::visit(
        [](auto handle) {
            if constexpr (!std::is_same_v<decltype(handle), std::monostate>) DeleteObject(handle);
        },
        object);
    // The empty alternative marks the place as free for add.
    object = {};
}

MetaHandleTable::MetaHandleTable(HDC dc, size_t count, POINT origin)
    : placed(GetMapMode(dc) >= MM_ISOTROPIC)
    , dc(dc)
    , objects(count)
    , pen(CurrentPen(dc))
    , brush(CurrentBrush(dc))
    , font(CurrentFont(dc)) {
    SetBrushOrgEx(dc, origin.x, origin.y, &brushOrigin);
    // A brush origin other than zero was chosen by the caller and wins over the one just set.
    if (brushOrigin != POINT{}) SetBrushOrgEx(dc, brushOrigin.x, brushOrigin.y);
    callersClip = CreateRectRgn(0, 0, 0, 0);
    // Only the result 1 means that there is a clip, now copied into the region, which had to exist
    // beforehand.
    if (GetClipRgn(dc, callersClip) != 1) {
        DeleteObject(callersClip);
        callersClip = nullptr;
    }
}

MetaHandleTable::~MetaHandleTable() {
    // Going back to the earliest saved state drops the later ones too. The original objects are
    // selected next, because objects still in use by the context can't be deleted.
    if (!saved.empty()) RestoreDC(dc, saved.front());
    SelectObject(dc, pen);
    SelectObject(dc, brush);
    SelectObject(dc, font);
    SetBrushOrgEx(dc, brushOrigin.x, brushOrigin.y);
    for (MetaObject& object : objects)
        destroy(object);
    if (callersClip) DeleteObject(callersClip);
}

// Takes ownership even on failure: an object that finds no place is destroyed, so callers must not
// use it after false.
bool MetaHandleTable::add(MetaObject object) {
    const auto free = std::ranges::find_if(objects, [](const MetaObject& one) { return one.index() == 0; });
    // Damaged headers may announce fewer objects than the records create.
    constexpr size_t most = 65536;
    if (free == objects.end() && objects.size() >= most) {
        destroy(object);
        return false;
    }
    if (free == objects.end())
        objects.push_back(object);
    else
        *free = object;
    return true;
}

bool MetaHandleTable::put(size_t index, MetaObject object) {
    if (index >= objects.size()) {
        destroy(object);
        return false;
    }
    destroy(objects[index]);
    objects[index] = object;
    return true;
}

bool MetaHandleTable::remove(size_t index) {
    if (index >= objects.size() || objects[index].index() == 0) return false;
    destroy(objects[index]);
    return true;
}

bool MetaHandleTable::select(HDC target, size_t index) {
    if (const HPEN chosen = get<HPEN>(index)) return SelectObject(target, chosen) != nullptr;
    if (const HBRUSH chosen = get<HBRUSH>(index)) return SelectObject(target, chosen) != nullptr;
    if (const HFONT chosen = get<HFONT>(index)) return SelectObject(target, chosen) != nullptr;
    if (const HRGN chosen = get<HRGN>(index)) {
        setClip(target, chosen);
        return true;
    }
    // A palette counts as selected, but the context isn't changed.
    return get<HPALETTE>(index) != nullptr;
}

void MetaHandleTable::setClip(HDC target, HRGN region) const {
    // If both are null, the clip is removed altogether.
    SelectClipRgn(target, region ? region : callersClip);
    if (region) keepCallersClip(target);
}

void MetaHandleTable::combineClip(HDC target, HRGN region, int mode) const {
    if (mode == RGN_COPY) return setClip(target, region);
    // Modes such as RGN_OR can reach outside the caller's clip, hence the intersection afterwards.
    ExtSelectClipRgn(target, region, mode);
    keepCallersClip(target);
}

void MetaHandleTable::keepCallersClip(HDC target) const {
    if (callersClip) ExtSelectClipRgn(target, callersClip, RGN_AND);
}

void MetaHandleTable::save(HDC target) {
    if (const int state = SaveDC(target)) saved.push_back(state);
}

bool MetaHandleTable::restore(HDC target, int state) {
    // With three saved states, -1 gives index 2 and 1 gives index 0. The number 0 gives -1 and is
    // refused.
    const int index = state < 0 ? int(saved.size()) + state : state - 1;
    if (index < 0 || size_t(index) >= saved.size()) return false;
    const int number = saved[size_t(index)];
    // Restoring a state also uses up those saved after it.
    saved.resize(size_t(index));
    return RestoreDC(target, number);
}

COLORREF colorOf(HDC dc, uint32_t stored) {
    constexpr uint32_t paletteIndex = 1;
    // 0x01000005 means entry 5 of the palette. Without a palette, or with an index past its end,
    // the lower 24 bits are taken as the colour itself.
    if (stored >> 24 == paletteIndex) {
        const auto context = contexts().find(dc);
        const size_t index = stored & 0xFFFF;
        if (context && context->state.palette && index < context->state.palette->entries.size()) {
            const PALETTEENTRY& entry = context->state.palette->entries[index];
            return RGB(entry.peRed, entry.peGreen, entry.peBlue);
        }
    }
    return stored & 0xFFFFFF;
}

void readFontKind(ByteReader& in, LOGFONT& font) {
    font.lfItalic = in.u8() != 0;
    font.lfUnderline = in.u8() != 0;
    font.lfStrikeOut = in.u8() != 0;
    font.lfCharSet = in.u8();
    // Two precisions and the quality, which aren't used.
    in.skip(3);
    font.lfPitchAndFamily = in.u8();
}
