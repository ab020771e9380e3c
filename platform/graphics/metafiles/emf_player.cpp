// Plays the records of enhanced metafiles that change the state: transforms, objects, modes, clips.
#include <algorithm>
#include <array>
#include <cmath>

#include "platform/graphics/metafiles/emf_play.h"
#include "platform/graphics/packed_dib.h"

// The region head is 32 bytes: 8 skipped, the count, 20 skipped. Each rectangle after it takes 16
// bytes, so a count the data cannot hold gives an empty list before anything is read: a count of
// 40 needs 640 bytes.
std::vector<RECT> readRegionData(std::span<const uint8_t> data) {
    ByteReader in(data);
    in.skip(8);
    const size_t count = in.u32();
    in.skip(20);
    std::vector<RECT> rects;
    if (in.failed() || count > in.left() / 16) return rects;
    // Limits coordinates to about 67 million either way, so the width or height of a rectangle
    // still fits an int when a damaged record holds extreme numbers.
    const auto number = [&in] { return std::clamp(in.i32(), -(1 << 26), 1 << 26); };
    for (size_t i = 0; i < count; ++i) {
        const int left = number(), top = number(), right = number(), bottom = number();
        // Empty and reversed rectangles are dropped here, so callers may get fewer than the count
        // promised.
        if (left < right && top < bottom) rects.push_back({left, top, right, bottom});
    }
    return rects;
}

// Maps two opposite corners of each rectangle and sorts them again, because a matrix that mirrors
// an axis swaps left with right or top with bottom. The caller owns the region and must delete it.
HRGN toTargetRegion(const std::vector<RECT>& rects, const Matrix& matrix) {
    std::vector<RECT> mapped;
    // Clamps before the conversion, since turning a double outside the range of int into an int is
    // undefined. Halves round upwards: 2.5 becomes 3 and -2.5 becomes -2.
    const auto number = [](double value) { return int(std::floor(std::clamp(value, -1e8, 1e8) + 0.5)); };
    for (const RECT& rect : rects) {
        const RealPoint a = matrix({double(rect.left), double(rect.top)}),
                        b = matrix({double(rect.right), double(rect.bottom)});
        mapped.push_back({number(std::min(a.x, b.x)), number(std::min(a.y, b.y)), number(std::max(a.x, b.x)),
                          number(std::max(a.y, b.y))});
    }
    return createRegionOf(mapped);
}

namespace {
// Marks an index as the number of a stock object instead of a place in the table: 0x80000005 means
// stock object 5, the null brush.
constexpr uint32_t stockBit = 0x80000000;

// Reads the six numbers one after another in the order of the record. Separate declarators keep
// that order, which arguments of an ordinary function call would not. NaN and numbers of a billion
// or more arrive as 0 through real().
Matrix readMatrix(EmfPlay& p) {
    const double xx = p.real(), xy = p.real(), yx = p.real(), yy = p.real(), dx = p.real(), dy = p.real();
    return {xx, xy, yx, yy, dx, dy};
}

// The matrix precedes the mode in the record, so it is read even for Identity, which doesn't use
// it. Before and After differ in the order of the product, and that order matters as soon as
// scaling meets an offset. An unknown mode leaves the transform as it was.
bool modifyWorld(EmfPlay& p) {
    enum { Identity = 1, Before, After, Set };
    const Matrix matrix = readMatrix(p);
    Matrix& world = p.state.now.world;
    switch (p.in.u32()) {
    case Identity: world = {}; break;
    case Before: world = matrix.then(world); break;
    case After: world = world.then(matrix); break;
    case Set: world = matrix; break;
    default: return false;
    }
    p.state.changed();
    return true;
}

// The template argument is a pointer to the member to set, so one body serves the window and the
// viewport origin.
template <auto place>
bool setPoint(EmfPlay& p) {
    p.state.now.*place = p.finePoint();
    p.state.changed();
    return true;
}

// Extents are accepted in the isotropic and anisotropic modes alone. A zero in either direction is
// refused too, and a refused record leaves the old extent in place.
template <auto place>
bool setExtent(EmfPlay& p) {
    const RealPoint extent = p.finePoint();
    if (p.state.now.mode < MM_ISOTROPIC || extent.x == 0 || extent.y == 0) return false;
    p.state.now.*place = extent;
    p.state.changed();
    return true;
}

// Multiplies the current extent by a fraction for each axis: 1000 with 3 up and 2 down becomes
// 1500. The arithmetic is in doubles, so 100 scaled by 1/3 keeps its fraction. Any zero among the
// four numbers refuses the record before a division.
template <auto place>
bool scaleExtent(EmfPlay& p) {
    const double xUp = p.in.i32(), xDown = p.in.i32(), yUp = p.in.i32(), yDown = p.in.i32();
    if (p.state.now.mode < MM_ISOTROPIC || xUp == 0 || xDown == 0 || yUp == 0 || yDown == 0) return false;
    RealPoint& extent = p.state.now.*place;
    extent = {extent.x * xUp / xDown, extent.y * yUp / yDown};
    p.state.changed();
    return true;
}

// Saves on two stacks that must stay level: the state kept here and the one behind the table.
// restoreState uses one index for both. The limit keeps a file that saves without end from filling
// memory.
bool saveState(EmfPlay& p) {
    constexpr size_t most = 4096;
    if (p.state.saved.size() >= most) return false;
    p.state.saved.push_back(p.state.now);
    p.table.save(p.dc);
    return true;
}

// A negative number counts back from the newest level and a positive one counts from the oldest,
// starting at 1. With three levels saved, -1 gives index 2 and 1 gives index 0; zero gives -1 and
// is refused. The table is restored first, so a failure there leaves the saved states untouched.
bool restoreState(EmfPlay& p) {
    const int64_t number = p.in.i32();
    const int64_t index = number < 0 ? int64_t(p.state.saved.size()) + number : number - 1;
    if (index < 0 || size_t(index) >= p.state.saved.size() || !p.table.restore(p.dc, int(index) + 1)) return false;
    p.state.now = p.state.saved[size_t(index)];
    // Drops the restored level together with the newer ones, so it cannot be restored twice.
    p.state.saved.resize(size_t(index));
    p.state.changed();
    return true;
}

// ---- objects ----------------------------------------------------------------------------------------------------

bool createPen(EmfPlay& p) {
    const size_t index = p.in.u32();
    EmfPen pen;
    pen.style = int(p.in.u32());
    pen.width = p.in.i32();
    // The width is stored as a point, and its second coordinate has no use for a pen.
    p.in.skip(4);
    pen.color = p.color();
    // The check comes before put(), which would clear the index: a record cut short leaves the
    // object stored there alone.
    return !p.in.failed() && p.put(index, pen);
}

bool createDashedPen(EmfPlay& p) {
    const size_t index = p.in.u32();
    // Passes over the places and sizes of a pattern bitmap. The smaller skips below pass over the
    // brush style and the hatch.
    p.in.skip(16);
    EmfPen pen;
    pen.style = int(p.in.u32());
    pen.width = p.in.u32();
    p.in.skip(4);
    pen.color = p.color();
    p.in.skip(4);
    // The number of dashes is limited by the data that is left: a claim of a billion with 12 bytes
    // remaining gives three.
    pen.dashes.resize(std::min<size_t>(p.in.u32(), p.in.left() / 4));
    for (DWORD& dash : pen.dashes)
        dash = p.in.u32() & 0xFFFFFF;
    return !p.in.failed() && p.put(index, pen);
}

bool createBrush(EmfPlay& p) {
    enum { Solid, Null, Hatched };
    const size_t index = p.in.u32();
    const uint32_t style = p.in.u32();
    const COLORREF color = p.color();
    const int hatch = int(p.in.u32());
    HBRUSH brush = style == Hatched ? CreateHatchBrush(hatch, color) : style == Null ? createNullBrush() : nullptr;
    // Unknown styles, and hatches that cannot be created, fall back to a solid brush of the same
    // color, so later records that select this index still find a brush.
    return p.put(index, brush ? brush : CreateSolidBrush(color));
}

template <bool monochrome>
bool createPatternBrush(EmfPlay& p) {
    const size_t index = p.in.u32();
    const auto colors = p.in.u32() == 1 ? PackedDib::Colors::Palette : PackedDib::Colors::Own;
    // The offsets count from the start of the record, not from the reader's position. part()
    // converts them and returns an empty span for one that points into the record head.
    const uint32_t headAt = p.in.u32(), headSize = p.in.u32(), rowsAt = p.in.u32(), rowsSize = p.in.u32();
    const auto dib = PackedDib::read(p.part(headAt, headSize), p.part(rowsAt, rowsSize), colors, p.dc);
    const HBITMAP bitmap = dib ? dib->toBitmap(monochrome) : nullptr;
    if (!bitmap) return false;
    const HBRUSH brush = CreatePatternBrush(bitmap);
    // The bitmap belongs to this function and goes at once, so the brush must not depend on it.
    DeleteObject(bitmap);
    return brush && p.put(index, brush);
}

bool createPalette(EmfPlay& p) {
    const size_t index = p.in.u32();
    p.in.skip(2);
    // Limits the count to the entries that are really present. A palette without entries is
    // refused below and nothing is stored.
    std::vector<PALETTEENTRY> entries(std::min<size_t>(p.in.u16(), p.in.left() / 4));
    for (PALETTEENTRY& entry : entries)
        entry = {p.in.u8(), p.in.u8(), p.in.u8(), p.in.u8()};
    const HPALETTE palette = entries.empty() ? nullptr : CreatePalette(entries);
    return palette && p.put(index, palette);
}

// Numbers 0 to 5 are brushes, 6 to 8 pens and 10 to 17 fonts; 9 and larger numbers fail. Brushes
// are selected at once, while pens and fonts are noted as stale, to be created later. The stock
// fonts all become the same default description with height -12.
bool selectStock(EmfPlay& p, uint32_t number) {
    enum { WhiteBrush, NullBrush = 5, WhitePen, BlackPen, NullPen, FirstFont = 10, LastFont = 17 };
    if (number <= NullBrush) return SelectObject(p.dc, GetStockBrush(StockBrush(number))) != nullptr;
    if (number <= NullPen) {
        p.state.now.pen = {number == NullPen ? PS_NULL : PS_SOLID, 0, number == WhitePen ? RGB(255, 255, 255) : 0, {}};
        p.state.penIsStale = true;
        return true;
    }
    if (number < FirstFont || number > LastFont) return false;
    p.state.now.font = {};
    p.state.now.font.lfHeight = -12;
    p.state.fontIsStale = true;
    return true;
}

// Looks among pens, then fonts, then the table. The order cannot hide an object, because put()
// clears an index in all three places before it stores something there. Pens and fonts are copied
// into the current state.
bool selectObject(EmfPlay& p) {
    const uint32_t index = p.in.u32();
    if (index & stockBit) return selectStock(p, index & ~stockBit);
    if (const auto pen = p.state.pens.find(index); pen != p.state.pens.end()) {
        p.state.now.pen = pen->second;
        p.state.penIsStale = true;
        return true;
    }
    if (const auto font = p.state.fonts.find(index); font != p.state.fonts.end()) {
        p.state.now.font = font->second;
        p.state.fontIsStale = true;
        return true;
    }
    return p.table.select(p.dc, index);
}

bool deleteObject(EmfPlay& p) {
    const size_t index = p.in.u32();
    // A selected pen or font may be deleted, since the current state holds its own copy.
    return p.state.pens.erase(index) + p.state.fonts.erase(index) > 0 || p.table.remove(index);
}

// ---- clips and regions ------------------------------------------------------------------------------------------

bool selectClip(EmfPlay& p) {
    const uint32_t size = p.in.u32();
    const int mode = int(p.in.u32());
    // Without region data the clip is removed. The recorder writes RemoveClip this way, with size
    // 0 and RGN_COPY.
    if (size == 0) {
        p.table.setClip(p.dc, nullptr);
        return mode == RGN_COPY;
    }
    // The rectangles are in pixels of the reference device.
    const HRGN units = toTargetRegion(readRegionData(p.in.bytes(size)), p.state.deviceMatrix());
    const HRGN pixels = toDeviceRegion(p.dc, units);
    // Both regions still belong to this function after the call and are deleted below.
    p.table.combineClip(p.dc, pixels, mode);
    DeleteObject(units);
    return DeleteObject(pixels);
}

template <auto combine>
bool clipBox(EmfPlay& p) {
    const RECT box = p.state.box(p.rect());
    // The reader is checked before combine runs, so a record that is cut short doesn't change the
    // clip.
    return !p.in.failed() && combine(p.dc, box.left, box.top, box.right, box.bottom) != ERRORREGION;
}

// Lends draw a region in target units that exists during the call alone. The region data must be
// next in the reader, so callers have to read the fields before it first.
template <typename Draw>
bool withRegion(EmfPlay& p, uint32_t size, const Draw& draw) {
    const HRGN region = toTargetRegion(readRegionData(p.in.bytes(size)), p.state.matrix());
    const bool done = draw(region);
    DeleteObject(region);
    return done;
}

bool fillRegion(EmfPlay& p) {
    p.in.skip(16);
    const uint32_t size = p.in.u32(), brush = p.in.u32();
    return withRegion(p, size, [&](HRGN region) { return FillRgn(p.dc, region, p.table.get<HBRUSH>(brush)); });
}

bool drawFrame(EmfPlay& p) {
    p.in.skip(16);
    const uint32_t size = p.in.u32(), brush = p.in.u32();
    // The thickness is in logical units. A mirrored axis can make the scaled value negative, hence
    // the absolute values below.
    const double width = p.in.i32() * p.state.matrix().scaleX(), height = p.in.i32() * p.state.matrix().scaleY();
    return withRegion(p, size, [&](HRGN region) {
        return frameRegion(p.dc, region, p.table.get<HBRUSH>(brush), {cut(std::abs(width)), cut(std::abs(height))});
    });
}

template <bool inverts>
bool paintRegion(EmfPlay& p) {
    p.in.skip(16);
    return withRegion(p, p.in.u32(), [&](HRGN region) {
        return inverts ? invertRegion(p.dc, region) : FillRgn(p.dc, region, CurrentBrush(p.dc));
    });
}

bool comment(EmfPlay& p) {
    const auto data = p.in.bytes(p.in.u32());
    // Comments with a second version of the whole picture. They depend on the positions of this file's records, so a
    // changed copy must not contain them.
    constexpr std::string_view secondForm = "EMF+";
    // The size is compared first, so that memcmp doesn't read past a short comment. Such a comment
    // counts as played, although nothing is passed on.
    if (data.size() >= secondForm.size() && std::memcmp(data.data(), secondForm.data(), secondForm.size()) == 0)
        return true;
    return !p.in.failed() && GdiComment(p.dc, data);
}

// The setters return the previous mode, or 0 if they fail.
template <auto set>
bool setMode(EmfPlay& p) {
    return set(p.dc, int(p.in.u32())) != 0;
}

using State = EmfState::Saved;
// Links record numbers to functions. Entries that just return true accept a record without any
// effect, so that it doesn't count as failed.
constexpr EmfEntry entries[] = {
    {Emf::Header, [](EmfPlay&) { return true; }},
    {Emf::SetWindowExt, setExtent<&State::windowExtent>},
    {Emf::SetWindowOrg, setPoint<&State::windowOrigin>},
    {Emf::SetViewportExt, setExtent<&State::viewportExtent>},
    {Emf::SetViewportOrg, setPoint<&State::viewportOrigin>},
    {Emf::SetBrushOrg, [](EmfPlay&) { return true; }}, // ignored: patterns are aligned to the target
    {Emf::SetMapperFlags, [](EmfPlay&) { return true; }},
    {Emf::SetMapMode,
     [](EmfPlay& p) {
         p.state.setMode(int(p.in.u32()));
         return true;
     }},
    {Emf::SetBkMode, setMode<SetBkMode>},
    {Emf::SetPolyFillMode, setMode<SetPolyFillMode>},
    {Emf::SetROP2, setMode<SetROP2>},
    {Emf::SetStretchBltMode, setMode<SetStretchBltMode>},
    {Emf::SetBkColor, [](EmfPlay& p) { return SetBkColor(p.dc, p.color()) != CLR_INVALID; }},
    {Emf::OffsetClipRgn,
     [](EmfPlay& p) {
         const RealPoint by = p.finePoint();
         // Maps both ends of the offset and subtracts, which cancels the origin. With a scale of 2
         // and an origin at 100, an offset of 5 gives 110 - 100 = 10.
         const POINT zero = p.state.point({0, 0}), end = p.state.point(by);
         return OffsetClipRgn(p.dc, end.x - zero.x, end.y - zero.y) != ERRORREGION;
     }},
    {Emf::SetMetaRgn, [](EmfPlay&) { return true; }},
    {Emf::ExcludeClipRect, clipBox<ExcludeClipRect>},
    {Emf::IntersectClipRect, clipBox<IntersectClipRect>},
    {Emf::ScaleViewportExt, scaleExtent<&State::viewportExtent>},
    {Emf::ScaleWindowExt, scaleExtent<&State::windowExtent>},
    {Emf::SaveDC, saveState},
    {Emf::RestoreDC, restoreState},
    {Emf::SetWorldTransform,
     [](EmfPlay& p) {
         p.state.now.world = readMatrix(p);
         p.state.changed();
         return true;
     }},
    {Emf::ModifyWorldTransform, modifyWorld},
    {Emf::SelectObject, selectObject},
    {Emf::CreatePen, createPen},
    {Emf::CreateBrushIndirect, createBrush},
    {Emf::DeleteObject, deleteObject},
    {Emf::SelectPalette,
     [](EmfPlay& p) {
         const HPALETTE palette = p.table.get<HPALETTE>(p.in.u32());
         return palette && SelectPalette(p.dc, palette, false) != nullptr;
     }},
    {Emf::CreatePalette, createPalette},
    {Emf::RealizePalette, [](EmfPlay&) { return true; }},
    {Emf::SetArcDirection,
     [](EmfPlay& p) {
         constexpr uint32_t clockwise = 2;
         p.state.now.clockwise = p.in.u32() == clockwise;
         return true;
     }},
    {Emf::SetMiterLimit, [](EmfPlay& p) { return SetMiterLimit(p.dc, float(p.in.u32())); }},
    {Emf::Comment, comment},
    {Emf::FillRgn, fillRegion},
    {Emf::FrameRgn, drawFrame},
    {Emf::InvertRgn, paintRegion<true>},
    {Emf::PaintRgn, paintRegion<false>},
    {Emf::ExtSelectClipRgn, selectClip},
    {Emf::CreateMonoBrush, createPatternBrush<true>},
    {Emf::CreateDibPatternBrush, createPatternBrush<false>},
    {Emf::ExtCreatePen, createDashedPen},
};

// Merges the four lists into one array on the first call, so a lookup is a single index. Record
// numbers in the lists must stay below 128, and if two lists name the same record, the later one
// wins.
const EmfEntry* findEntry(Emf function) {
    static const auto all = [] {
        std::array<const EmfEntry*, 128> table{};
        for (std::span<const EmfEntry> part :
             {std::span<const EmfEntry>(entries), emfShapes(), emfPictures(), emfTexts()})
            for (const EmfEntry& entry : part)
                table[size_t(entry.function)] = &entry;
        return table;
    }();
    // The number comes from the file, so it is checked against the size of the array. Null means
    // that no function plays it.
    return size_t(function) < all.size() ? all[size_t(function)] : nullptr;
}
} // namespace

// Each record gets a fresh EmfPlay, whose reader starts at the parameters; what must last between
// records is in the table and its state. table.enhanced must be set, because EmfPlay dereferences
// it. False means an unlisted record or one whose function failed.
bool playEnhancedRecord(HDC dc, MetaHandleTable& table, const MetaRecord& record) {
    const EmfEntry* entry = findEntry(Emf(record.function));
    if (!entry) return false;
    EmfPlay play(dc, table, record.parameters);
    return entry->play(play);
}
