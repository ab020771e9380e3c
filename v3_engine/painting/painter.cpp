/*
 * Paints single objects through the drawing library's context. Paint() filters an object and
 * brackets it with its transparency, and Draw() lets it paint itself or else paints its path with
 * shadow, fill and pen. Shapes end up in DrawShape(), which passes plain outlines on whole and
 * splits dashed lines and arrowheads into parts. Shadows and masks work by changing the context's
 * colour transform, so each push of its state needs its pop.
 */
#include "v3_engine/painting/painter.h"

#include <algorithm>
#include <numeric>

#include "common/drawing/mapper.h"
#include "drawing/geometry/outline.h"
#include "drawing/geometry/styles.h"
#include "drawing/painting/picture.h"
#include "drawing/services/color_transform.h"
#include "platform/base/numbers.h"
#include "v3_engine/painting/fill_pack.h"
#include "v3_engine/painting/played_picture.h"
#include "v3_engine/painting/stroke_parts.h"

namespace {
DrawDevice deviceOf(IVnxDrawContext& context) {
    DrawDevice device;
    context.GetDeviceType(&device);
    return device;
}

// The size of a final pixel in document units; with smoothing, the device's pixels may be smaller.
double pixelOf(IVnxDrawContext& context) {
    // A long distance is converted rather than a single unit, which keeps the ratio exact: at 0.05
    // pixels per unit it gives 52,428.8 pixels, thus 20 units per pixel.
    constexpr int32_t length = 1 << 20;
    Holder<IVnxMapper> mapper;
    context.GetMapper(mapper.out());
    float pixels = 0;
    mapper->ScaleCoordinatesToFloat(&length, &pixels, 1, IVnxMapper::vectors);
    const DrawDevice device = deviceOf(context);
    const int finer = device.qualityLevel() == DrawDevice::smooth ? 1 : std::max(device.finer & 0xFFFF, 1);
    // If the mapper scales the length to nothing, 1 is used, which avoids a division by zero.
    return std::abs(pixels) > 0 ? length / double(std::abs(pixels)) * finer : 1;
}

// The visible part in document units.
RealBox shownBy(IVnxDrawContext& context) {
    HDC dc = nullptr;
    context.GetDC(&dc);
    RECT clip;
    // Without a usable clip box everything counts as visible, so that no part of a line is left
    // out by mistake.
    if (GetClipBox(dc, &clip) == ERRORREGION || clip.empty()) return RealBox::everything();
    Holder<IVnxMapper> mapper;
    context.GetMapper(mapper.out());
    tagFRECT box;
    mapper->TransformRectsToFloat(&clip, &box, 1, {.flags = IVnxMapper::toDocument | IVnxMapper::boundingBox});
    return {{box.left, box.top}, {box.right, box.bottom}};
}

IVnxColorTransform& colorsOf(IVnxDrawContext& context) {
    IVnxColorTransform* colors = nullptr;
    context.GetColorTransform(&colors);
    return *colors;
}

// A record for the drawing library that refers to the caller's points instead of copying them.
class LentOutline {
public:
    explicit LentOutline(CV3Painter::Lines shape)
        : lines(shape.size()) {
        size_t longest = 0;
        for (const auto points : shape)
            longest = std::max(longest, points.size());
        // All lines share one array of flags, and each uses its tail, so that its last flag is
        // nodeEnd. For lines of 5 and 2 points the array has 5 flags, and the second line starts
        // at index 3.
        flags.assign(longest, nodeLine);
        if (longest > 0) flags.back() = nodeEnd;
        for (size_t i = 0; i < shape.size(); ++i) {
            const auto points = shape[i];
            // A line counts as closed if it has more than 2 points and ends where it starts. The
            // cast is needed because the record takes pointers to non-const points.
            lines[i] = {const_cast<POINT*>(points.data()), flags.data() + longest - points.size(),
                        int32_t(points.size()), points.size() > 2 && points.front() == points.back()};
        }
        record = {lines.data(), int32_t(lines.size())};
    }
    LentOutline(const LentOutline&) = delete;
    const tagMEGAPPLINE* get() const { return &record; }

private:
    std::vector<tagMEGAPLINE> lines;
    std::vector<int32_t> flags;
    tagMEGAPPLINE record;
};

// The spans refer to the points of `paths`, which must outlive them. LentOutline keeps only
// pointers to the points, so the returned vector itself may be a temporary.
std::vector<std::span<const POINT>> linesOf(const std::vector<std::vector<POINT>>& paths) {
    return {paths.begin(), paths.end()};
}

RECT boxAround(CV3Painter::Lines lines) {
    CV3Bounds box;
    for (const auto points : lines)
        for (const POINT point : points)
            box.AddPoint(point);
    return {box.left, box.top, box.right, box.bottom};
}
} // namespace

// For a mask, all colours are replaced with black until the destructor restores the state of the
// transform. The context must therefore outlive the painter.
CV3Painter::CV3Painter(IVnxDrawContext& context, const RECT& area, Look look)
    : context(context)
    , device(deviceOf(context))
    , area{area.left, area.top, area.right, area.bottom, true}
    , pixel(pixelOf(context))
    , isMask(look == Look::mask) {
    if (!isMask) return;
    constexpr tagCOLORDATALITE black;
    colorsOf(context).PushPopState(true);
    colorsOf(context).SetReplaceColor(true, &black);
}

CV3Painter::~CV3Painter() {
    if (isMask) colorsOf(context).PushPopState(false);
}

// Returns false if the object is left out because it has a membership or lies outside of the area.
// A mask ignores transparency, so that even a nearly clear object becomes fully black.
bool CV3Painter::Paint(const CV3Object& object) {
    const CV3Bounds& box = object.GetBounds();
    if (object.membership != CV3Object::Membership::none || !box.Intersects(area)) return false;
    const CV3Fill* const clear = isMask ? nullptr : object.GetTransparency();
    if (!clear || clear->kind == CV3Fill::none) {
        Draw(object);
        return true;
    }
    const RECT covered = {box.left, box.top, box.right, box.bottom};
    // Transparency isn't separated into plates, so it is the same whichever plate is printed.
    const V3FillPack clearness(*clear, nullptr, covered, ColorPlate::all);
    // BeginTransparency() and EndTransparency() depend on the same condition and so stay paired.
    // If the fill gives no pack, the object is drawn opaque.
    if (clearness.get()) context.BeginTransparency(&covered, clearness.get());
    Draw(object);
    if (clearness.get()) context.EndTransparency();
    return true;
}

void CV3Painter::Draw(const CV3Object& object) {
    // True means that the object has painted itself, so its path must not be painted again.
    if (object.Draw(*this)) return;
    const std::span<const POINT> path = object.GetPath();
    if (path.empty()) return;
    DrawWithShadow(object.GetShadow(), object.GetShapeBounds(), object.GetFill(), object.GetPen(),
                   [&](const CV3Fill& fill, const CV3Pen& pen, POINT offset) {
                       DrawShape({&path, 1}, fill, pen, offset);
                   });
}

void CV3Painter::DrawShape(Lines lines, const CV3Fill& fill, const CV3Pen& pen, POINT offset) {
    const bool isSingle = lines.size() == 1;
    const bool isDraft = device.qualityLevel() <= DrawDevice::draft;
    const bool onlyOutlines = device.qualityLevel() == DrawDevice::onlyOutlines;
    // The box is needed only for gradients, so the walk through all points is saved for other
    // fills. Only a single line is passed as the path for the centre.
    const V3FillPack filled(fill, isSingle ? lines.data() : nullptr, fill.IsGradient() ? boxAround(lines) : RECT(),
                            device.plate);
    tagVNXPENSTYLEDATA penData;
    penData.miterLimit = 2;
    penData.width = pen.width;
    penData.color = toColorData(pen.color, device.plate);
    tagPenStylePack solidPen;
    solidPen.pen = &penData;
    const LentOutline outline(lines);
    const bool hasPen = pen.style != CV3Pen::noOutline;
    // Arrowheads need a single open line; closed shapes and shapes of several lines have none.
    const bool hasEnds = isSingle && !outline.get()->lines[0].closed && (pen.startArrow || pen.endArrow);
    const bool isPlain = !hasEnds && (pen.style == 0 || isDraft);
    // A solid line without arrowheads, or a shape without a pen, can be drawn in one call. In
    // draft quality this includes dashed lines, which become solid.
    if (isPlain || !(hasPen || onlyOutlines)) {
        if (filled.get() || hasPen || onlyOutlines)
            context.DrawOutline(outline.get(), filled.get(), hasPen ? &solidPen : nullptr, &offset);
        return;
    }
    // The fill is drawn before the line, so that the line lies over the edge of the area.
    if (filled.get() && !onlyOutlines) context.DrawOutline(outline.get(), filled.get(), nullptr, &offset);
    // The visible part is widened by the width of the pen and two pixels, because a line whose
    // middle lies just outside can still reach into it.
    const RealBox shown = shownBy(context).grown(double(pen.width) + 2 * pixel);
    // The points are not shifted yet, so the visible part is shifted back instead: with an offset
    // of 500, a view from 0 to 1000 shows the points from -500 to 500.
    const RealBox visible{{shown.lower.x - offset.x, shown.lower.y - offset.y},
                          {shown.upper.x - offset.x, shown.upper.y - offset.y}};
    for (const auto line : lines) {
        CV3Pen used(pen);
        if (!hasEnds) used.startArrow = used.endArrow = 0;
        if (isDraft) used.style = used.width = 0;
        // The lines of the result are drawn with the solid pen and the areas filled in its colour,
        // so that both look like one stroke.
        const V3StrokeParts parts = strokeParts(line, used, pixel, visible);
        context.DrawOutline(LentOutline(linesOf(parts.lines)).get(), nullptr, &solidPen, &offset);
        tagVNXFILLSTYLEDATA solid;
        solid.kind = tagVNXFILLSTYLEDATA::solid;
        solid.setColor(penData.color);
        const tagFillStylePack inPenColor = {&solid};
        for (const std::span<const POINT> area : parts.areas)
            context.DrawOutline(LentOutline({&area, 1}).get(), &inPenColor, nullptr, &offset);
    }
}

void CV3Painter::DrawWithShadow(const CV3Shadow& shadow, const CV3Bounds& box, const CV3Fill& fill, const CV3Pen& pen,
                                const DrawLook& draw) {
    // The shadow is drawn first and the object over it, with its own colours and no offset.
    DrawShadow(shadow, box, [&](POINT offset) {
        // In these cases DrawShadow() has already set up the colours: a coloured shadow replaces
        // them all, and the brightness of a picture can only be changed by the transform.
        if (shadow.GetType() == CV3Shadow::colored || fill.kind == CV3Fill::bitmap) return draw(fill, pen, offset);
        CV3Fill tinted; // a copy without the picture, since uses of pictures must not be counted on this thread
        tinted.kind = fill.kind;
        tinted.centerX = fill.centerX;
        tinted.centerY = fill.centerY;
        tinted.angle = fill.angle;
        tinted.steps = fill.steps;
        tinted.color = fill.color;
        tinted.stops = fill.stops;
        tinted.AdjustLightness(shadow.strength);
        CV3Pen tintedPen(pen);
        tintedPen.color.AdjustLightness(shadow.strength);
        // Resets the brightness that DrawShadow() has set, which would also make colours greyer.
        colorsOf(context).SetBrightness(0);
        draw(tinted, tintedPen, offset);
    });
    draw(fill, pen, {});
}

// Calls `draw` once with the offset of the shadow, or not at all if there is no shadow. Whatever
// `draw` changes in the colour transform is undone by the pop at the end.
void CV3Painter::DrawShadow(const CV3Shadow& shadow, const CV3Bounds& box,
                            const std::function<void(POINT offset)>& draw) {
    if (shadow.GetType() == CV3Shadow::off) return;
    IVnxColorTransform& colors = colorsOf(context);
    colors.PushPopState(true);
    if (shadow.GetType() == CV3Shadow::tinted) {
        // The strength is in percent, so -30 becomes -0.3. Masks skip this and the replacement
        // below, as they must stay black.
        if (!isMask) colors.AddBrightness(float(shadow.strength) / 100);
    } else if (!isMask) {
        const tagCOLORDATALITE color = toColorData(shadow.color, device.plate);
        colors.SetReplaceColor(true, &color);
    }
    draw(shadow.GetOffset(box));
    colors.PushPopState(false);
}

void CV3Painter::DrawPicture(const Picture* picture, const Frame& frame, POINT offset) {
    // The cross stands for a picture that is null or for which S_FALSE is returned; after an error
    // nothing is drawn in its place.
    if (!picture || DrawStoredPicture(context, *picture, frame, &offset) == S_FALSE) DrawCross(frame);
}

void CV3Painter::DrawCross(const Frame& frame) {
    const POINT around[] = {frame[0], frame[1], frame[2], frame[3], frame[0]};
    // The corners follow each other around the frame, so 0 and 2 are opposite, as are 1 and 3.
    const POINT diagonals[2][2] = {{frame[0], frame[2]}, {frame[1], frame[3]}};
    const std::span<const POINT> lines[] = {around, diagonals[0], diagonals[1]};
    CV3Pen thin;
    thin.style = 0;
    DrawShape(lines, {}, thin);
}

// `play` is called with a device context and the frame in pixels. As only two opposite corners are
// converted, a turned frame becomes an upright rectangle; in a mirrored one, left may be greater
// than right.
void CV3Painter::DrawPlayed(const Frame& frame, const std::function<void(HDC dc, const RECT& pixels)>& play) {
    // In draft quality `play` isn't called; a bitmap fill without a picture marks the place.
    if (device.qualityLevel() <= DrawDevice::draft) {
        const POINT around[] = {frame[0], frame[1], frame[2], frame[3], frame[0]};
        const std::span<const POINT> line(around);
        tagVNXFILLSTYLEDATA placeholder;
        placeholder.kind = tagVNXFILLSTYLEDATA::bitmap;
        const tagFillStylePack fill = {&placeholder};
        context.DrawOutline(LentOutline({&line, 1}).get(), &fill, nullptr, nullptr);
        return;
    }
    Holder<IVnxMapper> mapper;
    context.GetMapper(mapper.out());
    POINT corners[2];
    const POINT ends[] = {frame[0], frame[2]};
    mapper->TransformPoints(ends, corners, 2);
    const RECT pixels = {corners[0].x, corners[0].y, corners[1].x, corners[1].y};
    if (!colorsOf(context).IsActive()) {
        HDC dc = nullptr;
        context.GetDC(&dc);
        // Playing may change the pen, the mapping or the clip of the context, so its state is
        // restored for the objects that follow.
        SaveDC(dc);
        play(dc, pixels);
        RestoreDC(dc, -1);
        return;
    }
    // The colours of a metafile can't be changed while it is played, so it is converted to a picture first.
    if (const PlayedPicture picture(pixels, play); picture) {
        LaidPicture laid = picture.laid();
        // The corners are sorted so that the picture is laid upright even if the frame is
        // mirrored: x values of 900 and 200 give left = 200 and right = 900.
        const auto [left, right] = std::minmax(frame[0].x, frame[2].x);
        const auto [top, bottom] = std::minmax(frame[0].y, frame[2].y);
        const POINT upright[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
        std::ranges::copy(upright, laid.corners);
        context.DrawPicture(&laid, nullptr);
    }
}
