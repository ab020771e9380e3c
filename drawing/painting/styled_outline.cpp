/*
 * Paints the fill and the stroke of one outline, leaving as much as possible to pens and brushes
 * of the device. StyledFMegaPPLineToHDC() replaces a pen that draws nothing with null and runs one
 * short-lived Painter. paint() picks a Tool for the stroke; a solid fill and such a stroke go to
 * draw() together, while other fills are painted first and stroked afterwards. A stroke that no
 * device pen can reproduce is painted last, by ParaLine() or DrawDashes(). draw() tries
 * DrawShape() with fixed-point contours and falls back to paths, or to polygons in old metafiles.
 */
#include "drawing/painting/styled_outline.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "drawing/geometry/conversions.h"
#include "drawing/geometry/dashes.h"
#include "drawing/geometry/flatten.h"
#include "drawing/geometry/path.h"
#include "drawing/painting/complex_fill.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/outline_output.h"
#include "drawing/painting/pen_stroke.h"
#include "drawing/services/color_transform.h"

namespace {
// The miter limit belongs to the device context and not to the pen, so draw() sets this value
// again after it has used a geometric pen.
constexpr float usualMiterLimit = 10;

// The properties of a pen that determine how it can be drawn.
struct PenFeatures {
    // Reads `pack.pen` without a test; isDrawn() has already turned a pack without a pen into
    // null.
    explicit PenFeatures(const tagPenStylePack& pack)
        : solid(isSolid(*pack.pen))
        , thin(pack.isThin)
        , round(pack.pen->nibRatio == 1.0f)
        , specialCap(pack.pen->cap == 3)
        , arrows(pack.startArrow || pack.endArrow) {}
    bool solid, thin, round, specialCap, arrows;
    bool isPlain() const { return thin || (round && !specialCap); } // a pen of the device has the same result
};

class Painter {
public:
    Painter(const PaintDevice& device, tagFMEGAPPLINE* outline, const tagPenStylePack* pen, const RECT* area)
        : device(device)
        , dc(device.dc)
        , whole(*outline)
        , parts(outline)
        , pen(pen)
        , area(area) {}

    void paint(const tagFillStylePack* fill) {
        // Also guards the code below, which dereferences `device.colors`.
        if (device.state.qualityLevel() == DrawDevice::onlyOutlines || !device.colors) return drawThinOutline();
        Tool tool = pen ? toolForStroke() : Tool::none;
        // The tool is geometric only if there is a pen, so `*pen` is not reached for null.
        // Clearing the tool in the next step keeps draw() from stroking, and the dashes are
        // painted at the end instead.
        const bool hasDashes =
            tool == Tool::geometric && !PenFeatures(*pen).solid && device.state.has(DrawDevice::forOfficePrograms);
        if (hasDashes) tool = Tool::none;
        const bool filled =
            fill && fill->fill && fill->fill->kind != tagVNXFILLSTYLEDATA::none && parts.closed.count > 0;
        if (const auto color = filled ? solidColor(*fill->fill) : std::nullopt) {
            draw(shownColor(*color, device.colors), tool);
        } else {
            if (filled) paintPattern(*fill);
            // Without a colour draw() adds just the stroke, over the pattern if there is one.
            if (tool != Tool::none) draw(std::nullopt, tool);
        }
        if (pen && tool == Tool::none)
            (hasDashes ? DrawDashes : ParaLine)(dc, *pen, device.colors, whole, device.mapper);
    }

private:
    // A line of one pixel; with a width in whole pixels; with caps and joins.
    enum class Tool { none, hairline, whole, geometric };

    void drawThinOutline() {
        const bool black = device.state.qualityLevel() == DrawDevice::onlyOutlines;
        const HPEN oldPen = black ? SelectObject(dc, GetStockPen(StockPen::Black)) : nullptr;
        const HBRUSH oldBrush = black ? SelectObject(dc, GetStockBrush(StockBrush::Null)) : nullptr;
        if (device.state.has(DrawDevice::exactCurves)) {
            FMegaPPLineToPath(dc, &whole);
            StrokePath(dc);
        } else {
            drawLines(dc, FMegaPPLineToMSPPOLY(&whole));
        }
        if (!black) return;
        SelectObject(dc, oldPen);
        SelectObject(dc, oldBrush);
    }

    // A replacement colour turns every kind of fill into a solid one, so even a gradient is then
    // drawn by draw() and not by paintPattern().
    std::optional<tagCOLORDATALITE> solidColor(const tagVNXFILLSTYLEDATA& fill) const {
        bool replaced = false;
        tagCOLORDATALITE color;
        device.colors->GetReplaceColor(&replaced, &color);
        if (replaced) return color;
        return fill.kind == tagVNXFILLSTYLEDATA::solid ? std::optional(fill.color()) : std::nullopt;
    }

    void paintPattern(const tagFillStylePack& fill) {
        const HPEN oldPen = CurrentPen(dc);
        ComplexFill(device, parts.closed, fill, area);
        SelectObject(dc, oldPen);
    }

    // The kind of device pen that has the same result. None: the stroke must be painted as an area.
    Tool toolForStroke() const {
        const PenFeatures is(*pen);
        const bool wide = device.state.has(DrawDevice::widePens);
        // Comes before the other tests, so a draft shows arrows, dashes and wide pens as plain
        // hairlines. The comparison relies on the order of the output kinds.
        if (device.state.outputKind() <= DrawDevice::inBitmap && isDraft()) return Tool::hairline;
        // Arrows sit at the ends of open polylines. An outline with closed ones alone can still
        // use a device pen.
        if (is.arrows && parts.open.count > 0) return Tool::none;
        switch (device.state.outputKind()) {
        case DrawDevice::onPrinter: return is.isPlain() ? Tool::geometric : Tool::none;
        case DrawDevice::inMetafile: return is.solid && (is.thin || (wide && is.round)) ? Tool::whole : Tool::none;
        case DrawDevice::inEnhMetafile:
            if (!is.isPlain()) return Tool::none;
            return wide ? Tool::geometric : is.solid && is.thin ? Tool::hairline : Tool::none;
        default:
            if (is.solid && is.thin) return Tool::whole;
            // A thin dashed pen gets here too: isPlain() holds for it, so it becomes geometric if
            // the device can draw wide lines.
            return is.isPlain() && GetDeviceCaps(dc, LINECAPS) & LC_WIDE ? Tool::geometric : Tool::none;
        }
    }

    bool isDraft() const { return device.state.qualityLevel() == DrawDevice::draft; }

    ShapePen make(Tool tool) const {
        if (tool == Tool::geometric) return devicePen(*pen, device.colors, device.mapper);
        return {PS_SOLID, tool == Tool::hairline ? 0 : pen->deviceWidth, shownColor(pen->pen->color, device.colors)};
    }

    Contours contoursOf(const tagFMEGAPPLINE& outline) const {
        const bool keepsCurves = device.state.outputKind() == DrawDevice::onPrinter;
        Contours contours;
        contours.reserve(size_t(outline.count));
        for (const tagFMEGAPLINE& line : outline) {
            if (line.count < 1) continue;
            Contour& contour = contours.emplace_back(Contour{{}, line.closed != 0});
            auto add = [&](tagFPOINT point) { contour.points.push_back({toFixed(point.x), toFixed(point.y)}); };
            add(line.points[0]);
            // A length of 1 is a straight line, 0 ends the polyline, and anything else is a curve
            // with its control points at p[1] and p[2].
            for (int i = 0; const int length = segmentLength(line, i); i += length) {
                if (length == 1) {
                    add(line.points[i + 1]);
                    continue;
                }
                // The start of the curve is already in the contour. If it has index 4 and
                // eachCurvePoint() adds 6 points, the curve covers the indices 4 to 10.
                const size_t first = contour.points.size() - 1;
                const tagFPOINT* const p = line.points + i;
                eachCurvePoint(p, add);
                if (keepsCurves)
                    contour.curves.push_back(
                        {first,
                         contour.points.size() - 1,
                         {{toFixed(p[1].x), toFixed(p[1].y)}, {toFixed(p[2].x), toFixed(p[2].y)}}});
            }
            // A closed contour needs no repeated first point. With curves it stays, since the
            // indices of a curve may refer to it; a single point stays too.
            if (contour.closed && contour.curves.empty() && contour.points.size() > 1 &&
                contour.points.front() == contour.points.back())
                contour.points.pop_back();
        }
        return contours;
    }

    // Draws the closed part with brush and pen, and the open part with the pen. Old metafiles don't support paths.
    void draw(std::optional<COLORREF> inside, Tool tool) {
        const ShapePen line = tool == Tool::none ? ShapePen() : make(tool);
        const ShapePen* const drawn = tool == Tool::none ? nullptr : &line;
        // If DrawShape() reports success for the closed part, the open part goes the same way;
        // otherwise everything is drawn with GDI objects below.
        if (DrawShape(dc, contoursOf(parts.closed), {inside, drawn})) {
            if (drawn && parts.open.count > 0) DrawShape(dc, contoursOf(parts.open), {std::nullopt, drawn});
            return;
        }
        const HPEN made = !drawn                    ? nullptr
                          : tool == Tool::geometric ? ExtCreatePen(line.style, line.width, line.color, line.dashes)
                                                    : CreatePen(line.style, line.width, line.color);
        const SelectedTools tools(dc, made, inside ? CreateSolidBrush(*inside) : nullptr);
        if (tool == Tool::geometric) SetMiterLimit(dc, line.miterLimit);
        const Lines lines = device.state.outputKind() == DrawDevice::inEnhMetafile ? Lines::oneByOne : Lines::together;
        if (device.state.outputKind() == DrawDevice::inMetafile) {
            fillPolygons(dc, FloatPolysToMSPPOLY(FlattenForMetafile(parts.closed)));
            if (tool != Tool::none) drawLines(dc, FloatPolysToMSPPOLY(FlattenForMetafile(parts.open)));
        } else {
            if (parts.closed.count > 0) {
                FMegaPPLineToPath(dc, &parts.closed, lines);
                if (inside)
                    StrokeAndFillPath(dc);
                else
                    StrokePath(dc);
            }
            if (tool != Tool::none && parts.open.count > 0) {
                FMegaPPLineToPath(dc, &parts.open, lines);
                StrokePath(dc);
            }
        }
        if (tool == Tool::geometric) SetMiterLimit(dc, usualMiterLimit);
    }

    const PaintDevice& device;
    const HDC dc;
    // Members are initialised in the order of declaration: this copy is taken before `parts` is
    // made from the same outline.
    const tagFMEGAPPLINE whole;
    const ClosedAndOpen<tagFMEGAPPLINE> parts;
    const tagPenStylePack* const pen; // null: no stroke
    const RECT* const area;
};

// A 0 in the first or the second dash entry means no stroke at all. The test of `pen->pen` comes
// first, as the dashes are read through it.
bool isDrawn(const tagPenStylePack* pen) { return pen && pen->pen && pen->pen->dash[0] != 0 && pen->pen->dash[1] != 0; }
} // namespace

void StyledFMegaPPLineToHDC(const PaintDevice& device, tagFMEGAPPLINE* outline, const tagFillStylePack* fill,
                            const tagPenStylePack* pen, const RECT* area) {
    if (!outline || outline->count == 0) return;
    Painter(device, outline, isDrawn(pen) ? pen : nullptr, area).paint(fill);
}
