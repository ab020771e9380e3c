/*
 * Turns the calls made on a recording context into finished shapes, texts, gradients and pictures
 * in device pixels, and hands them to the virtual methods of the derived class. The inner Hearing
 * keeps what the context doesn't hold as outlines: the path, the clips with their saved levels,
 * and a line that may still grow. Shapes pass through draw() or tell(), which attach the clips and
 * drop what can't be seen, while applyMode() simplifies raster modes. As LineTo() calls are
 * gathered, other calls have to flush the pending line first, so that the order of drawing is
 * kept.
 */
#include "platform/graphics/metafiles/outline_recorder.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/graphics/context.h"
#include "platform/graphics/gradient_pieces.h"
#include "platform/graphics/metafiles/drawn_outlines.h"
#include "platform/graphics/metafiles/layered_picture.h"
#include "platform/graphics/pen_line.h"
#include "platform/graphics/set_text.h"

namespace {
RealBox real(const RECT& rect) {
    return {{double(rect.left), double(rect.top)}, {double(rect.right), double(rect.bottom)}};
}
// Keeps the fraction of a device position: 1.5 * fixedOne becomes 1.5.
RealPoint drawn(FixedPoint point) { return {point.x / double(fixedOne), point.y / double(fixedOne)}; }

// Raster modes that ignore the background are converted to plain colours.
bool applyMode(DrawnShape& shape, BinaryTable table) {
    shape.mode = modeOf(table);
    // R2_NOP changes no pixel, so the caller drops the shape.
    if (shape.mode == R2_NOP) return false;
    // The result depends on what lies below, so the mode and the colours go to the receiver
    // unchanged.
    if (readsOld(table)) return true;
    // For example, R2_NOTCOPYPEN turns 0x0000FF into 0xFFFF00, while R2_BLACK gives 0 whatever the
    // colour was.
    const auto colored = [mode = shape.mode](COLORREF color) {
        return mode == R2_BLACK ? 0 : mode == R2_WHITE ? 0xFFFFFF : mode == R2_NOTCOPYPEN ? color ^ 0xFFFFFF : color;
    };
    if (shape.mode != R2_COPYPEN && shape.inside) shape.inside = DrawnFill{.color = colored(shape.inside->color)};
    if (shape.line) shape.line->color = colored(shape.line->color);
    shape.mode = R2_COPYPEN;
    return true;
}
} // namespace

// Follows the state that the context doesn't store as outlines: the current path and the clips.
class OutlineRecorder::Hearing {
public:
    explicit Hearing(OutlineRecorder& owner)
        : owner(owner) {}

    OutlineRecorder& owner;
    HDC dc = nullptr;
    Context* context = nullptr; // valid until closing()
    // Holds device positions, so a later change of the mapping doesn't move what was added before.
    Outline path;
    // The clips are shared with shapes already passed on and with saved levels. They are replaced,
    // not edited in place.
    DrawnClips clips;
    // The entry at index n belongs to the saved level n + 1.
    std::vector<DrawnClips> saved;
    std::optional<DrawnShape> line; // may be continued by the next LineTo()

    const DrawState& state() const { return context->state; }
    RealPoint at(POINT logical) const { return drawn(state().mapping.toDevice(logical)); }
    RealBox box(const RECT& logical) const {
        // The mapping may flip an axis. With y upwards, the logical top lands below the bottom,
        // hence the sorting of both corners.
        const RealPoint a = at({logical.left, logical.top}), b = at({logical.right, logical.bottom});
        return {{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
    }
    // The size of a screen pixel in the picture: the unit of hatches, patterns and thin dashes.
    double pixelSize() const { return context->sink().device().dotsPerInch.cx / 96.0; }

    void endLine() {
        // The member is emptied before the receiver is called, so a line is passed on once.
        if (line) owner.shape(*std::exchange(line, std::nullopt));
    }
    std::optional<DrawnFill> fillOf(const Brush& brush) const;
    std::optional<DrawnLine> lineOf() const;
    RealBox penBox(const RECT& logical) const;
    void draw(Outline outline, Paint parts);
    void tell(Outline outline, const Brush& brush, BinaryTable table);
    void drawPath(Paint parts);
    Outline lineThrough(std::span<const POINT> points, bool fromPosition, bool curved) const;
    void goOn(std::span<const POINT> points, bool curved);
    void drawBox(DrawCall call, std::span<const int> values);

    bool seesNothing() const {
        return std::ranges::any_of(clips, [](const auto& clip) { return clip->outline.isEmpty(); });
    }
    void clipToBox(const RealBox& box);
    void clipTo(Outline outline, bool winding, int mode);
    void clipToRegion();
    void moveClips(POINT by);
    bool changeClips(DrawCall call, std::span<const int> values);
};

std::optional<DrawnFill> OutlineRecorder::Hearing::fillOf(const Brush& brush) const {
    const PatternColors colors = state().patternColors();
    DrawnFill fill{.color = brush.color, .hatch = brush.hatch, .patternPixel = pixelSize()};
    // Without a fill, draw() may still pass the line, but tell() drops the shape.
    if (brush.kind == Brush::Null) return std::nullopt;
    if (brush.kind == Brush::Hatch) {
        fill.kind = DrawnFill::Hatch;
        // With a transparent background `gaps` stays empty, and what lies below shows between the
        // hatch lines.
        if (colors.opaque) fill.gaps = colors.background;
    }
    // A pattern brush without pixels falls through and remains a solid fill in the brush colour.
    if (brush.kind == Brush::Pattern && brush.pattern.pixels) {
        fill.kind = DrawnFill::Pattern;
        fill.pattern = patternPixels(brush.pattern, colors);
    }
    return fill;
}

std::optional<DrawnLine> OutlineRecorder::Hearing::lineOf() const {
    const Pen& pen = *state().pen.object;
    if (pen.kind() == PS_NULL) return std::nullopt;
    constexpr int capsAndJoins = 0x3F00;
    // A pen width of 0 is passed as 0, the thinnest line, instead of the width that penWidth()
    // gives for it.
    DrawnLine line{pen.color, pen.width ? penWidth(state()) : 0, pen.style & capsAndJoins, state().miterLimit,
                   penDashes(state())};
    // Dashes of thin pens that aren't geometric count in screen pixels: 3 becomes 18.75 at 600
    // dots per inch. Other dashes keep the lengths from penDashes().
    const bool inPixels = isThin(penWidth(state())) && !(pen.style & PS_GEOMETRIC);
    for (double& dash : line.dashes)
        dash *= inPixels ? pixelSize() : 1;
    return line;
}

void OutlineRecorder::Hearing::draw(Outline outline, Paint parts) {
    // Inside a path only the outline counts. Pen, brush and `parts` are left out here and are
    // chosen when drawPath() draws the whole path.
    if (context->makesPath()) {
        path.add(outline);
        return;
    }
    // The pending line was drawn earlier, so it must reach the receiver before this shape.
    endLine();
    DrawnShape shape{std::move(outline), state().fillMode == WINDING};
    if (has(parts, Paint::Inside)) shape.inside = fillOf(*state().brush.object);
    if (has(parts, Paint::Outline)) shape.line = lineOf();
    shape.clips = clips;
    if (shape.outline.isEmpty() || (!shape.inside && !shape.line) || seesNothing()) return;
    if (applyMode(shape, tableOf(state().rop2))) owner.shape(std::move(shape));
}

// Passes on a filled shape with its own raster mode and without a pen, even while a path is being made.
void OutlineRecorder::Hearing::tell(Outline outline, const Brush& brush, BinaryTable table) {
    endLine();
    DrawnShape shape{std::move(outline), false, fillOf(brush)};
    shape.clips = clips;
    if (shape.inside && !shape.outline.isEmpty() && !seesNothing() && applyMode(shape, table))
        owner.shape(std::move(shape));
}

void OutlineRecorder::Hearing::drawPath(Paint parts) {
    Outline drawn; // without contours that consist of a MoveTo() only
    for (const Outline::Contour& contour : path.contours())
        if (!contour.steps.empty()) drawn.add(contour);
    // An area needs closed contours. When the path is stroked as well, the closing edges are
    // therefore drawn too; with the outline alone, open contours stay open.
    if (has(parts, Paint::Inside)) drawn.closeAll();
    path.clear();
    // The context must have finished its path by now, or draw() would add the outline to `path`
    // again instead of passing it on.
    draw(std::move(drawn), parts);
}

Outline OutlineRecorder::Hearing::lineThrough(std::span<const POINT> points, bool fromPosition, bool curved) const {
    Outline line;
    line.moveTo(at(fromPosition ? state().position : points.front()));
    // From the current position, every point is a target; otherwise the first one is the start and
    // must exist. Curves take three points per step, so they need 3n points from the position and
    // 3n + 1 without it: 7 points give two curves, from indices 1 and 4.
    for (size_t i = fromPosition ? 0 : 1; i < points.size(); i += curved ? 3 : 1)
        if (curved)
            line.curveTo(at(points[i]), at(points[i + 1]), at(points[i + 2]));
        else
            line.lineTo(at(points[i]));
    return line;
}

// Begins at the current position; a line that ends there is continued.
void OutlineRecorder::Hearing::goOn(std::span<const POINT> points, bool curved) {
    // The start is the context's position, so the context must not have moved it to the new end
    // yet.
    Outline next = lineThrough(points, true, curved);
    Outline* before = context->makesPath() ? &path : line ? &line->outline : nullptr;
    // Extending the same contour gives the corner the pen's join instead of two line ends. LineTo
    // (10, 0) and then (10, 10) from (0, 0) make one contour of two steps.
    if (before && before->endsAt(next.points.front())) return before->goOnWith(next);
    if (context->makesPath()) return path.add(next);
    endLine();
    DrawnShape shape{std::move(next)};
    shape.line = lineOf();
    shape.clips = clips;
    // Held back rather than passed on, as the next call may continue it. If there is no pen,
    // nothing is visible or the mode has no effect, `line` stays empty.
    if (shape.line && !seesNothing() && applyMode(shape, tableOf(state().rop2))) line = std::move(shape);
}

// With PS_INSIDEFRAME, the pen stays inside of the rectangle.
RealBox OutlineRecorder::Hearing::penBox(const RECT& logical) const {
    RealBox result = box(logical);
    const Pen& pen = *state().pen.object;
    if (pen.kind() != PS_INSIDEFRAME || context->makesPath()) return result;
    // Moves each side inwards by half the pen. The width is limited by the box so that it can't
    // turn inside out: a pen of 10 on a box of 100 x 4 moves the sides by 2, not 5.
    return result.grown(-std::min({penWidth(state()), result.width(), result.height()}) / 2);
}

void OutlineRecorder::Hearing::drawBox(DrawCall call, std::span<const int> values) {
    const RealBox place = penBox({values[0], values[1], values[2], values[3]});
    const Mapping& mapping = state().mapping;
    if (call == DrawCall::Rectangle) return draw(outlineOf(place), Paint::Both);
    // The corner sizes exceed any box, so the roundings meet and leave an ellipse.
    if (call == DrawCall::Ellipse) return draw(roundOutline(place, 1e9, 1e9), Paint::Both);
    // The scales are negative where an axis is flipped, but corner sizes are lengths, hence
    // std::abs().
    if (call == DrawCall::RoundRect)
        return draw(roundOutline(place, std::abs(values[4] * mapping.scaleX()), std::abs(values[5] * mapping.scaleY())),
                    Paint::Both);
    Outline arc = arcOutline(place, at({values[4], values[5]}), at({values[6], values[7]}));
    // Pie and Chord are closed and filled. A pie goes through the centre first, while a chord
    // closes straight from the end of the arc to its start. Arc stays open and gets the pen only.
    const bool isClosed = call != DrawCall::Arc;
    if (call == DrawCall::Pie) arc.lineTo(place.center());
    if (isClosed) arc.close();
    draw(std::move(arc), isClosed ? Paint::Both : Paint::Outline);
}

// ---- clips ----------------------------------------------------------------------------------------------------------

void OutlineRecorder::Hearing::clipToBox(const RealBox& box) {
    const auto whole = [](double value) { return int(std::lround(value)); };
    RECT clip{whole(box.lower.x), whole(box.lower.y), whole(box.upper.x), whole(box.upper.y)};
    // Successive rectangles are merged into one, so the receiver still gets a plain box: (0, 0,
    // 100, 100) and (50, 50, 200, 200) become (50, 50, 100, 100). A clip of another form in
    // between prevents that, and a new entry is added.
    if (!clips.empty() && clips.back()->box) {
        clip = intersection(clip, *clips.back()->box);
        clips.pop_back();
    }
    DrawnClip made{{}, false, clip};
    // An empty intersection leaves the outline empty, which seesNothing() takes to mean that
    // nothing can be drawn. The entry must still be added, since no entry would mean no clip.
    if (!clip.empty()) made.outline.addBox(real(clip));
    clips.push_back(std::make_shared<DrawnClip>(std::move(made)));
}

void OutlineRecorder::Hearing::clipTo(Outline outline, bool winding, int mode) {
    // These modes can widen the visible area, which a list of clips that are intersected can't
    // express.
    if (mode == RGN_OR || mode == RGN_XOR) return clipToRegion();
    // RGN_COPY replaces the earlier clips. RGN_AND and RGN_DIFF only narrow them, so adding an
    // entry is enough.
    if (mode == RGN_COPY) clips.clear();
    constexpr double everywhere = farthestPixel;
    // Excluding a shape: the clip is everything with a hole in it.
    if (mode == RGN_DIFF) outline.addBox({{-everywhere, -everywhere}, {everywhere, everywhere}});
    // The hole depends on the even-odd rule: a point in the excluded shape lies within two
    // contours and is therefore outside. The winding rule could fill it, so it is switched off for
    // RGN_DIFF.
    clips.push_back(std::make_shared<DrawnClip>(DrawnClip{std::move(outline), winding && mode != RGN_DIFF}));
}

// Clips that were combined by other modes than RGN_AND exist as pixels only.
void OutlineRecorder::Hearing::clipToRegion() {
    clips.clear();
    // No clip means that everything is visible. A clip without rectangles is different: it adds an
    // empty outline and hides everything.
    if (!state().clip) return;
    DrawnClip clip;
    for (const RECT& r : state().clip->rects())
        clip.outline.addBox(real(r));
    clips.push_back(std::make_shared<DrawnClip>(std::move(clip)));
}

void OutlineRecorder::Hearing::moveClips(POINT by) {
    // The difference of two mapped points leaves only the scaled distance, without the origin. If
    // 0 maps to 50 and 10 maps to 70, the clips move by 20.
    const RealPoint zero = at({0, 0}), end = at(by);
    for (auto& clip : clips) {
        // Works on a copy, because shapes passed on earlier and saved levels may share this clip
        // and must keep its old place.
        DrawnClip moved = *clip;
        if (moved.box) {
            const int x = int(std::lround(end.x - zero.x)), y = int(std::lround(end.y - zero.y));
            moved.box = {moved.box->left + x, moved.box->top + y, moved.box->right + x, moved.box->bottom + y};
        }
        for (RealPoint& point : moved.outline.points)
            point = point + end - zero;
        clip = std::make_shared<DrawnClip>(std::move(moved));
    }
}

// Returns true if the call concerned clips or saved levels, even if it had no effect; numbers()
// then stops there.
bool OutlineRecorder::Hearing::changeClips(DrawCall call, std::span<const int> values) {
    switch (call) {
    case DrawCall::SaveDC: saved.push_back(clips); return true;
    case DrawCall::RestoreDC: {
        // Negative values count back from the newest level, positive ones from 1. With three saved
        // levels, -1 gives index 2 and 1 gives index 0. Both 0 and -4 wrap around to huge indices,
        // which the next check rejects.
        const size_t index = values[0] < 0 ? saved.size() + size_t(values[0]) : size_t(values[0]) - 1;
        if (index >= saved.size()) return true;
        clips = std::move(saved[index]);
        // Drops the restored level and those saved after it.
        saved.resize(index);
        return true;
    }
    case DrawCall::SelectClipPath:
        // Clipping needs areas, so open contours are closed. The path is used up by this and left
        // empty.
        path.closeAll();
        clipTo(std::exchange(path, {}), state().fillMode == WINDING, values[0]);
        return true;
    case DrawCall::IntersectClipRect: clipToBox(box({values[0], values[1], values[2], values[3]})); return true;
    case DrawCall::ExcludeClipRect:
        clipTo(outlineOf(box({values[0], values[1], values[2], values[3]})), false, RGN_DIFF);
        return true;
    case DrawCall::OffsetClipRgn: moveClips({values[0], values[1]}); return true;
    case DrawCall::RemoveClip: clips.clear(); return true;
    default: return false;
    }
}

// ---- calls ----------------------------------------------------------------------------------------------------------

OutlineRecorder::OutlineRecorder()
    : hearing(std::make_unique<Hearing>(*this)) {}
// Defined here because Hearing is an incomplete type in the header, and the unique_ptr needs its
// full definition to delete it.
OutlineRecorder::~OutlineRecorder() = default;

void OutlineRecorder::opened(HDC dc) {
    // Starts afresh, so no path, clip or saved level of an earlier context remains.
    hearing = std::make_unique<Hearing>(*this);
    hearing->dc = dc;
    // A plain pointer, since the context owns its recorder and a shared one would keep both alive.
    hearing->context = contexts().find(dc).get();
}

// A line at the very end of the drawing is still held back and would otherwise be lost.
void OutlineRecorder::closing() { hearing->endLine(); }

void OutlineRecorder::numbers(DrawCall call, std::span<const int> values) {
    // Must come before endLine(), or no line could be continued.
    if (call == DrawCall::LineTo) {
        const POINT end{values[0], values[1]};
        return hearing->goOn({&end, 1}, false);
    }
    hearing->endLine();
    if (hearing->changeClips(call, values)) return;
    switch (call) {
    case DrawCall::Rectangle:
    case DrawCall::RoundRect:
    case DrawCall::Ellipse:
    case DrawCall::Arc:
    case DrawCall::Pie:
    case DrawCall::Chord: hearing->drawBox(call, values); break;
    case DrawCall::SetPixel: {
        const RealPoint at = hearing->at({values[0], values[1]});
        // A single device pixel would hardly show at a high resolution, so the point becomes a
        // square of the size of a screen pixel.
        const double size = hearing->pixelSize();
        hearing->tell(outlineOf(RealBox{at, {at.x + size, at.y + size}}), {Brush::Solid, COLORREF(values[2])},
                      tableOf(R2_COPYPEN));
        break;
    }
    case DrawCall::BeginPath:
    case DrawCall::AbortPath: hearing->path.clear(); break;
    case DrawCall::CloseFigure: hearing->path.close(); break;
    case DrawCall::FillPath: hearing->drawPath(Paint::Inside); break;
    case DrawCall::StrokePath: hearing->drawPath(Paint::Outline); break;
    case DrawCall::StrokeAndFillPath: hearing->drawPath(Paint::Both); break;
    default: break; // the context itself keeps the rest of the state
    }
}

void OutlineRecorder::points(DrawCall call, std::span<const POINT> points, std::span<const int> counts) {
    switch (call) {
    // Like LineTo, these don't end the pending line first, because they may continue it.
    case DrawCall::PolylineTo: return hearing->goOn(points, false);
    case DrawCall::PolyBezierTo: return hearing->goOn(points, true);
    case DrawCall::Polyline:
    case DrawCall::PolyBezier:
        return hearing->draw(hearing->lineThrough(points, false, call == DrawCall::PolyBezier), Paint::Outline);
    default: break;
    }
    const int all = int(points.size());
    // Calls for a single figure bring no counts; all points then form one contour.
    if (counts.empty()) counts = {&all, 1};
    const bool closed = call != DrawCall::PolyPolyline;
    Outline outline;
    // The counts divide the points in order: 3 and 4 use points 0 to 2 and 3 to 6. Each must be at
    // least 1, as lineThrough() reads the first point, and their sum must not exceed the number of
    // points.
    for (const int count : counts) {
        outline.add(hearing->lineThrough(points.first(size_t(count)), false, false));
        if (closed) outline.close();
        points = points.subspan(size_t(count));
    }
    // The contours go out as one shape, so that the fill mode decides about overlaps and holes
    // between them.
    hearing->draw(std::move(outline), closed ? Paint::Both : Paint::Outline);
}

// A line that is continued keeps the pen that it was begun with.
void OutlineRecorder::select(const Pen&) { hearing->endLine(); }
// A pending line has no fill, so another brush doesn't affect it and it may go on.
void OutlineRecorder::select(const Brush&) {}
void OutlineRecorder::select(const LOGFONT&) {}

void OutlineRecorder::selectClip(std::span<const RECT> pixels, int mode) {
    hearing->endLine();
    // A single rectangle stays a plain box for the receiver. The values are already device pixels
    // and must not go through the mapping again.
    if (pixels.size() == 1 && (mode == RGN_AND || mode == RGN_COPY)) {
        if (mode == RGN_COPY) hearing->clips.clear();
        return hearing->clipToBox(real(pixels[0]));
    }
    Outline outline;
    for (const RECT& r : pixels)
        outline.addBox(real(r));
    hearing->clipTo(std::move(outline), false, mode);
}

void OutlineRecorder::fill(const RECT& area, const Brush& brush, DWORD rop) {
    // No picture takes part here, so the operation is reduced to one between brush and background,
    // which applyMode() can judge.
    hearing->tell(outlineOf(hearing->box(area)), brush, withoutSource(tableOf(rop)));
}

void OutlineRecorder::fill(std::span<const RECT> region, const Brush& brush) {
    // One shape for the whole region. Its rectangles must not overlap: tell() fills by the
    // even-odd rule and would leave doubly covered parts empty.
    Outline outline;
    for (const RECT& rect : region)
        outline.addBox(hearing->box(rect));
    hearing->tell(std::move(outline), brush, tableOf(hearing->state().rop2));
}

void OutlineRecorder::gradient(std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode) {
    hearing->endLine();
    DrawnGradient gradient{{}, {mesh.begin(), mesh.end()}, mode, hearing->clips};
    // The colour channels have 16 bits, of which the upper 8 are kept: 0xFF00 becomes 255.
    for (const TRIVERTEX& corner : corners)
        gradient.corners.push_back(
            {hearing->at({corner.x, corner.y}), RGB(corner.Red >> 8, corner.Green >> 8, corner.Blue >> 8)});
    // If colors() accepts the gradient, it is done; otherwise it goes out below as areas of one
    // colour.
    if (hearing->seesNothing() || colors(gradient)) return;
    // Cuts in device positions, so the points of the pieces are used without mapping them again.
    cutGradient(onDevice(hearing->state().mapping, corners), mesh, mode,
                [&](std::span<const POINT> points, COLORREF color) {
                    Outline piece;
                    for (const POINT point : points)
                        piece.lineTo({double(point.x), double(point.y)});
                    piece.close();
                    hearing->tell(std::move(piece), {Brush::Solid, color}, tableOf(R2_COPYPEN));
                });
}

void OutlineRecorder::text(const RecordedText& recorded) {
    const DrawState& state = hearing->state();
    const POINT at = state.textAlign & TA_UPDATECP ? state.position : POINT{recorded.x, recorded.y};
    const SetText set(*hearing->context, setLine(*hearing->context, recorded.text, recorded.advances), at);
    // A path takes the outlines of the letters only; the background, the rectangle and the rules
    // are left out.
    if (hearing->context->makesPath()) {
        addLetters(hearing->path, set.line, set.start);
        return;
    }
    hearing->endLine();
    // ETO_CLIPPED applies to this text alone, so the clips are put back at the end. The opaque
    // rectangle is filled before the clip is narrowed; the background bar, letters and rules are
    // drawn within it.
    const DrawnClips clips = hearing->clips;
    if (recorded.rect && recorded.options & ETO_OPAQUE)
        fill(*recorded.rect, {Brush::Solid, state.backgroundColor}, PATCOPY);
    if (recorded.rect && recorded.options & ETO_CLIPPED) hearing->clipToBox(hearing->box(*recorded.rect));
    const auto bar = [&](const TextBar& one) {
        Outline outline;
        outline.addPolygon(one.corners);
        hearing->tell(std::move(outline), {Brush::Solid, one.color}, tableOf(R2_COPYPEN));
    };
    if (const auto background = set.background(state)) bar(*background);

    const SizedFont& font = *set.line.font;
    DrawnText text{.text = std::string(recorded.text), .start = set.start, .width = set.line.width};
    // `reach` is measured from the start of the line, so each advance is the difference from the
    // one before: 10, 25 and 32 give 10, 15 and 7. The number of advances so far serves as the
    // index.
    for (double before = 0; text.advances.size() < set.line.count();) {
        const double reach = set.line.character(text.advances.size()).reach;
        text.advances.push_back(reach - std::exchange(before, reach));
    }
    text.hasRightToLeft = std::ranges::any_of(set.line.shaped, &TextLine::Character::rightToLeft);
    text.font = set.font;
    text.em = font.em();
    text.stretch = font.unitX() / font.unit();
    text.angle = std::atan2(font.sine(), font.cosine());
    text.color = state.textColor;
    text.clips = hearing->clips;
    // Refers to local variables, so a receiver may call it only during letters() and must not keep
    // it for later.
    text.outline = [&](size_t first, size_t last) {
        TextLine part = set.line;
        // Keeps the places that end after `first` and no later than `last`. For 2 and 5, ends of 3
        // to 5 stay, while 2 and 6 are removed.
        std::erase_if(part.places, [&](const TextLine::Place& each) { return each.end <= first || each.end > last; });
        Outline outline;
        addLetters(outline, part, set.start);
        return outline;
    };
    if (!recorded.text.empty() && !hearing->seesNothing() && !letters(text)) {
        // Uses the winding rule, so letters that overlap don't cancel each other out as they would
        // with even-odd.
        DrawnShape shape{{}, true, DrawnFill{.color = text.color}, {}, R2_COPYPEN, text.clips};
        addLetters(shape.outline, set.line, set.start);
        // Text of spaces alone has no outline and yields no shape.
        if (!shape.outline.isEmpty()) this->shape(std::move(shape));
    }
    // Drawn after the letters and so on top of them, even if letters() has taken the text itself.
    for (const TextBar& one : set.rules(state))
        bar(one);
    hearing->clips = clips;
}

void OutlineRecorder::copy(const RecordedCopy& copy) {
    hearing->endLine();
    // A source rectangle that lies entirely outside of the picture has no pixels to pass on.
    if (hearing->seesNothing() || intersection(copy.source.from, copy.source.source.bounds).empty()) return;
    auto layered = layeredPictureOf(copy);
    if (!layered) return lostPicture();
    const PicturePlace& to = layered->to;
    // Three corners are enough for a parallelogram, so turned, slanted and mirrored pictures keep
    // their form. They are mapped here, as the places are still in logical units.
    picture({std::move(layered->pixels), layered->hasAlpha, hearing->at(to.upperLeft), hearing->at(to.upperRight),
             hearing->at(to.lowerLeft), copy.rop, hearing->clips});
}
