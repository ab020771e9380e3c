/*
 * Turns outlines and a pen style into areas and lines, and paints them on a device or measures
 * them. An outline is flattened, shortened where arrows need room and cut into dashes. It then
 * becomes thin lines, overlapping pieces or united outlines, depending on the scale, and the
 * arrows are added last from the outline as it was before shortening. Painting prefers subpixel
 * accuracy and falls back to whole pixels, while recordings always use whole pixels. The polygons
 * and the lines of an outline are matched by index, so every step before the contours must keep
 * empty polygons in place.
 */
#include "drawing/painting/pen_stroke.h"

#include <algorithm>
#include <cmath>

#include "common/drawing/mapper.h"
#include "drawing/geometry/bezier.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/dashes.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/unite_polygons.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/outline_output.h"
#include "drawing/services/color.h"
#include "drawing/services/color_transform.h"
#include "platform/base/exported.h"
#include "platform/graphics/stroke.h"

namespace {
tagFPOINT operator+(tagFPOINT a, tagFPOINT b) { return {a.x + b.x, a.y + b.y}; }
tagFPOINT operator-(tagFPOINT a, tagFPOINT b) { return {a.x - b.x, a.y - b.y}; }
tagFPOINT operator*(tagFPOINT a, float factor) { return {a.x * factor, a.y * factor}; }
float length(tagFPOINT a) { return std::hypot(a.x, a.y); }

// Every other value of the pen's cap means a round one.
enum Cap { flatCap, squareCap };
bool isBroadNib(const tagVNXPENSTYLEDATA& pen) { return pen.nibRatio != 1.0f; }

// ---- from and to the platform's strokes, which count 1/64 -----------------------------------------------------------

Contours toContours(const FPPOLY& lines, const tagFMEGAPPLINE& outline) {
    Contours contours;
    for (size_t i = 0; i < lines.polygons.size(); ++i) {
        // Lines that arrows have used up arrive empty. They may be dropped only here, after the
        // index was used to find the line they belong to.
        if (lines.polygons[i].empty()) continue;
        Contour contour{{}, outline.lines[i].closed != 0};
        for (const tagFPOINT point : lines.polygons[i])
            contour.points.push_back({toFixed(point.x), toFixed(point.y)});
        contours.push_back(std::move(contour));
    }
    return contours;
}
std::vector<tagFPOINT> toPoints(const Contour& contour) {
    std::vector<tagFPOINT> points;
    for (const FixedPoint point : contour.points)
        points.push_back({float(point.x) / fixedOne, float(point.y) / fixedOne});
    // Contours are closed by their flag, but polygons of floats have none. The repeated first
    // point keeps the closing side when they are drawn as lines.
    if (contour.closed && !points.empty()) points.push_back(points.front());
    return points;
}

StrokeStyle styleOf(const tagVNXPENSTYLEDATA& pen, float width) {
    StrokeStyle style{width};
    style.cap = pen.cap == flatCap ? LineCap::Flat : pen.cap == squareCap ? LineCap::Square : LineCap::Round;
    style.join = pen.join == tagVNXPENSTYLEDATA::miter   ? LineJoin::Miter
                 : pen.join == tagVNXPENSTYLEDATA::bevel ? LineJoin::Bevel
                                                         : LineJoin::Round;
    style.miterLimit = miterLimitOf(pen);
    return style;
}

// Returns the lengths of dashes and gaps in turns; their number is even.
std::vector<double> dashesOf(const tagVNXPENSTYLEDATA& pen, float unit) {
    // The negated comparison also rejects a unit that isn't a number.
    if (isSolid(pen) || !(unit > 0)) return {};
    int runs[maximumDashes];
    const int count = CreatePatternArray(&pen, runs);
    std::vector<double> dashes(runs, runs + count);
    // An odd pattern is repeated once: 3, 1, 2 becomes 3, 1, 2, 3, 1, 2. In the second half dashes
    // and gaps change their roles.
    if (count % 2) dashes.insert(dashes.end(), runs, runs + count);
    for (double& dash : dashes)
        dash *= unit;
    return dashes;
}

// ---- broad nibs -----------------------------------------------------------------------------------------------------

void addNibStroke(std::vector<std::vector<tagFPOINT>>& pieces, const std::vector<tagFPOINT>& line, Nib nib) {
    std::vector<OffsetSegment> a, b;
    // Yields one entry for each segment, so a[i] and b[i] belong to the way from line[i] to line[i
    // + 1]. The corners below rely on that.
    OffsetPenSegments(a, b, line, nib);
    for (size_t i = 0; i < a.size(); ++i) {
        // Runs along one side and back along the other. Listing the points in another order would
        // make the sides cross.
        pieces.push_back({a[i].from, a[i].to, b[i].to, b[i].from});
        // If the offset didn't change at this corner, the neighbouring pieces already meet there.
        if (i == 0 || a[i - 1].to == a[i].from) continue;
        pieces.push_back({line[i], a[i - 1].to, a[i].from}); // fills the gap between the sides of two segments
        pieces.push_back({line[i], b[i - 1].to, b[i].from});
    }
}

// ---- arrows ---------------------------------------------------------------------------------------------------------

class Arrows {
public:
    Arrows(StrokeArea& area, const tagVNXPENSTYLEDATA& pen, StrokeScale scale)
        : area(area)
        , scale(scale) {
        // Open parts of an arrow use the pen of the line but are always solid, since dashes would
        // break up such small shapes.
        linePen = pen;
        linePen.dash[0] = linePen.dash[1] = tagVNXPENSTYLEDATA::solid;
    }
    void add(const tagFMEGAPPLINE* arrow, const tagFMEGAPLINE& line, bool atEnd) {
        if (!arrow) return;
        // The arrow belongs to the pen style and may be used for many lines, so only a copy is
        // moved to its place.
        const FOutlineHolder head(DuplicateFMEGAPPLINE(arrow));
        const tagFPOINT tip = line.points[atEnd ? line.count - 1 : 0], along = direction(line, atEnd);
        const tagFPOINT across = {-along.y, along.x};
        // In an arrow x runs from the tip into the line and y across it. For a line from 0, 0 to
        // 100, 0 and a scale of 1, the arrow point 10, 5 lands at 10, 5 at the start and at 90, 5
        // at the end. Without the changed sign the second one would be at 90, -5, turned instead
        // of mirrored.
        for (const tagFMEGAPLINE& part : *head)
            for (tagFPOINT& point : std::span(part.points, size_t(part.count)))
                point = tip + along * (point.x * scale.arrow) + across * ((atEnd ? -point.y : point.y) * scale.arrow);
        const FPPOLY flat = FMegaPPLineToFPPOLY(head.get());
        FPPOLY filled;
        for (size_t i = 0; i < flat.polygons.size(); ++i) {
            tagFMEGAPLINE& part = head->lines[i];
            // Flattening keeps the order of the parts, so polygon i still belongs to part i.
            // Closed parts are filled, open ones are stroked like a line.
            if (part.closed)
                filled.polygons.push_back(flat.polygons[i]);
            else
                addLine(part, flat.polygons[i]);
        }
        if (!filled.polygons.empty()) area.heads.push_back(std::move(filled));
    }

private:
    // The direction from the tip into the line.
    static tagFPOINT direction(const tagFMEGAPLINE& line, bool atEnd) {
        // Points that coincide with the tip give no direction and are skipped. If all of them do,
        // the arrow points along the x axis.
        for (int i = 1; i < line.count; ++i) {
            const tagFPOINT way =
                atEnd ? line.points[line.count - 1 - i] - line.points[line.count - 1] : line.points[i] - line.points[0];
            if (const float size = length(way); size > 0) return way * (1 / size);
        }
        return {1, 0};
    }
    void addLine(tagFMEGAPLINE& line, const std::vector<tagFPOINT>& points) {
        // This pack has no arrows, so the nested call of strokeOf() adds none itself and the
        // recursion ends after one level. For the same reason there are no heads to move.
        const tagPenStylePack plain = {&linePen};
        StrokeArea drawn = strokeOf({&line, 1}, {{points}}, plain, scale);
        std::ranges::move(drawn.pieces, std::back_inserter(area.pieces));
        std::ranges::move(drawn.outlines.polygons, std::back_inserter(area.outlines.polygons));
        std::ranges::move(drawn.thin.polygons, std::back_inserter(area.thin.polygons));
    }

    StrokeArea& area;
    const StrokeScale scale;
    tagVNXPENSTYLEDATA linePen;
};

// ---- shortening -----------------------------------------------------------------------------------------------------

float lengthOf(const std::vector<tagFPOINT>& line) {
    float sum = 0;
    for (size_t i = 1; i < line.size(); ++i)
        sum += length(line[i] - line[i - 1]);
    return sum;
}
// Removes the given length from the front. For 0, 10, 30 on an axis and a distance of 15, the
// first segment uses up 10, the remaining 5 lie within the second one, and the result is 15, 30.
void cutStart(std::vector<tagFPOINT>& line, float distance) {
    size_t i = 1;
    for (; i < line.size(); ++i) {
        const float size = length(line[i] - line[i - 1]);
        // The segment found here is longer than the rest of the distance. It therefore can't have
        // the length 0 in the division below.
        if (size > distance) break;
        distance -= size;
    }
    if (i == line.size()) return line.clear();
    const tagFPOINT way = line[i] - line[i - 1];
    line[i - 1] = line[i - 1] + way * (distance / length(way));
    line.erase(line.begin(), line.begin() + ptrdiff_t(i) - 1);
}

// ---- on the device --------------------------------------------------------------------------------------------------

float scaled(IVnxMapper* mapper, int length) {
    // Without a mapper lengths are taken as pixels.
    float result = float(length);
    constexpr uint32_t flags = IVnxMapper::vectors;
    if (mapper) mapper->ScaleCoordinatesToFloat(&length, &result, 1, flags);
    return result;
}
// The visible part of a stroke with this width. Mitered corners extend farthest.
RECT visibleArea(HDC dc, const tagFMEGAPPLINE& outline, const tagVNXPENSTYLEDATA& pen, float width) {
    RECT box, clip;
    GetFMPPLineBoundRect(&outline, &box, 0);
    // If there is no usable clip box, the whole outline counts as visible.
    if (GetClipBox(dc, &clip) != ERRORREGION && !clip.empty()) IntersectRects(&box, &box, &clip);
    // The second operand is the pen's own limit, at least 1. With a width of 4 and a limit of 10
    // the area grows by 41 pixels on each side, with a limit of 1 by 9.
    const double reach = std::floor(width * std::max(2.0f, miterLimitOf(pen) / 2)) + 1;
    return {cut(double(box.left) - reach), cut(double(box.top) - reach), cut(double(box.right) + reach),
            cut(double(box.bottom) + reach)};
}
// Width 0 stands for a thin line of 100 document units, not for an invisible one.
int widthOf(const tagVNXPENSTYLEDATA& pen) { return pen.width == 0 ? 100 : pen.width; }

// Pieces overlap, so they must have the same orientation for the winding rule. Rounding may reverse very small ones.
template <typename Point>
int64_t turnOver(std::span<Point> points) {
    // Sums cross products relative to the first point, which gives twice the signed area. For 0, 0
    // then 0, 2 then 2, 0 it is -4, so the points are reversed. The value from before the reversal
    // is returned, and callers need only know whether it is 0.
    int64_t area = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        const Point a = points[i], b = points[(i + 1) % points.size()];
        area += (int64_t(a.x) - points[0].x) * (int64_t(b.y) - points[0].y) -
                (int64_t(b.x) - points[0].x) * (int64_t(a.y) - points[0].y);
    }
    if (area < 0) std::ranges::reverse(points);
    return area;
}

void addPiece(MSPPOLY& set, const std::vector<tagFPOINT>& piece) {
    // The piece is appended first and turned in place. If rounding left it without area, its
    // points are removed again, and no count is added, so points and counts stay in step.
    const size_t start = set.points.size();
    for (const tagFPOINT point : piece)
        set.points.push_back(toPoint<POINT>(point));
    const std::span<POINT> points = std::span(set.points).subspan(start);
    if (turnOver(points) == 0) return set.points.resize(start);
    set.counts.push_back(int32_t(points.size()));
}

// Fills with subpixel accuracy. Returns false if the device supports only whole pixels.
bool fillExactly(HDC dc, const std::vector<std::vector<tagFPOINT>>& polygons, uint32_t color, bool overlap) {
    Contours contours;
    for (const auto& polygon : polygons) {
        Contour contour{{}, true};
        for (const tagFPOINT point : polygon)
            contour.points.push_back({toFixed(point.x), toFixed(point.y)});
        // Must come after the conversion to fixed point, since rounding there can change the
        // orientation. Without overlap the points keep the order they have.
        if (overlap) turnOver(std::span(contour.points));
        contours.push_back(std::move(contour));
    }
    return DrawShape(dc, std::move(contours), {color, nullptr, overlap});
}

bool isRecorded(HDC dc) { return GetDeviceCaps(dc, TECHNOLOGY) == DT_METAFILE; }

void fillInWholePixels(HDC dc, const StrokeArea& area, uint32_t color) {
    const SelectedTools tools(dc, nullptr, CreateSolidBrush(color));
    // A stroke has either united outlines or pieces, apart from what arrows add, so both go into
    // one set.
    MSPPOLY pieces = FloatPolysToMSPPOLY(area.outlines);
    for (const auto& piece : area.pieces)
        addPiece(pieces, piece);
    // Office programs show holes where parts of a polygon in a metafile overlap.
    if (isRecorded(dc)) pieces = UniteByWinding(std::move(pieces));
    // With this rule overlapping pieces of equal orientation stay filled; the alternate rule would
    // leave holes. The previous mode is restored before the heads, which are filled with the mode
    // of the caller.
    const int mode = SetPolyFillMode(dc, WINDING);
    fillPolygons(dc, pieces);
    SetPolyFillMode(dc, mode);
    for (const FPPOLY& head : area.heads)
        fillPolygons(dc, FloatPolysToMSPPOLY(head));
}
} // namespace

// A limit of 5 gives 10. Values below 1 count as 1 and give 2.
float miterLimitOf(const tagVNXPENSTYLEDATA& pen) { return 2.0f * float(std::max(pen.miterLimit, 1)); }

uint32_t shownColor(const tagCOLORDATALITE& color, IVnxColorTransform* colors) {
    uint32_t rgb = 0;
    // Also replaces whatever a failed transformation may have left in the variable.
    if (!colors || FAILED(colors->TransformColor(&color, &rgb))) rgb = CColor(&color).GetRGB();
    return rgb;
}

void OffsetPenSegments(std::vector<OffsetSegment>& a, std::vector<OffsetSegment>& b, std::span<const tagFPOINT> points,
                       Nib nib) {
    // The small addition keeps a nib with an angle of 0 from lying exactly along a horizontal
    // line. With a half width of 10 and a ratio of 0.2 the projection below is then 0.001 instead
    // of 0, so it has a direction and can be enlarged to the least width of 2.
    const float half = nib.width / 2, angle = nib.angle + 0.0001f, least = nib.ratio * half;
    const tagFPOINT held = {half * std::cos(angle), half * std::sin(angle)};
    for (size_t i = 1; i < points.size(); ++i) {
        const tagFPOINT from = points[i - 1], to = points[i], normal = {to.y - from.y, from.x - to.x};
        const float size = length(normal);
        tagFPOINT offset = held;
        // A ratio of 1 is a round nib: the offset is perpendicular to each segment and has half
        // the width. A segment without length gets no offset.
        if (nib.ratio == 1.0f) {
            offset = size > 0 ? normal * (half / size) : tagFPOINT();
        } else if (nib.ratio != 0 && size > 0) {
            const tagFPOINT end = from + normal, tip = from + held;
            tagFPOINT foot;
            // Projects the tip of the nib onto the perpendicular of the segment. The distance of
            // the foot is half the width that the stroke would have in this direction.
            ToLineF(&from, &end, &tip, &foot);
            const tagFPOINT across = foot - from; // width of the nib perpendicular to the line
            // A nib held nearly along the line would draw too thin a stroke, so the offset becomes
            // perpendicular with the least width. In other directions it stays as the nib is held.
            if (const float reach = length(across); reach < least && reach > 0) offset = across * (least / reach);
        }
        // Segments without length are entered, too, so that the indexes still match the points.
        a.push_back({from + offset, to + offset});
        b.push_back({from - offset, to - offset});
    }
}

void ShortenForArrows(FPPOLY& lines, const tagFMEGAPPLINE& outline, const tagPenStylePack& pen, float scale) {
    const float atStart = pen.startArrow ? scale * pen.startInset : 0;
    const float atEnd = pen.endArrow ? scale * pen.endInset : 0;
    if (!(atStart > 0) && !(atEnd > 0)) return;
    for (size_t i = 0; i < lines.polygons.size(); ++i) {
        std::vector<tagFPOINT>& line = lines.polygons[i];
        if (outline.lines[i].closed) continue;
        // With insets of 30 and 20 a line of 50 or less vanishes, and only its arrows are drawn.
        // It is emptied and not erased, because the remaining polygons are still matched to the
        // outline by index.
        if (atStart + atEnd >= lengthOf(line)) {
            line.clear();
            continue;
        }
        if (atStart > 0) cutStart(line, atStart);
        if (!(atEnd > 0)) continue;
        // The end is shortened as the start of the reversed line. The check above ensures that the
        // first cut leaves enough for this one.
        std::ranges::reverse(line);
        cutStart(line, atEnd);
        std::ranges::reverse(line);
    }
}

StrokeArea strokeOf(const tagFMEGAPPLINE& outline, FPPOLY lines, const tagPenStylePack& pack, StrokeScale scale) {
    const tagVNXPENSTYLEDATA& pen = *pack.pen;
    StrokeArea area;
    // Shortening comes before the dashes, so that the pattern starts where the visible line does
    // and not under the arrow.
    ShortenForArrows(lines, outline, pack, scale.arrow);
    Contours contours = toContours(lines, outline);
    if (const auto dashes = dashesOf(pen, scale.dashUnit); !dashes.empty()) {
        // Only dashes in the visible area are needed. This limits the work for long lines with
        // short dashes.
        contours = cutDashes(contours, dashes, scale.visible);
    }
    // The order matters: a thin stroke stays a line even with a broad nib, and a broad nib is
    // always made of pieces, even for a recording.
    if (scale.isThin) {
        for (const Contour& contour : contours)
            area.thin.polygons.push_back(toPoints(contour));
    } else if (isBroadNib(pen)) {
        for (const Contour& contour : contours)
            addNibStroke(area.pieces, toPoints(contour), {scale.width, pen.nibAngle, pen.nibRatio});
    } else if (scale.outlined) {
        for (const Contour& outline : strokeOutlines(contours, styleOf(pen, scale.width)))
            area.outlines.polygons.push_back(toPoints(outline));
    } else {
        for (const Contour& piece : strokeContours(contours, styleOf(pen, scale.width)))
            area.pieces.push_back(toPoints(piece));
    }
    Arrows arrows(area, pen, scale);
    // The original outline is used here and not the shortened lines, so that the tips lie exactly
    // on the ends the user drew. Closed lines have no ends, and a single point has no direction.
    for (const tagFMEGAPLINE& line : outline) {
        if (line.closed || line.count < 2) continue;
        arrows.add(pack.startArrow, line, false);
        arrows.add(pack.endArrow, line, true);
    }
    return area;
}

void ParaLine(HDC dc, const tagPenStylePack& pen, IVnxColorTransform* colors, const tagFMEGAPPLINE& outline,
              IVnxMapper* mapper) {
    // The stroke is at least as wide as the device needs, but arrows keep the exact scale and
    // don't grow with it.
    const float exact = scaled(mapper, widthOf(*pen.pen)), width = std::max(exact, float(pen.deviceWidth));
    const StrokeScale scale = {width,
                               exact,
                               scaled(mapper, dashUnit),
                               visibleArea(dc, outline, *pen.pen, width),
                               width <= 1 || pen.isThin,
                               isRecorded(dc)};
    const StrokeArea area =
        strokeOf(outline, scale.outlined ? FlattenForMetafile(outline) : FMegaPPLineToFPPOLY(&outline), pen, scale);
    const uint32_t color = shownColor(pen.pen->color, colors);
    if (!area.thin.polygons.empty()) {
        const MSPPOLY lines = FloatPolysToMSPPOLY(area.thin);
        const SelectedTools tools(dc, CreatePen(PS_SOLID, pen.deviceWidth, color), nullptr);
        drawLines(dc, lines);
    }
    // If the device refuses subpixels, the fallback fills the heads as well, hence the return.
    // Otherwise the heads follow as shapes of their own, without the overlap rule of the pieces.
    if (scale.outlined || !fillExactly(dc, area.pieces, color, true)) return fillInWholePixels(dc, area, color);
    for (const FPPOLY& head : area.heads)
        fillExactly(dc, head.polygons, color, false);
}

void DrawDashes(HDC dc, const tagPenStylePack& pen, IVnxColorTransform* colors, const tagFMEGAPPLINE& outline,
                IVnxMapper* mapper) {
    const ShapePen line = devicePen(pen, colors, mapper);
    // The last value asks for thin lines, so strokeOf() only cuts the dashes and leaves the width
    // to the pen below.
    const StrokeScale scale = {float(line.width), float(line.width), scaled(mapper, dashUnit),
                               visibleArea(dc, outline, *pen.pen, float(line.width)), true};
    const StrokeArea dashes = strokeOf(outline, FMegaPPLineToFPPOLY(&outline), pen, scale);
    // The dashes are already cut, so the pen must be solid. Keeping PS_USERSTYLE would call for a
    // second pattern on top of the first.
    const SelectedTools tools(dc, ExtCreatePen(line.style & ~PS_USERSTYLE, line.width, line.color), nullptr);
    drawLines(dc, FloatPolysToMSPPOLY(dashes.thin));
}

void DrawArrow(HDC dc, const RECT& rect, const tagFMEGAPPLINE* arrow, const tagPenStylePack& pen, ArrowSide side) {
    if (!arrow) return;
    exported([&] {
        // Arrows are shown with 10 of their units from the middle to the edge. In an area of 40 by
        // 20 the size is 10, so the tip at x = 0 lies 10 pixels from the left edge, or 30 for the
        // mirrored right side, and x = 10 lies in the middle for both.
        constexpr float shownUnits = 10;
        const int halfWidth = rect.width() / 2, halfHeight = rect.height() / 2;
        const float size = float(std::min(halfWidth, halfHeight));
        const FOutlineHolder drawn(DuplicateFMEGAPPLINE(arrow));
        for (const tagFMEGAPLINE& line : *drawn)
            for (tagFPOINT& point : std::span(line.points, size_t(line.count))) {
                const float x = size + point.x * size / shownUnits;
                point = {float(rect.left) + (side == ArrowSide::left ? x : float(2 * halfWidth) - x),
                         float(rect.top + halfHeight) + point.y * size / shownUnits};
            }
        // Reorders only the copy. Both parts point into it, so it must live until they are drawn.
        ClosedAndOpen parts(drawn.get());
        FMegaPPLineToHDC(dc, &parts.closed);
        // No mapper is passed, so the width of the pen counts as pixels here.
        if (parts.open.count > 0) ParaLine(dc, pen, nullptr, parts.open, nullptr);
    });
}

ShapePen devicePen(const tagPenStylePack& pack, IVnxColorTransform* colors, IVnxMapper* mapper) {
    const tagVNXPENSTYLEDATA& pen = *pack.pen;
    int style = PS_GEOMETRIC | PS_SOLID;
    style |= pen.cap == flatCap ? PS_ENDCAP_FLAT : pen.cap == squareCap ? PS_ENDCAP_SQUARE : PS_ENDCAP_ROUND;
    style |= pen.join == tagVNXPENSTYLEDATA::miter   ? PS_JOIN_MITER
             : pen.join == tagVNXPENSTYLEDATA::bevel ? PS_JOIN_BEVEL
                                                     : PS_JOIN_ROUND;
    std::vector<DWORD> dashes;
    bool isLong = false;
    for (const double dash : dashesOf(pen, scaled(mapper, dashUnit))) {
        // One dash or gap of at least half a pixel is enough to keep the pattern. Lengths of 0.3
        // and 2.5 become 1 and 3, as a device needs whole pixels and at least one.
        isLong |= dash >= 0.5;
        dashes.push_back(DWORD(std::max(1.0, std::floor(dash + 0.5))));
    }
    if (isLong)
        style |= PS_USERSTYLE;
    else
        dashes.clear(); // the dashes would be too small to be visible
    // The width comes from the device width alone, and 0 is raised to 1.
    return {style, std::max(pack.deviceWidth, 1), shownColor(pen.color, colors), std::move(dashes), miterLimitOf(pen)};
}

HPEN CreatePenFromPack(const tagPenStylePack& pack, IVnxColorTransform* colors, IVnxMapper* mapper) {
    const ShapePen pen = devicePen(pack, colors, mapper);
    // The caller must delete the pen.
    return ExtCreatePen(pen.style, pen.width, pen.color, pen.dashes);
}

// ---- the exact extent of a stroke -----------------------------------------------------------------------------------

void measureStrokeArea(const tagMEGAPPLINE& outline, const tagPenStylePack& pen, RECT* bounds) {
    RECT box;
    GetMPPLineBounds(&outline, &pen, nullptr, &box);
    // Large drawings are scaled down until their longer side fits into this room. One that is four
    // times as large is measured at a quarter of its size, and the result is scaled back at the
    // end.
    constexpr double room = farthestPixel / 2;
    const double size = std::max({double(box.right) - box.left, double(box.bottom) - box.top, 1.0});
    const double scale = std::min(1.0, room / size);
    const FOutlineHolder near(MegaPPLineToFMegaPPLine(&outline));
    // Lines with fewer than two points have no counterpart in the copy, so its index advances
    // separately.
    size_t kept = 0;
    for (const tagMEGAPLINE& line : outline) {
        if (line.count < 2) continue;
        const tagFMEGAPLINE& to = near->lines[kept++];
        // The points are computed anew from the integers, relative to the corner of the box and in
        // double. A float has only 24 bits of precision, so large coordinates would lose their
        // last digits.
        for (int i = 0; i < line.count; ++i)
            to.points[i] = {float((double(line.points[i].x) - box.left) * scale),
                            float((double(line.points[i].y) - box.top) * scale)};
    }
    const float width = float(widthOf(*pen.pen) * scale);
    // The visible area covers the whole scaled box, so dashes are cut along its full extent.
    const int end = cut(size * scale) + 1;
    const StrokeArea area = strokeOf(*near, FMegaPPLineToFPPOLY(near.get()), pen,
                                     {width, width, float(dashUnit * scale), {0, 0, end, end}, false});
    bool isEmpty = true;
    double left = 0, top = 0, right = 0, bottom = 0;
    auto add = [&](const std::vector<tagFPOINT>& points) {
        for (const tagFPOINT p : points) {
            // The first point sets all four sides. Starting from 0, 0 would always include the
            // corner of the box.
            if (std::exchange(isEmpty, false)) left = right = p.x, top = bottom = p.y;
            left = std::min(left, double(p.x));
            top = std::min(top, double(p.y));
            right = std::max(right, double(p.x));
            bottom = std::max(bottom, double(p.y));
        }
    };
    std::ranges::for_each(area.pieces, add);
    std::ranges::for_each(area.thin.polygons, add);
    for (const FPPOLY& head : area.heads)
        std::ranges::for_each(head.polygons, add);
    // If nothing would be drawn, the caller's rectangle stays as it was.
    if (isEmpty) return;
    auto back = [scale](double value, int origin) { return roundHalfAway(value / scale + origin); };
    *bounds = {back(left, box.left), back(top, box.top), back(right, box.left), back(bottom, box.top)};
}
