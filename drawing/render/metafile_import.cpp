/*
 * Converts a metafile, which a record refers to, into drawing records for a sink. import() lays a
 * grid of pixels over the record's frame and has the metafile replayed into an Importer, which
 * receives shapes, pictures, text and gradients as calls. Most become curves, pictures or text at
 * once; those whose drawing mode isn't handled directly are noted as areas in SeenAreas, which
 * gets a callback that draws the metafile. Text waits in `line` because the next call may continue
 * it. So begin() has to run before a directly converted object is added, and finish() after the
 * last call.
 */
#include "drawing/render/metafile_import.h"

#include <algorithm>
#include <cmath>

#include "drawing/geometry/boolean.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/dashes.h"
#include "drawing/geometry/path.h"
#include "drawing/render/clipped_picture.h"
#include "drawing/render/seen_areas.h"
#include "drawing/render/upward_calls.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/metafiles/dashed_outline.h"
#include "platform/graphics/metafiles/text_parts.h"

namespace {
class Importer : public OutlineRecorder {
public:
    Importer(ImportRecords& out, const RECT& target, double scale, SIZE pixels, SeenAreas::DrawWhole drawWhole)
        : out(out)
        , clips(target, scale)
        , pixels(pixels)
        , seenAreas(pixels, std::move(drawWhole)) {}

    void shape(DrawnShape&& shape) override;
    void picture(DrawnPicture&& picture) override;
    // Once this result is set, begin() returns false and no further record is sent.
    void lostPicture() override { out.result = E_OUTOFMEMORY; }
    bool letters(const DrawnText& text) override;
    bool colors(const DrawnGradient& gradient) override;
    void endAtFrame(); // clips objects at the frame
    // No call follows that would send the last text and areas, so this must run after the replay
    // and before the group is closed.
    void finish() {
        putLine();
        seenAreas.put(out, clips, SeenAreas::End);
    }

private:
    bool begin(); // to be called before adding an object that is converted directly; false after a failure
    DrawnClips withEdge(DrawnClips clips) const;
    bool endsBeyondEdge(const DrawnText& text) const;
    bool penHolds(const std::vector<double>& dashes) const;
    int32_t penOf(const DrawnLine& line);
    void fill(OutlineHolder outline, const DrawnFill& inside);
    void hatch(const tagMEGAPPLINE& outline, const DrawnFill& inside);
    void putLine();

    ImportRecords& out;
    ImportClips clips;
    const SIZE pixels;
    std::shared_ptr<const DrawnClip> edge; // null: no clipping at the frame
    SeenAreas seenAreas;
    std::optional<DrawnText> line; // text that the next call may continue
};

bool Importer::begin() {
    // The waiting text goes first: `line` is set only after a begin(), so areas added since then
    // belong above it.
    putLine();
    seenAreas.put(out, clips, SeenAreas::Between);
    return SUCCEEDED(out.result);
}

void Importer::endAtFrame() {
    constexpr int rounding = 2; // in pixels; the longer side has thousands
    // The frame is a little larger than the page, so that objects ending exactly at its edge
    // aren't cut because of rounding. A page 65536 pixels wide is clipped from -2 to 65538.
    const RECT box{-rounding, -rounding, pixels.cx + rounding, pixels.cy + rounding};
    Outline outline;
    outline.addBox({{double(box.left), double(box.top)}, {double(box.right), double(box.bottom)}});
    edge = std::make_shared<DrawnClip>(DrawnClip{std::move(outline), false, box});
}

DrawnClips Importer::withEdge(DrawnClips clips) const {
    // The edge is recognised by its pointer. This keeps it from being added twice when shape()
    // calls itself with clips that already end with it.
    if (edge && (clips.empty() || clips.back() != edge)) clips.push_back(edge);
    return clips;
}

bool Importer::endsBeyondEdge(const DrawnText& text) const {
    if (!edge) return false;
    const RealBox page = edge->outline.bounds(), near{text.start, text.start};
    // The cheap test comes first: a box around the start, large enough for any direction of the
    // text. The outline of the letters is computed only if that box leaves the page.
    return !page.contains(near.grown(2 * text.em + text.width)) &&
           !page.contains(text.outline(0, text.text.size()).controlBounds());
}

// At least one step, so that no dash or gap disappears from the pattern.
int stepsOf(double length) { return std::max(cutHalf(length / dashUnit), 1); }

// Tells whether a pen can show these dashes; if not, shape() draws them as separate lines. A line
// without dashes passes, since both sums are zero.
bool Importer::penHolds(const std::vector<double>& dashes) const {
    int steps = 0;
    double least = HUGE_VAL, all = 0;
    for (const double dash : dashes) {
        const double length = clips.length(dash);
        steps += stepsOf(length);
        least = std::min(least, length);
        all += length;
    }
    // Dashes are rounded to steps of the pattern. This is visible for very short ones, unless all of them are short.
    const bool isFine = all < 2 * dashUnit;
    // Dashes of 0.2 and 3 units of the pattern fail, as 0.2 is less than a quarter. Dashes of 0.2
    // and 1 pass, because their sum is below 2.
    return steps <= longestPattern && (isFine || least >= dashUnit / 4.0);
}

int32_t Importer::penOf(const DrawnLine& line) {
    tagVNXPENSTYLEDATA pen;
    pen.color.color = line.color;
    // Width 0 is kept, while a thin line that would round to 0 gets 1, so the two kinds stay
    // different.
    pen.width = line.width > 0 ? std::max(cutHalf(clips.length(line.width)), 1) : 0;
    // Round caps and joins have the value 0 in the style, so no bit shows them; they are what
    // remains after the other tests.
    pen.cap = line.style & PS_ENDCAP_FLAT ? 0 : line.style & PS_ENDCAP_SQUARE ? 1 : 2;
    pen.join = line.style & PS_JOIN_MITER   ? tagVNXPENSTYLEDATA::miter
               : line.style & PS_JOIN_BEVEL ? tagVNXPENSTYLEDATA::bevel
                                            : tagVNXPENSTYLEDATA::round;
    // The miter of a right angle is 1 / sin 45°, about 1.414 times as long as the line is wide.
    constexpr double rightAngle = 1.415; // with a smaller limit almost no corner remains
    if (pen.join == tagVNXPENSTYLEDATA::miter && line.miterLimit < rightAngle) pen.join = tagVNXPENSTYLEDATA::bevel;
    pen.miterLimit = std::max(cutHalf(line.miterLimit / 2), 1); // pens measure the limit from the centre of the line
    // Uses the same rounding as penHolds(), so the pattern has exactly the number of steps that
    // was checked there.
    std::vector<int> dashes;
    for (const double dash : line.dashes)
        dashes.push_back(stepsOf(clips.length(dash)) * dashUnit);
    if (!dashes.empty()) {
        // Cleared only when there are dashes; a solid line keeps the default pattern of the pen.
        pen.dash[0] = pen.dash[1] = 0;
        PatternFromDashes(&pen, dashes.data(), int(dashes.size()), 0);
    }
    return out.style(CLSID_VnxPenStyle, pen);
}

// Draws hatch lines with a distance of eight screen pixels, as a single curve.
void Importer::hatch(const tagMEGAPPLINE& outline, const DrawnFill& inside) {
    const RECT box = boxOf(outline);
    const double width = double(box.right) - box.left, height = double(box.bottom) - box.top;
    const double step = 8 * clips.length(inside.patternPixel);
    constexpr double mostLines = 2000;
    // Written as a negation so that NaN is caught too; with a step of 0 the loops below would
    // never end. Very dense hatches become a solid colour: a box of 100,000 by 100,000 with a step
    // of 80 would need up to 2500 lines.
    if (!(step >= 1) || (width + height) / step > mostLines) {
        out.putCurve(outline, out.solid(inside.color), -1);
        return;
    }
    std::vector<Path> lines;
    const auto add = [&](double x, double y, double toX, double toY) {
        Path line;
        line.add({cutHalf(x), cutHalf(y)}, nodeLine);
        line.add({cutHalf(toX), cutHalf(toY)}, nodeEnd);
        lines.push_back(std::move(line));
    };
    const int kind = inside.hatch;
    // Lines start half a step inside the box: for a height of 100 and a step of 20 they lie at 10,
    // 30, 50, 70 and 90.
    if (kind == HS_HORIZONTAL || kind == HS_CROSS)
        for (double y = box.top + step / 2; y < box.bottom; y += step)
            add(box.left, y, box.right, y);
    if (kind == HS_VERTICAL || kind == HS_CROSS)
        for (double x = box.left + step / 2; x < box.right; x += step)
            add(x, box.top, x, box.bottom);
    // A diagonal moves sideways by the height of the box, so the first ones must start left of it.
    // With a width of 100, a height of 50 and a step of 20, x runs from -40 to 80, and the line
    // from -40 reaches 10 at its other end.
    for (const bool upwards : {true, false})
        if (kind == HS_DIAGCROSS || kind == (upwards ? HS_BDIAGONAL : HS_FDIAGONAL))
            for (double x = box.left - height + step / 2; x < box.right; x += step)
                add(x, upwards ? box.bottom : box.top, x + height, upwards ? box.top : box.bottom);
    const OutlineHolder all = toOutline(lines);
    // The lines cross the whole box, so the intersection trims them to the outline. Without a
    // result there is nothing to draw.
    const OutlineHolder seen(MegaPPLineBoolean(all.get(), &outline, opIntersect));
    if (seen) out.putCurve(*seen, -1, penOf({inside.color, inside.patternPixel, PS_ENDCAP_FLAT}));
}

void Importer::fill(OutlineHolder outline, const DrawnFill& inside) {
    if (inside.kind == DrawnFill::Hatch) {
        // The colour of the gaps goes first, since the hatch lines lie on top of it. If there is
        // none, whatever is below stays visible between the lines.
        if (inside.gaps) out.putCurve(*outline, out.solid(*inside.gaps), -1);
        return hatch(*outline, inside);
    }
    int32_t style = -1;
    // A pattern without pixels is drawn in the plain colour instead.
    if (inside.kind == DrawnFill::Pattern && inside.pattern) {
        // Goes from pixels of the pattern to pixels of the recording, then to document units: 8
        // pixels with a patternPixel of 2 and a scale of 1.5 give 24.
        const auto size = [&](int length) { return cutHalf(clips.length(length * inside.patternPixel)); };
        style = out.tiles(*inside.pattern, {size(inside.pattern->width), size(inside.pattern->height)});
    } else {
        style = out.solid(inside.color);
    }
    out.putCurve(*outline, style, -1);
}

void Importer::shape(DrawnShape&& shape) {
    // Other modes combine the colour with what is already there, which a curve can't express, so
    // only the area is noted. A line reaches half its width beyond the outline.
    if (shape.mode != R2_COPYPEN) return seenAreas.add(shape.outline, shape.line ? shape.line->width / 2 : 0);
    shape.clips = withEdge(std::move(shape.clips));
    if (!begin()) return;
    if (shape.line && !penHolds(shape.line->dashes)) {
        // Splits the shape in two: the area without a line, then the dashes as an outline of their
        // own on top of it. With their dash list cleared, the dashes pass penHolds() in the second
        // call, so this happens only once.
        DrawnShape dashes{
            dashedOutline(shape.outline, shape.line->dashes), false, {}, shape.line, shape.mode, shape.clips};
        dashes.line->dashes.clear();
        shape.line.reset();
        if (shape.inside) this->shape(std::move(shape));
        return this->shape(std::move(dashes));
    }
    OutlineHolder outline = clips.outlineOf(shape.outline);
    if (!outline) return;
    // Set only if the winding rule fills something else than the even-odd rule. It is kept apart
    // from `outline`, because the line still follows the original one.
    OutlineHolder area = shape.inside && shape.winding ? fullAreaOf(*outline) : nullptr;
    const RECT box = boxOf(*outline);
    const bool isPlain = !area && (!shape.inside || shape.inside->kind == DrawnFill::Solid);
    // Area and line can share one curve only if the clips hide nothing and the fill is a single
    // colour or absent.
    if (isPlain && clips.showAll(box, shape.clips)) {
        out.putCurve(*outline, shape.inside ? out.solid(shape.inside->color) : -1,
                     shape.line ? penOf(*shape.line) : -1);
        return;
    }
    // The line is clipped separately, since it must not follow the edge of the clip.
    OutlineHolder line;
    if (shape.line) {
        // Works on a copy, since `outline` may be moved into `area` below. Its parts are opened so
        // that they are cut as lines.
        line.reset(CopyMegaPPLine(outline.get()));
        for (tagMEGAPLINE& each : *line)
            each.closed = 0;
        line = clips.cut(std::move(line), shape.clips, ImportClips::Line);
    }
    if (!area) area = std::move(outline);
    if (shape.inside)
        if (OutlineHolder visible = clips.cut(std::move(area), shape.clips, ImportClips::Area))
            fill(std::move(visible), *shape.inside);
    if (line && line->count > 0) out.putCurve(*line, -1, penOf(*shape.line));
}

void Importer::picture(DrawnPicture&& picture) {
    const auto cornersOf = [](const DrawnPicture& each) -> std::array<RealPoint, 4> {
        const RealPoint &start = each.upperLeft, &right = each.upperRight, &down = each.lowerLeft;
        // The fourth corner completes the parallelogram: (0, 0), (10, 0) and (2, 5) give (12, 5).
        return {start, right, right + down - start, down};
    };
    const bool isLayer = picture.rop == SRCCOPY || picture.rop == NOTSRCCOPY || picture.rop == SRCAND ||
                         picture.rop == SRCPAINT || picture.hasAlpha;
    // With any other raster operation the picture can't stand as an object of its own, so just the
    // area it covers is noted.
    if (!isLayer) {
        Outline frame;
        frame.addPolygon(cornersOf(picture));
        return seenAreas.add(frame);
    }
    if (!begin()) return;
    picture.clips = withEdge(std::move(picture.clips));
    // A function rather than a value, because the corners are needed again after the picture has
    // gone through cutByClips().
    const auto place = [&] {
        ObjectFrame frame;
        std::ranges::transform(cornersOf(picture), frame.begin(),
                               [&](const RealPoint& corner) { return clips.place(corner); });
        return frame;
    };
    POINT ends[2];
    GetPointsBounds(place().data(), 4, ends);
    const RECT box = {ends[0].x, ends[0].y, ends[1].x, ends[1].y};
    if (!clips.showAll(box, picture.clips)) cutByClips(picture);
    if (picture.pixels) out.putPicture(*picture.pixels, picture.hasAlpha, place());
}

// Programs split a line of text wherever the distance between letters changes. Joins `next` with the line if it
// continues it.
bool goesOn(DrawnText& line, const DrawnText& next) {
    const bool isAlike = line.font == next.font && line.em == next.em && line.stretch == next.stretch &&
                         line.angle == next.angle && line.color == next.color && line.clips == next.clips;
    if (!isAlike || line.advances.empty()) return false;
    const double cosine = std::cos(line.angle), sine = std::sin(line.angle), right = next.start.x - line.start.x,
                 down = next.start.y - line.start.y;
    const double along = right * cosine - down * sine, across = right * sine + down * cosine, gap = along - line.width;
    constexpr double closer = 0.2, apart = 0.1, above = 0.01; // in ems
    if (gap < -closer * line.em || gap > apart * line.em || std::abs(across) > above * line.em) return false;
    line.text += next.text;
    // The gap is added to the last advance, so that the letters of `next` keep their places.
    line.advances.back() += gap;
    line.advances.insert(line.advances.end(), next.advances.begin(), next.advances.end());
    line.width = along + next.width;
    return true;
}

void Importer::putLine() {
    if (!line) return;
    // Empties `line` before sending, so that another call finds nothing to do.
    const DrawnText text = *std::exchange(line, std::nullopt);
    const double x = std::cos(text.angle), y = std::sin(text.angle);
    // The text is split using the widths of the font that the drawing will use, which may be a
    // replacement. Each part is placed by its distance along the baseline; y is subtracted because
    // it grows downwards.
    for (const TextPart& part : partsOf(text, out.widthsOf(text.font, text.text)))
        out.putText({std::string(part.text), text.font, clips.length(text.em), clips.length(part.width),
                     clips.length(part.natural),
                     clips.place({text.start.x + part.start * x, text.start.y - part.start * y}), text.angle,
                     text.color});
}

// Returns false for text that can't stay editable in its place, and true if it was taken over.
bool Importer::letters(const DrawnText& text) {
    if (text.hasRightToLeft) return false;
    // Letters of joined scripts can't be placed one by one.
    constexpr char32_t firstJoined = 0x590, lastJoined = 0x1CFF;
    for (size_t at = 0; at < text.text.size();)
        if (const char32_t character = nextCodePoint(text.text, at);
            character >= firstJoined && character <= lastJoined)
            return false;
    if (clips.length(text.em) < 1 || text.advances.empty()) return false;
    // The last advance may have any value, so it is ignored.
    const double reach = 2 * text.em + text.width - text.advances.back();
    const POINT corner = clips.place({text.start.x - reach, text.start.y - reach}),
                end = clips.place({text.start.x + reach, text.start.y + reach});
    // A text object can't be cut, so text that a clip may hide in part is refused. The box reaches
    // equally far to all sides and so fits any angle.
    if (!text.clips.empty() && !clips.showAll({corner.x, corner.y, end.x, end.y}, text.clips)) return false;
    if (endsBeyondEdge(text)) return false;
    // Joined text needs no begin(), as it belongs to the object that is still waiting. After a
    // failure the answer is true as well, since nothing more will be sent.
    if ((line && goesOn(*line, text)) || !begin()) return true;
    line = text;
    // Only the checks above need the outline; putLine() works from the other fields.
    line->outline = {};
    return true;
}

bool Importer::colors(const DrawnGradient& gradient) {
    if (gradient.mode == GRADIENT_FILL_TRIANGLE || !begin()) return false;
    const bool downwards = gradient.mode == GRADIENT_FILL_RECT_V;
    const DrawnClips around = withEdge(gradient.clips);
    // Each pair of indices names two opposite corners of a rectangle. A single index left at the
    // end is ignored.
    for (size_t i = 0; i + 1 < gradient.mesh.size(); i += 2) {
        const auto &a = gradient.corners[gradient.mesh[i]], &b = gradient.corners[gradient.mesh[i + 1]];
        const POINT first = clips.place(a.at), last = clips.place(b.at);
        // Corners may come in reverse order, but the gradient always runs to the right or down. If
        // `a` is red at x = 900 and `b` blue at x = 100, blue becomes the first colour.
        const bool isTurned = downwards ? first.y > last.y : first.x > last.x;
        const RECT box = boxBetween(first, last);
        if (!clips.showAll(box, around)) return false;
        out.putCurve(*outlineOf(box),
                     out.gradient(isTurned ? b.color : a.color, isTurned ? a.color : b.color, downwards), -1);
    }
    return true;
}

RECT frameOf(const tagVNXTRANSPORTHEADER& record) {
    ObjectFrame corners;
    POINT ends[2];
    // The empty box makes import() refuse the record.
    if (!readFrame(record, corners)) return {};
    GetPointsBounds(corners.data(), 4, ends);
    return {ends[0].x, ends[0].y, ends[1].x, ends[1].y};
}

struct Import {
    const tagVNXTRANSPORTHEADER& record;
    const MetafileReference& reference;
    IVnxRecordSink& sink;
    uint32_t flags;
    void* context;
};

// Replays the metafile with a resolution that preserves all details.
template <typename Listen>
HRESULT import(const Import& wanted, Listen listen, SeenAreas::DrawWhole drawWhole) {
    return exported(
        [&]() -> HRESULT {
            constexpr double finest = 1 << 16; // number of units on the longer side
            const RECT target = frameOf(wanted.record);
            if (target.empty()) return E_INVALIDARG;
            // The scale never falls below 1, as finer pixels than document units would gain
            // nothing. A frame of 131,072 by 65,536 gets a scale of 2 and 65,536 by 32,768 pixels;
            // one 30,000 wide keeps a pixel per unit.
            const double longer = std::max(double(target.right) - target.left, double(target.bottom) - target.top);
            const double scale = std::max(1.0, longer / finest);
            const SIZE units = {std::max(cutHalf(target.width() / scale), 1),
                                std::max(cutHalf(target.height() / scale), 1)};
            ImportRecords out(wanted.sink, wanted.flags, wanted.context);
            Importer importer(out, target, scale, units, std::move(drawWhole));
            const bool isGroup = wanted.reference.way != MetafileReference::Way::Page;
            // Must come before the replay, since clips get the edge only while objects are being
            // added.
            if (wanted.reference.way == MetafileReference::Way::GroupInFrame) importer.endAtFrame();
            if (isGroup) out.putMark(recordGroupBegin);
            listen(importer, units);
            // Text and areas that still wait belong inside the group, so they are sent before its
            // end mark.
            importer.finish();
            if (isGroup) out.putMark(recordContainerEnd);
            return out.result;
        },
        E_OUTOFMEMORY);
}
} // namespace

HRESULT ImportEmf(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context) {
    MetafileReference reference;
    if (!readRecord(record, metafileReferenceStart, reference) || !reference.handle) return E_INVALIDARG;
    const auto metafile = reinterpret_cast<HENHMETAFILE>(const_cast<void*>(reference.handle));
    const HRESULT result = import(
        {record, reference, sink, flags, context},
        [&](Importer& importer, SIZE units) { RecordEnhMetaFile(importer, metafile, units); },
        [&](HDC dc, SIZE pixels) {
            PlayEnhMetaFile(dc, metafile, {0, 0, pixels.cx, pixels.cy});
        });
    // The metafile is consumed only on success; after a failure the handle still belongs to the
    // caller.
    if (SUCCEEDED(result)) DeleteEnhMetaFile(metafile);
    return result;
}

HRESULT ImportWmfAsEmf(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context) {
    MetafileReference reference;
    if (!readRecord(record, metafileReferenceStart, reference) || !reference.handle) return E_INVALIDARG;
    const auto metafile = reinterpret_cast<HMETAFILE>(const_cast<void*>(reference.handle));
    const HRESULT result = import(
        {record, reference, sink, flags, context},
        [&](Importer& importer, SIZE units) {
            constexpr double unitsPerInch = 25400;
            // The frame can't be empty here, because import() has already checked it. If 25400
            // units, an inch, are covered by 12700 pixels, the result is 12700 dots per inch.
            const double dotsPerInch = unitsPerInch * units.cx / frameOf(record).width();
            RecordMetaFile(importer, metafile, units, reference.extent, std::max(cutHalf(dotsPerInch), 1));
        },
        [&](HDC dc, SIZE pixels) {
            // The mode comes first, because the extents have no effect in the default mode. The
            // window is then stretched over the whole bitmap; if the reference gives none, the
            // metafile's own records decide.
            SetMapMode(dc, MM_ANISOTROPIC);
            if (const RECT& window = reference.extent; !window.empty()) {
                SetWindowOrgEx(dc, window.left, window.top);
                SetWindowExtEx(dc, window.width(), window.height());
            }
            SetViewportExtEx(dc, pixels.cx, pixels.cy);
            PlayMetaFile(dc, metafile);
        });
    if (SUCCEEDED(result)) DeleteMetaFile(metafile);
    return result;
}

HRESULT importAnyMetafile(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context) {
    // Reads just the first four bytes of the reference, which tell the two kinds of handle apart.
    uint32_t isEnhanced = 0;
    if (!readRecord(record, metafileReferenceStart, isEnhanced)) return E_INVALIDARG;
    return (isEnhanced ? ImportEmf : ImportWmfAsEmf)(record, sink, flags, context);
}
