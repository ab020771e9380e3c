// Plays the records of old metafiles. Parameters are stored in reverse order, most of them as 16-bit numbers.
#include <algorithm>
#include <array>
#include <cstdlib>

#include "platform/base/reader.h"
#include "platform/base/text.h"
#include "platform/graphics/metafiles/metafile_objects.h"
#include "platform/graphics/metafiles/metafile_regions.h"
#include "platform/graphics/metafiles/symbol_text.h"
#include "platform/graphics/metafiles/wmf_file.h"
#include "platform/graphics/packed_dib.h"
#include "platform/graphics/text.h"

namespace {
// What a record needs while it plays. The helpers move `in` forward, so they must be called in the
// order of the file. Values are therefore read into locals before they are passed on, because C++
// doesn't fix the order in which the arguments of a function are evaluated. `table` outlives the
// record and carries objects and settings such as `breakExtra` to later ones.
struct Play {
    HDC dc;
    MetaHandleTable& table;
    ByteReader in;

    POINT point() { // y is stored first
        const int y = in.i16(), x = in.i16();
        return {x, y};
    }
    SIZE size() {
        const POINT both = point();
        return {both.x, both.y};
    }
    RECT rect() {
        // The variables of one declaration are initialized from left to right, which this and the
        // other lists of reads count on.
        const int bottom = in.i16(), right = in.i16(), top = in.i16(), left = in.i16();
        return {left, top, right, bottom};
    }
    std::vector<POINT> points(size_t count) {
        std::vector<POINT> list;
        // Each point takes 4 bytes. A count beyond the data, such as 100 with 40 bytes left (100 >
        // 10), gives an empty list before memory is reserved. The skip runs past the end so that
        // polyPolygon() can see the failure.
        if (count > in.left() / 4) count = 0, in.skip(SIZE_MAX);
        list.reserve(count);
        for (; count > 0; --count) {
            // Lists of points have x first, unlike single points.
            const int x = in.i16(), y = in.i16();
            list.push_back({x, y});
        }
        return list;
    }
    PackedDib::Colors colors() { return in.u16() == 1 ? PackedDib::Colors::Palette : PackedDib::Colors::Own; }
    COLORREF color() { return colorOf(dc, in.u32()); }
};

// Shared by window and viewport, which differ only in `get` and `set`. An origin of (10, 20) moved
// by (5, -5) becomes (15, 15).
bool offsetOrigin(Play& p, bool (*get)(HDC, POINT*), bool (*set)(HDC, int, int, POINT*)) {
    const POINT by = p.point();
    POINT origin;
    return get(p.dc, &origin) && set(p.dc, origin.x + by.x, origin.y + by.y, nullptr);
}

bool scaleExtent(Play& p, bool (*get)(HDC, SIZE*), bool (*set)(HDC, int, int, SIZE*)) {
    // For each axis the divisor is stored before the factor, and y comes before x.
    const int yDown = p.in.i16(), yUp = p.in.i16(), xDown = p.in.i16(), xUp = p.in.i16();
    SIZE extent;
    if (!yDown || !xDown || !get(p.dc, &extent)) return false;
    // Multiplying first keeps precision: 300 * 2 / 3 is 200, while 2 / 3 alone would be 0. The
    // product needs 64 bits, since repeated scaling can make the extent much larger than a stored
    // number.
    return set(p.dc, int(int64_t(extent.cx) * xUp / xDown), int(int64_t(extent.cy) * yUp / yDown), nullptr);
}

// With `placed` set, the record counts as done but changes nothing, and the viewport records below
// do the same. Those for the window still apply, so the picture keeps its own units within the
// given place.
bool setMapMode(Play& p) {
    const int mode = p.in.u16();
    return p.table.placed || SetMapMode(p.dc, mode) != 0;
}

bool createPen(Play& p) {
    const int style = p.in.u16(), width = p.in.i16();
    // The width is stored as a point, whose y has no use.
    p.in.skip(2);
    const COLORREF color = p.color();
    constexpr int capsAndJoins = 0x3F00;
    HPEN pen = nullptr;
    // Caps and joins need a geometric pen. It is solid, since the lower bits of the style aren't
    // passed on. Widths of -1 to 1, null pens and styles without these bits go to CreatePen()
    // instead.
    if ((style & capsAndJoins) && std::abs(width) > 1 && (style & 15) != PS_NULL)
        pen = ExtCreatePen(PS_GEOMETRIC | (style & capsAndJoins), std::abs(width), color);
    if (!pen) pen = CreatePen(style & 15, std::abs(width), color);
    // A refused style still gives a solid pen. Later records name objects by their index, so a pen
    // left out would shift those that follow.
    return p.table.add(pen ? pen : CreatePen(PS_SOLID, std::abs(width), color));
}

bool createBrush(Play& p) {
    enum { Solid, Null, Hatched };
    const int style = p.in.u16();
    const COLORREF color = p.color();
    const int hatch = p.in.u16();
    // Unknown styles and refused hatches end as a solid brush of the same color, which keeps the
    // place in the table filled.
    HBRUSH brush = style == Hatched ? CreateHatchBrush(hatch, color) : nullptr;
    if (style == Null) // a new brush instead of a stock object, since records may delete it
        brush = createNullBrush();
    return p.table.add(brush ? brush : CreateSolidBrush(color));
}

bool createFont(Play& p) {
    LOGFONT font;
    font.lfHeight = p.in.i16();
    font.lfWidth = p.in.i16();
    font.lfEscapement = p.in.i16();
    font.lfOrientation = p.in.i16();
    font.lfWeight = p.in.i16();
    readFontKind(p.in, font);
    if (p.in.failed()) return false;
    // The name may be shorter than 32 bytes or missing, so the check for failure comes before it.
    // Without a zero byte, find() returns npos and substr() keeps the whole name.
    const std::string_view face = p.in.text(std::min<size_t>(p.in.left(), 32));
    font.lfFaceName = toUtf8(face.substr(0, face.find('\0')));
    return p.table.add(CreateFontIndirect(font));
}

bool createPalette(Play& p) {
    p.in.skip(2);
    // Limited by the data that is left, so a damaged count can't ask for more entries than the
    // record could hold.
    std::vector<PALETTEENTRY> entries(std::min<size_t>(p.in.u16(), p.in.left() / 4));
    // Unlike the arguments of a function, values in braces are evaluated from left to right, so
    // these reads may stand in one expression.
    for (PALETTEENTRY& entry : entries)
        entry = {p.in.u8(), p.in.u8(), p.in.u8(), p.in.u8()};
    const HPALETTE palette = entries.empty() ? nullptr : CreatePalette(entries);
    return palette && p.table.add(palette);
}

// An old device-dependent bitmap: ten bytes of header, then rows padded to 2 bytes.
HBITMAP readDeviceBitmap(ByteReader& in, size_t skippedAfterHead) {
    in.skip(2);
    const int width = in.i16(), height = in.i16();
    // Skips the stored size of a row, which is calculated from width and depth below.
    in.skip(2);
    const int planes = in.u8(), depth = in.u8();
    in.skip(skippedAfterHead);
    // Must come before the sizes are calculated, since a negative number would become huge as
    // size_t.
    if (width <= 0 || height <= 0 || planes != 1) return nullptr;
    // Rounds up to whole words: 17 pixels of 1 bit give (17 + 15) / 16 * 2 = 4 bytes, 16 pixels
    // give 2.
    const size_t rowBytes = (size_t(width) * size_t(depth) + 15) / 16 * 2;
    const auto rows = in.bytes(rowBytes * size_t(height));
    return in.failed() ? nullptr : CreateBitmap(width, height, depth, rows.data());
}

// Takes over `pattern`, which may be null, and deletes it: the brush doesn't need the bitmap once
// it has been created.
bool addPatternBrush(Play& p, HBITMAP pattern) {
    const HBRUSH brush = pattern ? CreatePatternBrush(pattern) : nullptr;
    if (pattern) DeleteObject(pattern);
    // On failure, another brush must take the place, since later records count on it.
    return p.table.add(brush ? brush : CreateSolidBrush(0));
}

bool createDibBrush(Play& p) {
    constexpr int plainPattern = 3;
    const bool monochrome = p.in.u16() == plainPattern;
    const auto colors = p.colors();
    const auto dib = PackedDib::read(p.in.bytes(p.in.left()), colors, p.dc);
    // A bitmap that can't be read is passed on as null, so that a black brush fills its place.
    return addPatternBrush(p, dib ? dib->toBitmap(monochrome) : nullptr);
}

bool createRegion(Play& p) {
    p.in.skip(10);
    const int scans = p.in.i16();
    p.in.skip(10);
    std::vector<RECT> rects;
    // Checks for failure in both loops, since damaged counts could otherwise add many rectangles
    // that aren't in the data.
    for (int i = 0; i < scans && !p.in.failed(); ++i) {
        // `count` is the number of left and right borders, not of rectangles: 4 gives two of them,
        // side by side between `top` and `bottom`. These are read as unsigned together with it,
        // and the casts below restore the sign, so 0xFFF6 becomes -10.
        const int count = p.in.u16(), top = p.in.u16(), bottom = p.in.u16();
        for (int at = 0; at + 1 < count && !p.in.failed(); at += 2) {
            const int left = p.in.i16(), right = p.in.i16();
            rects.push_back({left, int16_t(top), right, int16_t(bottom)});
        }
        // Each scan repeats its count at the end.
        p.in.skip(2);
    }
    return p.table.add(createRegionOf(rects));
}

bool polyPolygon(Play& p) {
    std::vector<int> counts(std::min<size_t>(p.in.u16(), p.in.left() / 2));
    // All counts stand before the first point, so their sum must be known before the points are
    // read. Counts of 3, 0 and 4 give 7 points; removing the 0 afterwards leaves the points
    // matched to the other figures.
    size_t total = 0;
    for (int& count : counts)
        total += size_t(count = p.in.u16());
    const std::vector<POINT> points = p.points(total);
    std::erase(counts, 0); // some programs write empty figures
    return !p.in.failed() && PolyPolygon(p.dc, points, counts);
}

// `letters` is UTF-8. `codePage` is that of the stored bytes, which joinedAdvances() gets to match
// the stored widths with the letters.
struct Text {
    std::string letters;
    UINT codePage = 0;
};

// Decodes with the font that is selected at this moment, so the records that select fonts must
// have been played before.
Text readText(Play& p, size_t length) {
    LOGFONT font;
    GetFontInfo(CurrentFont(p.dc), &font);
    const std::string_view bytes = p.in.text(length);
    // 1252 has one byte for each character, which suits fonts of signs, where each byte stands for
    // one sign.
    if (hasSigns(font)) return {symbolText(p.dc, font, bytes), 1252};
    const UINT codePage = codePageOfCharset(font.lfCharSet);
    return {toUtf8(bytes, codePage), codePage};
}

// The widths of the characters in justified lines, whose spaces are wider.
std::vector<int> widenedBlanks(Play& p, std::string_view text) {
    std::vector<int> advances;
    // An empty list makes the callers pass null, so that ExtTextOut() uses the widths of the font.
    if (!p.table.breakExtra || !GetTextExtentExPoint(p.dc, text, 0, nullptr, &advances, nullptr)) return {};
    size_t at = 0;
    int before = 0;
    // Turns the running ends into single widths. For "a b" with ends at 5, 8 and 13 and 2 extra
    // units, they become 5, 3 + 2 = 5 and 5. `end` keeps the old value, because the next character
    // needs it after `advance` is overwritten.
    for (int& advance : advances) {
        const int end = advance;
        advance = end - before + (nextCodePoint(text, at) == ' ' ? p.table.breakExtra : 0);
        before = end;
    }
    return advances;
}

bool textOut(Play& p) {
    const size_t length = p.in.u16();
    const std::string text = readText(p, length).letters;
    // Text is filled up to whole words: 5 bytes take 6. Without the skip, the position would be
    // read one byte too early.
    p.in.skip(length % 2);
    const POINT at = p.point();
    const std::vector<int> advances = widenedBlanks(p, text);
    return !p.in.failed() &&
           ExtTextOut(p.dc, at.x, at.y, 0, nullptr, text, advances.empty() ? nullptr : advances.data());
}

bool extTextOut(Play& p) {
    const POINT at = p.point();
    const size_t length = p.in.u16();
    // Other options are dropped. The record contains a rectangle only if one of these two is set,
    // and reading it without them would take the first letters for numbers.
    const UINT options = p.in.u16() & (ETO_OPAQUE | ETO_CLIPPED);
    RECT rect;
    if (options) {
        // Stored from left to bottom, so rect() can't read it.
        const int left = p.in.i16(), top = p.in.i16(), right = p.in.i16(), bottom = p.in.i16();
        rect = {left, top, right, bottom};
    }
    const auto [text, codePage] = readText(p, length);
    // Only what comes before this is required. The padding and the widths may be missing at the
    // end of a record.
    if (p.in.failed()) return false;
    p.in.skip(length % 2);
    std::vector<int> advances;
    // There is one 16-bit width for each stored byte, not for each letter: 5 bytes need 10 more.
    // With fewer, the widths come from the font and the justification.
    if (p.in.left() >= 2 * length)
        advances = joinedAdvances(text, codePage, [&] { return int(p.in.i16()); });
    else
        advances = widenedBlanks(p, text);
    // Gives letters that were stored as joined their own widths, so f + i and 0 become f and i.
    shareWidths(p.dc, text, advances);
    return ExtTextOut(p.dc, at.x, at.y, options, options ? &rect : nullptr, text,
                      advances.empty() ? nullptr : advances.data());
}

// For records without a bitmap: an unused word precedes the target's size, and the operation uses only pattern and
// target.
bool plainCopy(Play& p, DWORD rop) {
    p.in.skip(2);
    const SIZE size = p.size();
    const POINT at = p.point();
    return !p.in.failed() && PatBlt(p.dc, at.x, at.y, size.cx, size.cy, rop);
}

bool copyBitmap(Play& p, bool stretched, bool deviceBitmap) {
    // Operation, positions and target size take 8 words, and the source size 2 more if stretched.
    // Records without a bitmap have one unused word in addition, which makes 9 or 11, so only
    // longer ones contain a bitmap.
    const bool hasBitmap = p.in.size() / 2 > (stretched ? 11 : 9);
    const DWORD rop = p.in.u32();
    SIZE fromSize = stretched ? p.size() : SIZE{};
    const POINT from = p.point();
    if (!hasBitmap) return plainCopy(p, rop);
    const SIZE size = p.size();
    const POINT at = p.point();
    // Without stretching, the record has one size for source and target.
    if (!stretched) fromSize = size;
    if (!deviceBitmap) {
        const auto dib = PackedDib::read(p.in.bytes(p.in.left()), PackedDib::Colors::Own, p.dc);
        return dib && dib->draw(p.dc, {at.x, at.y, size.cx, size.cy}, {from.x, from.y, fromSize.cx, fromSize.cy}, rop);
    }
    const HBITMAP bitmap = readDeviceBitmap(p.in, 0);
    if (!bitmap) return false;
    const HDC source = CreateCompatibleDC(p.dc);
    SelectObject(source, bitmap);
    const bool done =
        StretchBlt(p.dc, at.x, at.y, size.cx, size.cy, source, from.x, from.y, fromSize.cx, fromSize.cy, rop);
    // The bitmap is still selected into `source`, so the DC must go first.
    DeleteDC(source);
    DeleteObject(bitmap);
    return done;
}

// Two kinds of records count the source's rows from the bottom.
bool stretchDib(Play& p) {
    const DWORD rop = p.in.u32();
    const auto colors = p.colors();
    const SIZE fromSize = p.size();
    const POINT from = p.point();
    const SIZE size = p.size();
    const POINT at = p.point();
    const auto dib = PackedDib::read(p.in.bytes(p.in.left()), colors, p.dc);
    return dib && StretchDIBits(p.dc, at.x, at.y, size.cx, size.cy, from.x, from.y, fromSize.cx, fromSize.cy,
                                dib->bits(), dib->bitmapInfo(), rop) != 0;
}

bool setDibToDevice(Play& p) {
    const auto colors = p.colors();
    const int rows = p.in.u16(), firstRow = p.in.u16();
    const POINT from = p.point();
    const SIZE size = p.size();
    const POINT at = p.point();
    const auto dib = PackedDib::read(p.in.bytes(p.in.left()), colors, p.dc);
    // The rows must lie within the bitmap: 10 + 30 fits a height of 40, 11 + 30 doesn't. Both are
    // 16-bit numbers, so the sum can't overflow.
    return dib && rows > 0 && firstRow + rows <= dib->height() &&
           SetDIBitsToDevice(p.dc, at.x, at.y, size.cx, size.cy, from.x, from.y, firstRow, rows, dib->bits(),
                             dib->bitmapInfo()) != 0;
}

template <auto arc>
bool drawArc(Play& p) {
    // The end is stored before the start, while the drawing functions expect the start first.
    const POINT end = p.point(), start = p.point();
    const RECT r = p.rect();
    return arc(p.dc, r.left, r.top, r.right, r.bottom, start.x, start.y, end.x, end.y);
}

// The table's region is in logical units, but the clip is set in device units, so a converted copy
// is used and deleted afterwards. An index without a region passes null to setClip().
bool selectClip(Play& p) {
    const HRGN region = p.table.get<HRGN>(p.in.u16());
    const HRGN device = region ? toDeviceRegion(p.dc, region) : nullptr;
    p.table.setClip(p.dc, device);
    if (device) DeleteObject(device);
    return true;
}

// Regions can be selected by this record too and then become the clip. selectClip() reads the
// index itself, so the reader must go back to the start.
bool selectObject(Play& p) {
    const size_t index = p.in.u16();
    if (!p.table.get<HRGN>(index)) return p.table.select(p.dc, index);
    p.in.seek(0);
    return selectClip(p);
}

// Passes comments on to the DC. Other kinds count as played without doing anything.
bool escape(Play& p) {
    constexpr int comment = 15;
    const int kind = p.in.u16();
    const auto data = p.in.bytes(p.in.u16());
    return kind != comment || (!p.in.failed() && GdiComment(p.dc, data));
}

// `play` returns false if the record couldn't be played. Lambdas without captures convert to this
// plain pointer, so the table can be constexpr.
struct Entry {
    Wmf function;
    bool (*play)(Play&);
};

// Sorted by record number.
constexpr Entry entries[] = {
    {Wmf::SaveDC,
     [](Play& p) {
         p.table.save(p.dc);
         return true;
     }},
    {Wmf::RealizePalette, [](Play&) { return true; }},
    {Wmf::CreatePalette, createPalette},
    {Wmf::SetBkMode, [](Play& p) { return SetBkMode(p.dc, p.in.u16()) != 0; }},
    {Wmf::SetMapMode, setMapMode},
    {Wmf::SetROP2, [](Play& p) { return SetROP2(p.dc, p.in.u16()) != 0; }},
    {Wmf::SetPolyFillMode, [](Play& p) { return SetPolyFillMode(p.dc, p.in.u16()) != 0; }},
    {Wmf::SetStretchBltMode, [](Play& p) { return SetStretchBltMode(p.dc, p.in.u16()) != 0; }},
    {Wmf::SetTextCharacterExtra,
     [](Play& p) {
         // The result is the earlier spacing, where 0 is normal, so it can't show a failure. The
         // same is true of SetTextAlign() below.
         SetTextCharacterExtra(p.dc, p.in.i16());
         return true;
     }},
    {Wmf::RestoreDC, [](Play& p) { return p.table.restore(p.dc, p.in.i16()); }},
    {Wmf::InvertRegion, [](Play& p) { return invertRegion(p.dc, p.table.get<HRGN>(p.in.u16())); }},
    {Wmf::PaintRegion, [](Play& p) { return FillRgn(p.dc, p.table.get<HRGN>(p.in.u16()), CurrentBrush(p.dc)); }},
    {Wmf::SelectClipRegion, selectClip},
    {Wmf::SelectObject, selectObject},
    {Wmf::SetTextAlign,
     [](Play& p) {
         SetTextAlign(p.dc, p.in.u16());
         return true;
     }},
    {Wmf::DibCreatePatternBrush, createDibBrush},
    {Wmf::DeleteObject, [](Play& p) { return p.table.remove(p.in.u16()); }},
    {Wmf::CreatePatternBrush,
     [](Play& p) { return addPatternBrush(p, readDeviceBitmap(p.in, 22)); }}, // skips an address and padding
    {Wmf::SetBkColor, [](Play& p) { return SetBkColor(p.dc, p.color()) != CLR_INVALID; }},
    {Wmf::SetTextColor, [](Play& p) { return SetTextColor(p.dc, p.color()) != CLR_INVALID; }},
    {Wmf::SetTextJustification,
     [](Play& p) {
         const int count = p.in.i16(), extra = p.in.i16();
         // Shared out here and added by widenedBlanks(): 10 units for 4 blanks give 2 each, and
         // the rest is dropped. A count of 0 ends the justification.
         p.table.breakExtra = count > 0 ? extra / count : 0;
         return true;
     }},
    {Wmf::SetWindowOrg,
     [](Play& p) {
         const POINT at = p.point();
         return SetWindowOrgEx(p.dc, at.x, at.y);
     }},
    {Wmf::SetWindowExt,
     [](Play& p) {
         const SIZE size = p.size();
         return SetWindowExtEx(p.dc, size.cx, size.cy);
     }},
    {Wmf::SetViewportOrg,
     [](Play& p) {
         const POINT at = p.point();
         return p.table.placed || SetViewportOrgEx(p.dc, at.x, at.y);
     }},
    {Wmf::SetViewportExt,
     [](Play& p) {
         const SIZE size = p.size();
         return p.table.placed || SetViewportExtEx(p.dc, size.cx, size.cy);
     }},
    {Wmf::OffsetWindowOrg, [](Play& p) { return offsetOrigin(p, GetWindowOrgEx, SetWindowOrgEx); }},
    {Wmf::OffsetViewportOrg,
     [](Play& p) { return p.table.placed || offsetOrigin(p, GetViewportOrgEx, SetViewportOrgEx); }},
    {Wmf::LineTo,
     [](Play& p) {
         const POINT to = p.point();
         return LineTo(p.dc, to.x, to.y);
     }},
    {Wmf::MoveTo,
     [](Play& p) {
         const POINT to = p.point();
         return MoveToEx(p.dc, to.x, to.y);
     }},
    {Wmf::OffsetClipRgn,
     [](Play& p) {
         const POINT by = p.point();
         return OffsetClipRgn(p.dc, by.x, by.y) != ERRORREGION;
     }},
    {Wmf::FillRegion,
     [](Play& p) {
         const size_t region = p.in.u16(), brush = p.in.u16();
         return FillRgn(p.dc, p.table.get<HRGN>(region), p.table.get<HBRUSH>(brush));
     }},
    {Wmf::SelectPalette,
     [](Play& p) { return SelectPalette(p.dc, p.table.get<HPALETTE>(p.in.u16()), false) != nullptr; }},
    {Wmf::CreatePenIndirect, createPen},
    {Wmf::CreateFontIndirect, createFont},
    {Wmf::CreateBrushIndirect, createBrush},
    {Wmf::Polygon, [](Play& p) { return Polygon(p.dc, p.points(p.in.u16())); }},
    {Wmf::Polyline, [](Play& p) { return Polyline(p.dc, p.points(p.in.u16())); }},
    {Wmf::ScaleWindowExt, [](Play& p) { return scaleExtent(p, GetWindowExtEx, SetWindowExtEx); }},
    {Wmf::ScaleViewportExt,
     [](Play& p) { return p.table.placed || scaleExtent(p, GetViewportExtEx, SetViewportExtEx); }},
    {Wmf::ExcludeClipRect,
     [](Play& p) {
         const RECT r = p.rect();
         return ExcludeClipRect(p.dc, r.left, r.top, r.right, r.bottom) != ERRORREGION;
     }},
    {Wmf::IntersectClipRect,
     [](Play& p) {
         const RECT r = p.rect();
         return IntersectClipRect(p.dc, r.left, r.top, r.right, r.bottom) != ERRORREGION;
     }},
    {Wmf::Ellipse,
     [](Play& p) {
         const RECT r = p.rect();
         return Ellipse(p.dc, r.left, r.top, r.right, r.bottom);
     }},
    {Wmf::FloodFill,
     [](Play& p) {
         const COLORREF color = p.color();
         const POINT at = p.point();
         // `false` fills up to a border of this color. ExtFloodFill below can also fill the
         // surface that has the color.
         return ExtFloodFill(p.dc, at.x, at.y, color, false);
     }},
    {Wmf::Rectangle,
     [](Play& p) {
         const RECT r = p.rect();
         return Rectangle(p.dc, r.left, r.top, r.right, r.bottom);
     }},
    {Wmf::SetPixel,
     [](Play& p) {
         const COLORREF color = p.color();
         const POINT at = p.point();
         return SetPixel(p.dc, at.x, at.y, color) != CLR_INVALID;
     }},
    {Wmf::FrameRegion,
     [](Play& p) {
         const size_t region = p.in.u16(), brush = p.in.u16();
         // The size may be read within the call, since it is the only read there.
         return frameRegion(p.dc, p.table.get<HRGN>(region), p.table.get<HBRUSH>(brush), p.size());
     }},
    {Wmf::TextOut, textOut},
    {Wmf::PolyPolygon, polyPolygon},
    {Wmf::ExtFloodFill,
     [](Play& p) {
         const bool surface = p.in.u16() == 1;
         const COLORREF color = p.color();
         const POINT at = p.point();
         return ExtFloodFill(p.dc, at.x, at.y, color, surface);
     }},
    {Wmf::RoundRect,
     [](Play& p) {
         const SIZE corner = p.size();
         const RECT r = p.rect();
         return RoundRect(p.dc, r.left, r.top, r.right, r.bottom, corner.cx, corner.cy);
     }},
    {Wmf::PatBlt,
     [](Play& p) {
         const DWORD rop = p.in.u32();
         const SIZE size = p.size();
         const POINT at = p.point();
         return PatBlt(p.dc, at.x, at.y, size.cx, size.cy, rop);
     }},
    {Wmf::Escape, escape},
    {Wmf::CreateRegion, createRegion},
    {Wmf::Arc, drawArc<Arc>},
    {Wmf::Pie, drawArc<Pie>},
    {Wmf::Chord, drawArc<Chord>},
    {Wmf::BitBlt, [](Play& p) { return copyBitmap(p, false, true); }},
    {Wmf::DibBitBlt, [](Play& p) { return copyBitmap(p, false, false); }},
    {Wmf::ExtTextOut, extTextOut},
    {Wmf::StretchBlt, [](Play& p) { return copyBitmap(p, true, true); }},
    {Wmf::DibStretchBlt, [](Play& p) { return copyBitmap(p, true, false); }},
    {Wmf::SetDibToDevice, setDibToDevice},
    {Wmf::StretchDib, stretchDib},
};
// The search in playOldRecord() needs this order. An entry in the wrong place stops the build
// instead of making records unfindable.
static_assert(std::ranges::is_sorted(entries, {}, &Entry::function));
} // namespace

// Plays one record with a reader of its own, so damaged parameters can't shift the records after
// it. The result is false for unknown records as well as for failed ones.
bool playOldRecord(HDC dc, MetaHandleTable& table, const MetaRecord& record) {
    const Wmf function = Wmf(record.function);
    const Entry* entry = std::ranges::lower_bound(entries, function, {}, &Entry::function);
    // The search gives the first entry that isn't smaller, so an unknown number such as 0x0105
    // lands on SetPolyFillMode and must be compared again.
    if (entry == std::end(entries) || entry->function != function) return false;
    Play play{dc, table, ByteReader(record.parameters)};
    return entry->play(play);
}
