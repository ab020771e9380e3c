/*
 * Turns the drawing calls of a context into the records of a Windows metafile in memory. What the
 * format can't express is first broken down into simpler records. A Record collects the bytes of
 * one record and appends them to the shared output when it is destroyed, so the order of
 * destruction is the order in the file. Pens, brushes, fonts and regions get a place in an object
 * table that mirrors the one a player builds, and later records refer to that place. Drawing
 * methods read the context's state, so listenTo has to come first; finish comes last.
 */
#include "platform/graphics/metafiles/wmf_recorder.h"

#include <algorithm>
#include <utility>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/curve.h"
#include "platform/graphics/font.h"
#include "platform/graphics/gradient_pieces.h"
#include "platform/graphics/metafiles/symbol_text.h"
#include "platform/graphics/turned_copy.h"

namespace {
// Limits a number to the signed 16 bits of a metafile field: 40000 becomes 32767 instead of
// wrapping round to a negative number.
int word(int64_t value) { return int(std::clamp<int64_t>(value, INT16_MIN, INT16_MAX)); }

// Calls whose numbers are written unchanged, in reverse order.
struct Plain {
    DrawCall call;
    Wmf function;
};
// The method numbers() searches this table before its switch, so a call listed here never reaches
// a case there. Only calls whose values all fit 16-bit fields belong here.
constexpr Plain plainCalls[] = {
    {DrawCall::SetMapMode, Wmf::SetMapMode},
    {DrawCall::SetWindowOrg, Wmf::SetWindowOrg},
    {DrawCall::SetWindowExt, Wmf::SetWindowExt},
    {DrawCall::SetViewportOrg, Wmf::SetViewportOrg},
    {DrawCall::SetViewportExt, Wmf::SetViewportExt},
    {DrawCall::SetROP2, Wmf::SetROP2},
    {DrawCall::SetBkMode, Wmf::SetBkMode},
    {DrawCall::SetPolyFillMode, Wmf::SetPolyFillMode},
    {DrawCall::SetStretchBltMode, Wmf::SetStretchBltMode},
    {DrawCall::SetTextAlign, Wmf::SetTextAlign},
    {DrawCall::SetTextCharacterExtra, Wmf::SetTextCharacterExtra},
    {DrawCall::MoveTo, Wmf::MoveTo},
    {DrawCall::LineTo, Wmf::LineTo},
    {DrawCall::Rectangle, Wmf::Rectangle},
    {DrawCall::RoundRect, Wmf::RoundRect},
    {DrawCall::Ellipse, Wmf::Ellipse},
    {DrawCall::Arc, Wmf::Arc},
    {DrawCall::Pie, Wmf::Pie},
    {DrawCall::Chord, Wmf::Chord},
    {DrawCall::IntersectClipRect, Wmf::IntersectClipRect},
    {DrawCall::ExcludeClipRect, Wmf::ExcludeClipRect},
    {DrawCall::OffsetClipRgn, Wmf::OffsetClipRgn},
};

// Depends on the order of the enumerators: whatever stands between LineTo and FloodFill in
// DrawCall counts as drawing and is held back while a path is made.
bool draws(DrawCall call) { return call >= DrawCall::LineTo && call <= DrawCall::FloodFill; }

POINT whole(FixedPoint point) { return {pixelOf(point.x), pixelOf(point.y)}; }

// Cuts a line or the edge of an area where 16-bit coordinates end. Single points that were moved there would change the
// slant of lines. The line continues along the border, which is outside of the picture.
std::vector<POINT> cutToWords(std::span<const POINT> given, bool isArea) {
    std::vector<POINT> points(given.begin(), given.end());
    // Cuts at one border after the other, each time using the result of the previous cut. The
    // crossings of the second axis are interpolated between points already within the first, so
    // the result is in range on both axes.
    for (const auto& [axis, other] : {std::pair(&POINT::x, &POINT::y), std::pair(&POINT::y, &POINT::x)})
        for (const int limit : {INT16_MIN, INT16_MAX}) {
            const auto isOutside = [limit = limit, axis = axis](POINT point) {
                return limit < 0 ? point.*axis < limit : point.*axis > limit;
            };
            // Usually nothing is outside, and the points stay as they are. This also passes over a
            // list that an earlier border has emptied.
            if (std::ranges::none_of(points, isOutside)) continue;
            const std::vector<POINT> whole = std::exchange(points, {});
            for (size_t i = 0; i < whole.size(); ++i) {
                // For the first point, the previous one is the last of the list. That closing edge
                // is only cut for areas; an open line has none.
                const POINT from = i > 0 ? whole[i - 1] : whole.back(), to = whole[i];
                if ((i > 0 || isArea) && isOutside(from) != isOutside(to)) {
                    // The share of the edge that lies before the border. From (0, 0) to (65534,
                    // 100) with the limit 32767 it is 0.5, so the crossing is (32767, 50). Doubles
                    // keep the differences from overflowing a LONG.
                    const double part = (limit - double(from.*axis)) / (double(to.*axis) - from.*axis);
                    POINT& crossing = points.emplace_back();
                    crossing.*axis = limit;
                    crossing.*other = LONG(std::lround(from.*other + (double(to.*other) - from.*other) * part));
                }
                // Comes after the crossing, so that an edge coming back inside yields the border
                // point first and then its own end.
                if (!isOutside(to)) points.push_back(to);
            }
        }
    return points;
}

// Replaces Bézier curves by a chain of short lines. The points pass through fixed-point numbers,
// because the flattening works with fractions of a unit.
std::vector<POINT> flatCurve(std::span<const POINT> points) {
    std::vector<FixedPoint> fine;
    for (const POINT& point : points)
        fine.push_back({toFixed(point.x), toFixed(point.y)});
    std::vector<POINT> flat;
    // Neighbouring points that round to the same whole position are stored once; short pieces
    // would otherwise fill the record with lines of no length.
    for (const FixedPoint& point : flattenBeziers(fine))
        if (const POINT at = whole(point); flat.empty() || flat.back() != at) flat.push_back(at);
    return flat;
}
} // namespace

// One record under construction. A record that is still open isn't in the file yet, so any other
// record made and destroyed in the meantime would come before it. That is why most are temporaries
// that end with their statement.
class WmfRecorder::Record : public ByteWriter {
public:
    Record(WmfRecorder& owner, Wmf function, std::initializer_list<int> words = {})
        : owner(owner) {
        constexpr size_t usual = 64; // reserved for each record: most are shorter, and there are many
        bytes.reserve(usual);
        // Room for the size, which is only known in the destructor.
        u32(0);
        u16(int(function));
        for (int value : words)
            u16(word(value));
    }
    ~Record() {
        // The size is counted in 16-bit words, so the length must be even before it is halved.
        // SelectObject with one number has 4 + 2 + 2 bytes, which gives a size of 4.
        fillTo(2);
        const uint32_t words = uint32_t(size() / 2);
        putU32(0, words);
        owner.largestRecord = std::max(owner.largestRecord, words);
        owner.out.add(bytes);
    }

private:
    WmfRecorder& owner;
};

// Keeps the room for the header at the start of the output, so that records can be appended at
// once and finish() only has to overwrite these bytes.
WmfRecorder::WmfRecorder() { out.bytes.resize(wmfHeaderBytes); }

std::vector<uint8_t> WmfRecorder::finish() {
    // This temporary is destroyed at the end of the statement, so the final record is already
    // counted in the sizes below.
    Record(*this, Wmf::End);
    constexpr int inMemory = 1, version = 0x300;
    ByteWriter header;
    header.u16(inMemory);
    header.u16(wmfHeaderBytes / 2);
    header.u16(version);
    // The length of the whole file in words; it includes the header, whose bytes are part of the
    // output from the start.
    header.u32(uint32_t(out.size() / 2));
    header.u16(int(objects.count()));
    header.u32(largestRecord);
    header.u16(0);
    std::ranges::copy(header.bytes, out.bytes.begin());
    // Gives the buffer away together with its header space, so nothing can be recorded after this.
    return std::move(out.bytes);
}

// Returns the place of an object with these parameters and writes a creation record only if the
// table doesn't have an equal one. The function is part of the key, since different kinds of
// objects may have the same bytes.
int WmfRecorder::placeOf(Wmf function, const ByteWriter& parameters) {
    const auto place = objects.find(uint32_t(function), parameters.bytes);
    // Has to come before the creation: a player puts a new object into the lowest free place, so
    // the old one must be gone for the new one to get the same index.
    if (place.replaces) Record(*this, Wmf::DeleteObject, {place.index});
    if (place.isNew) Record(*this, function).add(parameters.bytes);
    return place.index;
}

// Frees the place in the file and in the table together. If only one of them were done, the
// indexes of later objects would no longer match those of the player.
void WmfRecorder::remove(int place) {
    Record(*this, Wmf::DeleteObject, {place});
    objects.remove(place);
}

void WmfRecorder::choose(int place) { Record(*this, Wmf::SelectObject, {place}); }

int WmfRecorder::penPlace(const Pen& pen) {
    ByteWriter record;
    // Old metafiles have no user-defined dashes.
    const int kind = pen.kind() == PS_USERSTYLE ? int(PS_DASH) : pen.kind();
    record.u16(kind | (pen.style & 0x3F00));
    record.u16(word(pen.width));
    // The width is stored as a point, of which only x counts; this is the unused y.
    record.u16(0);
    record.u32(pen.color);
    return placeOf(Wmf::CreatePenIndirect, record);
}

int WmfRecorder::brushPlace(const Brush& brush) {
    ByteWriter record;
    // The pixels are part of the parameters, so two patterns with equal pixels share one place.
    if (brush.kind == Brush::Pattern) {
        constexpr int dibPattern = 5, plainPattern = 3, ownColors = 0;
        record.u16(brush.pattern.monochrome ? plainPattern : dibPattern);
        record.u16(ownColors);
        writeDibHead(record, *brush.pattern.pixels);
        record.add(dibRows(*brush.pattern.pixels));
        return placeOf(Wmf::DibCreatePatternBrush, record);
    }
    record.u16(int(brush.kind));
    record.u32(brush.color);
    record.u16(brush.hatch);
    return placeOf(Wmf::CreateBrushIndirect, record);
}

int WmfRecorder::fontPlace(const LOGFONT& font) {
    ByteWriter record;
    for (int value : {font.lfHeight, font.lfWidth, font.lfEscapement, font.lfOrientation, font.lfWeight})
        record.u16(word(value));
    for (int value : {int(font.lfItalic), int(font.lfUnderline), int(font.lfStrikeOut), int(font.lfCharSet), 0, 0, 0,
                      int(font.lfPitchAndFamily)})
        record.u8(value);
    // The name takes at most 31 bytes, then a terminating zero and, if needed, another one to make
    // the length even: "Arial" takes 5 + 1 = 6 bytes, a name of 6 letters takes 6 + 1 + 1 = 8.
    std::string face = fromUtf8(font.lfFaceName).substr(0, 31);
    face.resize(face.size() + 1 + (face.size() + 1) % 2);
    record.add(asBytes(face));
    return placeOf(Wmf::CreateFontIndirect, record);
}

// The place is remembered as the caller's choice, so that methods which select something else for
// a moment can return to it.
void WmfRecorder::select(const Pen& pen) { choose(objects.selected.pen = penPlace(pen)); }
void WmfRecorder::select(const Brush& brush) { choose(objects.selected.brush = brushPlace(brush)); }

void WmfRecorder::select(const LOGFONT& chosen) {
    // The description is kept as well as the place, because text() needs it to find out which
    // character set can store the letters.
    font = chosen;
    choose(objects.selected.font = fontPlace(font));
}

// Rectangles with the same top and bottom are stored as one row.
int WmfRecorder::addRegion(std::vector<RECT> rects) {
    ByteWriter scans;
    int count = 0, widest = 0;
    RECT box = rects.empty() ? RECT{} : rects.front();
    // Each round writes one row and moves on to the first rectangle of the next. Only neighbours
    // in the list are joined, so rectangles of the same row have to follow each other.
    for (size_t first = 0; first < rects.size(); ++count) {
        size_t end = first;
        while (end < rects.size() && rects[end].top == rects[first].top && rects[end].bottom == rects[first].bottom)
            ++end;
        // A row stores left and right of each rectangle; two rectangles side by side give 4
        // numbers. This count stands both before and after them.
        const int numbers = int(end - first) * 2;
        widest = std::max(widest, numbers);
        scans.u16(numbers);
        scans.u16(word(rects[first].top));
        scans.u16(word(rects[first].bottom));
        for (; first < end; ++first) {
            scans.u16(word(rects[first].left));
            scans.u16(word(rects[first].right));
            box = {std::min(box.left, rects[first].left), std::min(box.top, rects[first].top),
                   std::max(box.right, rects[first].right), std::max(box.bottom, rects[first].bottom)};
        }
        scans.u16(numbers);
    }
    ByteWriter record;
    constexpr int regionType = 6;
    // The 22 bytes are the 11 numbers written here. A single rectangle has a row of 6 words, so
    // its size is 12 + 22 = 34. An empty region has no rows and a box of zeros.
    for (int value : {0, regionType, 0, 0, word(int64_t(scans.size()) + 22), count, widest, word(box.left),
                      word(box.top), word(box.right), word(box.bottom)})
        record.u16(value);
    record.add(scans.bytes);
    return placeOf(Wmf::CreateRegion, record);
}

// The arguments aren't needed: writeClip() takes the complete clip from the context's state, which
// must therefore be up to date before this call.
void WmfRecorder::selectClip(std::span<const RECT>, int) { writeClip(); }

void WmfRecorder::writeClip() {
    const auto& clip = context->state.clip;
    // There is no record to remove the clip; a clip that covers all coordinates has the same effect.
    std::vector<RECT> rects{{INT16_MIN, INT16_MIN, INT16_MAX, INT16_MAX}};
    if (clip) rects.assign(clip->rects().begin(), clip->rects().end());
    for (RECT& rect : rects) {
        // The rectangle that stands for no clip is already in the numbers of the file; only those
        // of a real clip are pixels and must be converted.
        if (!clip) break;
        const Mapping& mapping = context->state.mapping;
        // A mapping may reverse an axis, so left and right or top and bottom can change places;
        // the box is formed again from the two corners.
        const POINT a = mapping.toLogical({rect.left, rect.top}), b = mapping.toLogical({rect.right, rect.bottom});
        rect = boxBetween(a, b);
    }
    const int place = addRegion(std::move(rects));
    Record(*this, Wmf::SelectClipRegion, {place});
    // Selecting a region as the clip copies it, so its place can be freed at once.
    remove(place);
}

void WmfRecorder::fill(std::span<const RECT> region, const Brush& brush) {
    const int brushAt = brushPlace(brush);
    const int place = addRegion({region.begin(), region.end()});
    // Names the brush by its place, so the selected brush stays as it is. The region is used once
    // and removed, while the brush keeps its place for later calls.
    Record(*this, Wmf::FillRegion, {place, brushAt});
    remove(place);
}

void WmfRecorder::fill(const RECT& area, const Brush& brush, DWORD rop) {
    // An operation without a pattern, such as BLACKNESS, needs no brush; -1 then skips both the
    // selection and its return.
    const int place = readsPattern(tableOf(rop)) ? brushPlace(brush) : -1;
    if (place >= 0 && place != objects.selected.brush) choose(place);
    {
        // The block ends the record before the brush is changed back. Without it, the selection
        // would get into the file ahead of the fill that needs the other brush.
        Record record(*this, Wmf::PatBlt);
        record.u32(rop);
        for (int value : {area.height(), area.width(), area.top, area.left})
            record.u16(word(value));
    }
    // Returns to the caller's brush. If that has no place, it is created now from the context's
    // state.
    if (place >= 0 && place != objects.selected.brush)
        choose(objects.selected.brush >= 0 ? objects.selected.brush
                                           : objects.selected.brush = brushPlace(*context->state.brush.object));
}

void WmfRecorder::numbers(DrawCall call, std::span<const int> values) {
    if (context->makesPath() && draws(call)) return; // passed on later, as the finished path
    for (const Plain& plain : plainCalls)
        if (plain.call == call) {
            Record record(*this, plain.function);
            // Metafiles store parameters from last to first: a LineTo with the values 10, 20 is
            // written as 20, 10.
            for (size_t i = values.size(); i-- > 0;)
                record.u16(word(values[i]));
            return;
        }
    switch (call) {
    case DrawCall::SaveDC:
        objects.save();
        // Grows and shrinks together with the levels saved in objects; RestoreDC relies on both
        // having the same depth.
        savedFonts.push_back(font);
        Record(*this, Wmf::SaveDC);
        break;
    case DrawCall::RestoreDC:
        // The result is a negative number of levels, or 0 if there is nothing to restore, and then
        // no record is written. With three saved fonts and -2, the font at index 1 comes back and
        // one entry remains.
        if (const int back = objects.restore(values[0])) {
            font = savedFonts[savedFonts.size() - size_t(-back)];
            savedFonts.resize(savedFonts.size() - size_t(-back));
            Record(*this, Wmf::RestoreDC, {back});
        }
        break;
    // Colors take 32 bits, so these calls can't be in the table, which would limit them to 16.
    case DrawCall::SetBkColor: Record(*this, Wmf::SetBkColor).u32(uint32_t(values[0])); break;
    case DrawCall::SetTextColor: Record(*this, Wmf::SetTextColor).u32(uint32_t(values[0])); break;
    case DrawCall::SetPixel: {
        Record record(*this, Wmf::SetPixel);
        record.u32(uint32_t(values[2]));
        record.u16(word(values[1]));
        record.u16(word(values[0]));
        break;
    }
    case DrawCall::FloodFill: {
        // The same reverse order as in the table, written by hand because the color in the middle
        // is wider than the other values.
        Record record(*this, Wmf::ExtFloodFill, {values[3]});
        record.u32(uint32_t(values[2]));
        record.u16(word(values[1]));
        record.u16(word(values[0]));
        break;
    }
    case DrawCall::SelectClipPath:
    case DrawCall::RemoveClip: writeClip(); break;
    // The lines between BeginPath and EndPath weren't written, but have changed the current position.
    case DrawCall::EndPath:
        // Keeps a copy of the finished path for the fill or stroke that follows; drawPath() uses
        // it up.
        path = context->path ? context->path->contours : Contours();
        Record(*this, Wmf::MoveTo, {context->state.position.y, context->state.position.x});
        break;
    case DrawCall::FillPath:
    case DrawCall::StrokePath:
    case DrawCall::StrokeAndFillPath: drawPath(call); break;
    default: break; // the other calls have no equivalent in old metafiles
    }
}

void WmfRecorder::shape(Wmf function, std::span<const POINT> given) {
    const std::vector<POINT> points = cutToWords(given, function == Wmf::Polygon);
    // A shape completely outside of the coordinates leaves no points and no record.
    if (points.empty()) return;
    Record record(*this, function, {});
    // The count has 16 bits, so points beyond 65535 are left out, and the loop has to stop at the
    // same number.
    record.u16(int(std::min<size_t>(points.size(), UINT16_MAX)));
    for (const POINT& point : std::span(points).first(std::min<size_t>(points.size(), UINT16_MAX))) {
        record.u16(word(point.x));
        record.u16(word(point.y));
    }
}

void WmfRecorder::polyPolygon(std::span<const POINT> points, std::span<const int> counts) {
    std::vector<Figure> figures;
    for (const int count : counts) {
        // Each figure is cut by itself, because its closing edge leads back to its own first
        // point.
        Figure figure{cutToWords(points.first(size_t(count)), true)};
        // Moves on before the check below, so that a figure left out doesn't shift the points of
        // the next one.
        points = points.subspan(size_t(count));
        if (figure.points.empty() || figure.points.size() > UINT16_MAX) continue;
        const auto [left, right] = std::ranges::minmax(figure.points, {}, &POINT::x);
        const auto [top, bottom] = std::ranges::minmax(figure.points, {}, &POINT::y);
        figure.box = {left.x, top.y, right.x, bottom.y};
        figures.push_back(std::move(figure));
    }
    if (!figures.empty()) writeFigures(figures);
}

// Other programs don't read records with more points than 16 bits can count. Larger ones are divided where a gap
// separates the figures, so that holes stay with their area.
void WmfRecorder::writeFigures(std::span<Figure> figures) {
    constexpr size_t mostPoints = INT16_MAX;
    const auto pointsIn = [](std::span<const Figure> some) {
        size_t count = 0;
        for (const Figure& figure : some)
            count += figure.points.size();
        return count;
    };
    if (pointsIn(figures) > mostPoints)
        for (const auto& [low, high] : {std::pair(&RECT::top, &RECT::bottom), std::pair(&RECT::left, &RECT::right)}) {
            // Sorted by their near edge, the figures have a gap wherever one begins beyond the
            // farthest end of all before it. Sorting is harmless, since the filled area doesn't
            // depend on the order of the figures.
            std::ranges::sort(figures, {}, [low = low](const Figure& figure) { return figure.box.*low; });
            LONG end = figures.front().box.*high;
            size_t middle = 0; // the gap that divides the points best
            for (size_t i = 1; i < figures.size(); ++i) {
                // Takes the last gap in the first half of the figures, or else the first one after
                // it. With six figures and gaps before indexes 1, 3 and 5, it ends with 3.
                if (figures[i].box.*low > end && (middle == 0 || i <= figures.size() / 2)) middle = i;
                end = std::max(end, figures[i].box.*high);
            }
            // Without a gap from top to bottom, the same is tried from left to right. If both
            // fail, the figures are written as one record, whatever its size.
            if (middle == 0) continue;
            writeFigures(figures.first(middle));
            return writeFigures(figures.subspan(middle));
        }
    Record record(*this, Wmf::PolyPolygon);
    record.u16(int(figures.size()));
    // All counts come before the first point.
    for (const Figure& figure : figures)
        record.u16(int(figure.points.size()));
    for (const Figure& figure : figures)
        for (const POINT point : figure.points) {
            // These need no limiting, since cutToWords() has already brought them into the range.
            record.u16(point.x);
            record.u16(point.y);
        }
}

void WmfRecorder::points(DrawCall call, std::span<const POINT> points, std::span<const int> counts) {
    if (context->makesPath()) return;
    std::vector<POINT> joined;
    const auto fromPosition = [&] {
        // The calls ending in To start at the current position, so the context's state must still
        // hold the one from before the call.
        joined.assign(1, context->state.position);
        joined.insert(joined.end(), points.begin(), points.end());
    };
    // A Polyline record neither uses nor changes the current position, so a player has to be told
    // where the line ended.
    const auto moveToEnd = [&] { Record(*this, Wmf::MoveTo, {points.back().y, points.back().x}); };
    switch (call) {
    case DrawCall::Polyline: shape(Wmf::Polyline, points); break;
    case DrawCall::Polygon: shape(Wmf::Polygon, points); break;
    case DrawCall::PolyPolygon: polyPolygon(points, counts); break;
    case DrawCall::PolyPolyline:
        for (int count : counts) {
            shape(Wmf::Polyline, points.first(size_t(count)));
            points = points.subspan(size_t(count));
        }
        break;
    case DrawCall::PolylineTo:
        fromPosition();
        shape(Wmf::Polyline, joined);
        moveToEnd();
        break;
    case DrawCall::PolyBezier: shape(Wmf::Polyline, flatCurve(points)); break;
    case DrawCall::PolyBezierTo:
        fromPosition();
        shape(Wmf::Polyline, flatCurve(joined));
        moveToEnd();
        break;
    default: break;
    }
}

void WmfRecorder::drawPath(DrawCall call) {
    const Mapping& mapping = context->state.mapping;
    std::vector<POINT> all;
    std::vector<int> counts;
    for (const Contour& contour : path) {
        std::vector<POINT> points;
        // Paths are kept in pixels, while records hold logical coordinates; the mapping at the
        // time of drawing applies, not the one at the time the path was made.
        for (const FixedPoint& point : contour.points)
            points.push_back(mapping.toLogical(whole(point)));
        if (points.size() < 2) continue;
        if (call == DrawCall::StrokePath) {
            // A polyline doesn't close itself, so the first point is repeated. Polygons need no
            // such point.
            if (contour.closed) points.push_back(points.front());
            shape(Wmf::Polyline, points);
        } else {
            // Areas are collected and written together; filled one by one, a hole would be painted
            // over.
            all.insert(all.end(), points.begin(), points.end());
            counts.push_back(int(points.size()));
        }
    }
    path.clear();
    if (counts.empty()) return;
    const bool withPen = call == DrawCall::StrokeAndFillPath;
    // Filling alone must not leave an outline, so an invisible pen is chosen for this record.
    if (!withPen) choose(penPlace({PS_NULL, 0, 0}));
    polyPolygon(all, counts);
    if (!withPen) chooseSelected();
}

// To be called after other objects were selected for a record.
void WmfRecorder::chooseSelected() {
    int &pen = objects.selected.pen, &brush = objects.selected.brush;
    // A negative place means that the caller's object has none in the file, so it is created from
    // the context's state.
    if (pen < 0) pen = penPlace(*context->state.pen.object);
    if (brush < 0) brush = brushPlace(*context->state.brush.object);
    choose(pen);
    choose(brush);
}

void WmfRecorder::gradient(std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode) {
    // Otherwise each piece of the gradient would get an outline in the caller's pen.
    choose(penPlace({PS_NULL, 0, 0}));
    cutGradient(corners, mesh, mode, [this](std::span<const POINT> points, COLORREF color) {
        // Pieces of equal color find the same brush again; only new colors add a creation record.
        choose(brushPlace({Brush::Solid, color}));
        shape(Wmf::Polygon, points);
    });
    chooseSelected();
}

void WmfRecorder::comment(std::span<const uint8_t> data) {
    constexpr int commentEscape = 15;
    const auto kept = data.first(std::min<size_t>(data.size(), UINT16_MAX - 1));
    Record(*this, Wmf::Escape, {commentEscape, int(kept.size())}).add(kept);
}

// Old metafiles store single-byte text. If the font's own character set lacks a letter, returns one that has all
// letters of the text.
static BYTE charsetFor(std::string_view text, BYTE own) {
    constexpr BYTE charsets[] = {0, 238, 204, 161, 162, 186, 177, 178, 222, 163, 128, 129, 134, 136};
    // A letter that the code page lacks doesn't survive the way there and back, so the text is
    // only equal if everything can be stored.
    const auto fits = [text](BYTE charset) {
        const UINT codePage = codePageOfCharset(charset);
        return toUtf8(fromUtf8(text, codePage), codePage) == text;
    };
    // The font's own character set is preferred, and the others are tried in the order of the
    // table. If none fits, the own one is used and some letters are lost.
    if (fits(own)) return own;
    const BYTE* found = std::ranges::find_if(charsets, fits);
    return found == std::end(charsets) ? own : *found;
}

void WmfRecorder::text(const RecordedText& recorded) {
    if (context->makesPath()) return;
    // Nothing has been selected through this recorder yet, so the font comes from the context or,
    // without one there, from the interface font.
    if (objects.selected.font < 0) {
        const auto& chosen = context->state.font;
        font = (chosen ? *chosen.object : *interfaceFont()).description();
        choose(objects.selected.font = fontPlace(font));
    }
    const auto signs = symbolBytes(font, recorded.text);
    // There are three cases: text that can be written as symbols keeps the font with the symbol
    // character set, other text in a symbol font gets a font for letters, and the rest keeps its
    // font.
    LOGFONT fitting = !signs && hasSigns(font) ? fontForLetters(font) : font;
    fitting.lfCharSet = signs ? symbolCharset : charsetFor(recorded.text, fitting.lfCharSet);
    const bool isOther = fitting != font;
    // Chosen for this text only; the member font and the selected place stay those of the caller,
    // and the last line returns to them.
    if (isOther) choose(fontPlace(fitting));
    const UINT codePage = signs ? 0 : codePageOfCharset(fitting.lfCharSet);
    writeText(recorded, signs ? *signs : fromUtf8(recorded.text, codePage), codePage);
    if (isOther) choose(objects.selected.font);
}

// With code page 0, each character is written as one byte.
void WmfRecorder::writeText(const RecordedText& recorded, std::string_view bytes, UINT codePage) {
    // The options refer to the rectangle, so without one they are dropped. The file then must not
    // contain a rectangle either, since its presence follows from the options.
    const UINT options = recorded.rect ? recorded.options & (ETO_OPAQUE | ETO_CLIPPED) : 0;
    Record record(*this, Wmf::ExtTextOut, {recorded.y, recorded.x, int(bytes.size()), int(options)});
    if (options)
        for (int value : {recorded.rect->left, recorded.rect->top, recorded.rect->right, recorded.rect->bottom})
            record.u16(word(value));
    record.add(asBytes(bytes));
    // The advances are 16-bit numbers and have to begin at an even position, even after an odd
    // number of letters.
    record.fillTo(2);
    const int* advance = recorded.advances;
    for (size_t at = 0; advance && at < recorded.text.size(); ++advance) {
        const size_t start = at;
        const bool isPlain = nextCodePoint(recorded.text, at) < 0x80;
        record.u16(word(*advance));
        // There is one advance per character, but the file wants one per byte. A character of two
        // bytes with the advance 12 is written as 12, 0. Plain ASCII is always one byte and skips
        // the conversion.
        if (!isPlain && codePage && fromUtf8(recorded.text.substr(start, at - start), codePage).size() > 1)
            record.u16(0);
    }
}

void WmfRecorder::stretch(const RecordedPicture& picture, DWORD rop) {
    Record record(*this, Wmf::StretchDib);
    record.u32(rop);
    constexpr int ownColors = 0;
    record.u16(ownColors);
    const PixelMemory& pixels = *picture.pixels;
    const RECT to = picture.to.box();
    // From last to first again: size and origin in the picture, then size and position of the
    // target. The two zeros mean that the stored picture is used from its corner.
    for (int value : {pixels.height, pixels.width, 0, 0, to.height(), to.width(), to.top, to.left})
        record.u16(word(value));
    writeDibHead(record, pixels);
    record.add(dibRows(pixels));
}

void WmfRecorder::copy(const RecordedCopy& copy) {
    // Has to be checked first: a turned copy that also blends must be laid upright before blend()
    // can write it.
    if (copy.to.turned()) return blendTurned(copy);
    if (copy.blends) return blend(copy);
    if (const auto picture = pictureOf(copy)) stretch(*picture, copy.rop);
}

// Draws the turned picture upright, in a resolution not much finer than its own.
void WmfRecorder::blendTurned(const RecordedCopy& copy) {
    const auto picture = pictureOf(copy, 32, true);
    if (!picture) return;
    const auto& [start, right, down] = picture->to;
    const auto length = [](LONG from, LONG to) { return double(to) - from; };
    // The two edges that leave the start corner, then the corner itself. Start (10, 10), right
    // (10, 110) and down (-40, 10) give 0, 100, -50, 0, 10, 10.
    const Matrix place{length(start.x, right.x), length(start.y, right.y), length(start.x, down.x),
                       length(start.y, down.y),  double(start.x),          double(start.y)};
    const Bitmap view = viewOf(*picture->pixels);
    constexpr size_t least = 1 << 16, finer = 4;
    const size_t pixels = size_t(view.bounds.width()) * size_t(view.bounds.height());
    const RECT everywhere{INT16_MIN, INT16_MIN, INT16_MAX, INT16_MAX};
    // Allows four times the pixels of the picture, but at least 65536: one of 100 x 100 would get
    // 40000 and is raised to 65536, one of 300 x 300 gets 360000.
    const auto layer = layTurned({view, view.bounds}, place, everywhere, std::max(pixels * finer, least));
    if (!layer) return;
    const Bitmap laid = viewOf(*layer->pixels);
    // The opacity is applied here and nowhere before, so it counts once.
    blend({layer->place, {laid, laid.bounds}, SRCCOPY, true, copy.opacity});
}

// Old metafiles have no transparency: pixels with an alpha of at least half are opaque, the others transparent.
void WmfRecorder::blend(const RecordedCopy& copy) {
    const auto picture = pictureOf(copy, 32);
    if (!picture) return;
    const PixelMemory& from = *picture->pixels;
    RecordedPicture mask{createPixels({from.width, from.height, 1}), picture->to};
    RecordedPicture colors{createPixels({from.width, from.height, 24}), picture->to};
    if (!mask.pixels || !colors.pixels) return;
    // A clear bit is black and a set bit white. The loop only sets bits and colors, so it depends
    // on new pixels being zero.
    mask.pixels->colors = {{0, 0, 0, 0}, {255, 255, 255, 0}};
    for (int y = 0; y < from.height; ++y)
        for (int x = 0; x < from.width; ++x) {
            const uint8_t* pixel = from.row(y) + 4 * ptrdiff_t(x);
            // With an opacity of 128, a pixel alpha of 255 gives 128 and stays visible, while 200
            // gives 100 and is left out.
            const int alpha = pixel[3] * copy.opacity / 255;
            if (alpha < 128) {
                // The leftmost pixel is the highest bit: x = 10 sets 0x20 in the second byte.
                mask.pixels->row(y)[x / 8] |= uint8_t(0x80 >> x % 8);
                continue;
            }
            // The colors are stored multiplied by their alpha, which is undone here: 100 with the
            // alpha 200 becomes 127. The test above has already sorted out an alpha of 0, so the
            // division is possible.
            for (int channel = 0; channel < 3; ++channel)
                colors.pixels->row(y)[3 * ptrdiff_t(x) + channel] =
                    uint8_t(std::min(pixel[channel] * 255 / pixel[3], 255));
        }
    // The order matters: the mask first turns the opaque pixels of the target black and keeps the
    // others, then the colors are added to the black ones. Transparent pixels are black in the
    // second picture and change nothing.
    stretch(mask, SRCAND);
    stretch(colors, SRCPAINT);
}
