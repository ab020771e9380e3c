/*
 * Takes the objects of a page, one call each, and sends them to a device as operations. A drawn
 * object passes through begin(), which looks for cancellation, prepares `ground` and switches the
 * clips; its attributes then go through set(), which skips what the target already has, and on to
 * send(). Where the target can't mix colours itself, `ground` draws the page along in pixels, and
 * the mixed areas are gathered and sent as cell arrays. The first error stops all output. finish()
 * has to come last, since areas may still be waiting.
 */
#include "graphic_filters/import/wmfimport/picture_player.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "graphic_filters/driver_support/font_names.h"
#include "graphic_filters/driver_support/operation_comment.h"
#include "graphic_filters/framework/filter_results.h"
#include "graphic_filters/import/wmfimport/ground.h"
#include "graphic_filters/import/wmfimport/picture_cells.h"
#include "platform/base/text.h"
#include "platform/geometry/areas.h"
#include "platform/graphics/metafiles/dashed_outline.h"
#include "platform/graphics/metafiles/text_parts.h"

namespace {
constexpr int ownLineType = -1;
constexpr int switchOff = 1, clipAway = 2;

bool isStraight(const Outline::Contour& contour) { return !contour.hasCurves(); }

// Converts lines to curves too, so that the contour remains in one piece.
Shape splineOf(const Outline::Contour& contour) {
    Shape spline;
    spline.points.push_back(contour.start());
    contour.trace(
        [&](const RealPoint& to) {
            // Control points at one and two thirds of the way make the curve run exactly along the
            // line: from (0, 0) to (9, 3) they are (3, 1) and (6, 2).
            const RealPoint from = spline.points.back();
            spline.points.insert(spline.points.end(), {{from.x + (to.x - from.x) / 3, from.y + (to.y - from.y) / 3},
                                                       {to.x + (from.x - to.x) / 3, to.y + (from.y - to.y) / 3},
                                                       to});
        },
        [&](const RealPoint& control1, const RealPoint& control2, const RealPoint& end) {
            spline.points.insert(spline.points.end(), {control1, control2, end});
        });
    return spline;
}

// False for very fine dashes: printers can't separate them, and they would make files large.
bool canBeSeen(const std::vector<double>& dashes) {
    constexpr double finest = 3; // units, of which an inch has 7200
    // The sum covers one whole period: {2, 2} stays, as 4 >= 3, while {1, 1} goes. No dashes at
    // all add up to 0 and count as too fine, which does no harm, as shape() then clears an empty
    // list.
    return std::accumulate(dashes.begin(), dashes.end(), 0.0) >= finest;
}

// Targets would show soft hyphens like others, and move what follows.
std::string withoutSoftHyphens(std::string_view text) {
    constexpr std::string_view softHyphen = "\u00AD";
    std::string shown;
    // Each turn copies what precedes a hyphen and cuts both from the front of the view, so that
    // the rest, or a text without hyphens, is added after the loop.
    for (size_t at; (at = text.find(softHyphen)) != text.npos; text.remove_prefix(at + softHyphen.size()))
        shown += text.substr(0, at);
    return shown += text;
}

// Round is the last case because PS_ENDCAP_ROUND and PS_JOIN_ROUND are 0: no bit tells them, only
// the absence of the others.
int capOf(int style) { return style & PS_ENDCAP_SQUARE ? 2 : style & PS_ENDCAP_FLAT ? 0 : 1; }
int joinOf(int style) { return style & PS_JOIN_BEVEL ? 2 : style & PS_JOIN_MITER ? 0 : 1; }
} // namespace

PicturePlayer::PicturePlayer(DeviceDriver& device, FontUse& fonts, Page page)
    : device(device)
    , abilities(device.abilities())
    , fonts(fonts)
    , page(std::move(page)) {}

PicturePlayer::~PicturePlayer() = default;

// Keeps the first error of the device and ignores whatever comes after it. `ground` performs
// operations even while `isHidden` keeps them from the device, so that it holds all that later
// objects may mix with.
void PicturePlayer::send(const Operation& operation) {
    if (failure) return;
    if (ground) ground->perform(operation);
    if (!isHidden) failure = device.perform(operation);
}

void PicturePlayer::set(Element element, const Value& value) {
    // try_emplace() leaves an existing entry alone, so `known` holds either the old value or the
    // one just stored, and `isNew` tells which. Without it, the first value of an attribute would
    // look as if it had been sent already.
    const auto [known, isNew] = sent.try_emplace(element, value);
    if (!isNew && known->second == value) return;
    known->second = value;
    std::visit([&](const auto& plain) { send({element, plain}); }, value);
}

// Some targets read the Escape, others FillMode.
void PicturePlayer::setFillRule(bool isWinding) {
    constexpr int fillRule = -47;
    // `sent` has no entry for the escape, so its own test compares with FillMode. This has to
    // happen before set() changes that entry, or the escape would be left out.
    const auto known = sent.find(Element::FillMode);
    if (known == sent.end() || known->second != Value(int(isWinding)))
        send({Element::Escape, Numbers{fillRule, isWinding}});
    set(Element::FillMode, int(isWinding));
}

// Turns the y axis, since recorded points count down from the top and operations up from the
// bottom: on a page 240 high, y = 40 becomes 200. Turning twice gives the old point, so callers
// must keep track of which outlines are turned already.
Outline PicturePlayer::outlineOf(const Outline& drawn) const {
    Outline outline = drawn;
    for (RealPoint& point : outline.points)
        point = pointOf(point);
    return outline;
}

bool PicturePlayer::begin(const DrawnClips& wanted) {
    constexpr int oftenEnough = 64;
    // Asks at the 64th call, the 128th and so on. Calls within an object count too, such as the
    // one for the picture that drawPattern() makes. An earlier error isn't replaced by the
    // cancellation.
    if (++drawn % oftenEnough == 0 && page.goesOn && !page.goesOn() && !failure) failure = cancelledByUser;
    if (failure) return false;
    // The ground must exist before the clips are sent, or it would miss them and paint outside.
    // The clips in turn change the interior style, edge visibility and fill rule, so objects must
    // set their attributes after begin(), not before.
    prepareGround();
    useClips(wanted);
    return !failure;
}

void PicturePlayer::prepareGround() {
    if (ground || !(page.inverts || (page.seesThrough && !abilities.alpha))) return;
    constexpr double unitsPerInch = 7200;
    constexpr COLORREF clear = RGB(255, 255, 255); // most pages are placed on white ones
    // A target that paints the paper gets colours mixed with the paper's, others get them mixed
    // with white.
    ground = std::make_unique<Ground>(page.width, page.height, unitsPerInch, abilities.paper ? page.paper : clear);
    // The new ground can't have heard a font list, but needs the names for the indices in
    // TextFontIndex. The device isn't told again.
    ground->perform({Element::FontList, fonts.names()});
}

// Some targets support only one set of clips, so all old ones are ended before new ones begin.
void PicturePlayer::useClips(const DrawnClips& wanted) {
    if (clips == wanted) return;
    // Regions are numbered from 1, so the clip at index i - 1 is region i, and the last one is
    // ended first.
    for (size_t i = clips.size(); i > 0; --i)
        send({Element::RegionIndicator, RegionSwitch{int(i), switchOff}});
    clips = wanted;
    for (size_t i = 0; i < clips.size(); ++i) {
        // Otherwise, some targets would paint the clip's outline.
        set(Element::InteriorStyle, Interior::Empty);
        set(Element::EdgeVisibility, 0);
        setFillRule(clips[i]->winding);
        send({Element::BeginProtectionRegion, int(i) + 1});
        drawArea(outlineOf(clips[i]->outline));
        send({Element::EndProtectionRegion});
        send({Element::RegionIndicator, RegionSwitch{int(i) + 1, clipAway}});
    }
}

// Draws within the shape's outline in addition to the clips around it. The outline is stored as
// recorded, because useClips() turns it. What `draw` calls must keep these clips; drawPattern()
// therefore gives picture() the current `clips`, which include the shape's.
void PicturePlayer::withClip(const DrawnClips& around, const DrawnShape& shape, const std::function<void()>& draw) {
    DrawnClips inner = around;
    inner.push_back(std::make_shared<DrawnClip>(DrawnClip{shape.outline, shape.winding, {}}));
    useClips(inner);
    draw();
    useClips(around);
}

void PicturePlayer::setPen(bool isEdge, const DrawnLine& line) {
    const bool isDashed = abilities.dashes && !line.dashes.empty();
    if (isDashed && sentDashes != line.dashes) {
        send({Element::LineTypeDefinition, Dashes{ownLineType, line.dashes}});
        sentDashes = line.dashes;
        // A new definition leaves the type's number at -1, so set() would take EdgeType and
        // LineType as unchanged. Without their entries they are sent again, after the definition.
        sent.erase(Element::EdgeType);
        sent.erase(Element::LineType);
    }
    constexpr int solid = 1;
    set(isEdge ? Element::EdgeType : Element::LineType, isDashed ? ownLineType : solid);
    set(isEdge ? Element::EdgeWidth : Element::LineWidth, line.width);
    set(isEdge ? Element::EdgeColor : Element::LineColor, ColorValue::rgb(line.color));
    set(isEdge ? Element::EdgeJoin : Element::LineJoin, joinOf(line.style));
    set(Element::MiterLimit, line.miterLimit);
    set(Element::LineCap, capOf(line.style));
}

// To be called within a figure or region, or for a single contour, which is a figure of its own.
void PicturePlayer::drawArea(const Outline& outline) {
    for (const Outline::Contour& contour : outline.contours()) {
        if (contour.points.size() < 2) continue;
        if (isStraight(contour)) {
            send({Element::Polygon, Points(contour.points.begin(), contour.points.end())});
        } else {
            send({Element::Primitive, splineOf(contour)});
            send({Element::NewRegion});
        }
    }
}

void PicturePlayer::drawLine(const Outline& outline, const DrawnLine& line) {
    setPen(false, line);
    for (const Outline::Contour& contour : outline.contours()) {
        Outline whole; // including the closing side
        whole.addOpen(contour);
        // A polyline or open spline doesn't return to its start by itself, so a closed contour
        // gets its last side as a line.
        if (contour.isClosed) whole.lineTo(contour.start());
        if (whole.points.size() < 2) continue;
        // The closing side is straight, so the original contour answers for `whole` too. `whole`
        // consists of a single contour, which is why its first one is enough below.
        if (isStraight(contour))
            send({Element::Polyline, std::move(whole.points)});
        else
            send({Element::Primitive, splineOf(*whole.contours().begin())});
    }
}

void PicturePlayer::fill(const DrawnShape& shape, const Outline& outline, bool hasEdges) {
    // Without an inside the old fill colour may stay, since the hollow style doesn't use it. If
    // there are edges, setPen() must have been called for them before.
    if (shape.inside) set(Element::FillColor, ColorValue::rgb(shape.inside->color));
    set(Element::InteriorStyle, shape.inside ? Interior::Solid : Interior::Hollow);
    set(Element::EdgeVisibility, int(hasEdges));
    setFillRule(shape.winding);
    drawFigure(outline);
}

void PicturePlayer::drawFigure(const Outline& outline) {
    // Several contours must lie in one figure, so that the fill rule sees them together: sent one
    // by one, the two circles of a ring would become two full discs.
    const bool isPlain = outline.countContours() == 1 && !outline.hasCurves();
    if (!isPlain) send({Element::BeginFigure});
    drawArea(outline);
    if (!isPlain) send({Element::EndFigure});
}

void PicturePlayer::drawHatch(const DrawnShape& shape, const DrawnFill& hatch) {
    constexpr double pixelsBetween = 8;
    const double step = pixelsBetween * hatch.patternPixel;
    const RealBox box = outlineOf(shape.outline).controlBounds();
    constexpr double mostLines = 20000;
    // The sum divided by the step is about the number of lines in one diagonal direction: a box of
    // 4000 by 6000 with a step of 20 needs 500. Beyond the limit the hatch is left out, but a
    // background between its lines has already been filled by shape().
    if ((box.width() + box.height()) / step > mostLines) return;
    Points lines;
    const auto add = [&](const RealPoint& from, const RealPoint& to) { lines.insert(lines.end(), {from, to}); };
    const RealPoint &low = box.lower, &high = box.upper;
    const bool isCross = hatch.hatch == HS_CROSS, isDiagonalCross = hatch.hatch == HS_DIAGCROSS;
    // Lines lie at multiples of the step, not at distances from the box, so hatches of
    // neighbouring shapes continue each other: from low.y = 50 with a step of 20, the first is at
    // 60.
    if (isCross || hatch.hatch == HS_HORIZONTAL)
        for (double y = std::ceil(low.y / step) * step; y < high.y; y += step)
            add({low.x, y}, {high.x, y});
    if (isCross || hatch.hatch == HS_VERTICAL)
        for (double x = std::ceil(low.x / step) * step; x < high.x; x += step)
            add({x, low.y}, {x, high.y});
    // A rising line that starts one box height left of the box just meets its upper left corner,
    // so x begins there: low.x = 100, a height of 60 and a step of 20 give 40. What lies outside
    // the shape is cut off by the clip from withClip().
    if (isDiagonalCross || hatch.hatch == HS_BDIAGONAL) // rising lines
        for (double x = std::floor((low.x - box.height()) / step) * step; x < high.x; x += step)
            add({x, low.y}, {x + box.height(), high.y});
    if (isDiagonalCross || hatch.hatch == HS_FDIAGONAL)
        for (double x = std::floor((low.x - box.height()) / step) * step; x < high.x; x += step)
            add({x, high.y}, {x + box.height(), low.y});
    setPen(false, {hatch.color, hatch.patternPixel, PS_ENDCAP_FLAT, 10, {}});
    for (size_t i = 0; i < lines.size(); i += 2)
        send({Element::Polyline, Points{lines[i], lines[i + 1]}});
}

void PicturePlayer::drawPattern(const DrawnShape& shape, const DrawnFill& fill) {
    const RealBox box = outlineOf(shape.outline).controlBounds();
    // Draws complete tiles, aligned to the page's upper left corner.
    const Pixels& tile = fill.pattern;
    // From here on, y counts down from the top again. On a page 240 high, a box from y = 140 to
    // 210 and tiles 8 high give top = floor(30 / 8) = 3 and bottom = ceil(100 / 8) = 13, thus ten
    // rows of tiles.
    const double width = tile->width * fill.patternPixel, height = tile->height * fill.patternPixel;
    const double left = std::floor(box.lower.x / width), right = std::ceil(box.upper.x / width);
    const double top = std::floor((page.height - box.upper.y) / height),
                 bottom = std::ceil((page.height - box.lower.y) / height);
    constexpr double mostPixels = 40e6;
    // The comparison is negated so that NaN, to which a tile of size 0 leads, ends here too. It is
    // made with doubles, before huge counts are converted to int.
    if (!((right - left) * (bottom - top) * tile->width * tile->height < mostPixels)) return;
    const Pixels whole = createPixels({int(right - left) * tile->width, int(bottom - top) * tile->height, 32, true});
    if (!whole) return;
    // Copies a row of the tile at a time, with four bytes a pixel, so the tile must have 32 bits
    // like `whole`.
    for (int y = 0; y < whole->height; ++y)
        for (int x = 0; x < whole->width; x += tile->width)
            std::copy_n(tile->row(y % tile->height), size_t(tile->width) * 4, whole->row(y) + size_t(x) * 4);
    const RealPoint upperLeft{left * width, top * height}, upperRight{right * width, top * height},
        lowerLeft{left * width, bottom * height};
    // The corners count from the top because picture() turns them. With the current clips, its
    // begin() has none to switch.
    picture({whole, false, upperLeft, upperRight, lowerLeft, SRCCOPY, clips});
}

void PicturePlayer::shape(DrawnShape&& shape) {
    // The gradient already covers this area, so its bands are dropped before they touch clips or
    // ground.
    if (marked == Marked::Bands) return;
    // Waiting areas lie below this object, so they have to be sent first. That must happen before
    // begin(), because sendGround() ends the clips. An object that mixes only adds to the areas.
    if (shape.mode == R2_COPYPEN) leaveGround();
    if (!begin(shape.clips)) return;
    if (shape.line && !canBeSeen(shape.line->dashes)) shape.line->dashes.clear();
    if (shape.mode != R2_COPYPEN && ground) return drawMixed(shape);
    const Outline outline = outlineOf(shape.outline);
    if (outline.isEmpty()) return;
    // The first shape after the mark takes the gradient, and those after it are bands. An empty
    // outline has returned above and leaves the mark for the next shape.
    if (marked == Marked::Area) {
        set(Element::InteriorStyle, Interior::Gradient);
        set(Element::EdgeVisibility, 0);
        setFillRule(shape.winding);
        drawFigure(outline);
        marked = Marked::Bands;
        return;
    }
    // A copy, since shape.inside is replaced by the colour between the hatch lines and then reset,
    // while the drawing still needs the hatch or pattern.
    const auto inside = shape.inside;
    if (inside && inside->kind != DrawnFill::Solid) {
        const bool isHatch = inside->kind == DrawnFill::Hatch;
        if (isHatch && inside->gaps) {
            shape.inside = DrawnFill{.color = *inside->gaps};
            fill(shape, outline, false);
        }
        withClip(shape.clips, shape, [&] { isHatch ? drawHatch(shape, *inside) : drawPattern(shape, *inside); });
        shape.inside.reset();
    }
    const bool isClosed = outline.isClosed();
    // Dashes that the target can't draw are cut into separate pieces by dashedOutline(). They
    // can't be an edge, which would run all the way round, so they are drawn as lines after the
    // filling.
    const bool isDashed = shape.line && !shape.line->dashes.empty() && !abilities.dashes;
    const bool hasEdges = shape.line && isClosed && !isDashed;
    if (hasEdges) setPen(true, *shape.line);
    if (shape.inside || hasEdges) fill(shape, outline, hasEdges);
    if (!shape.line || hasEdges) return;
    drawLine(isDashed ? outlineOf(dashedOutline(shape.outline, shape.line->dashes)) : outline, *shape.line);
}

void PicturePlayer::drawMixed(const DrawnShape& mixed) {
    RealBox box = outlineOf(mixed.outline).controlBounds();
    // Half of the line's width lies outside the outline; the whole width leaves some room for caps
    // and joins.
    if (mixed.line) box = box.grown(mixed.line->width);
    // The following attributes go to `ground` only, so the target's are restored afterwards.
    const auto before = sent;
    // This also keeps leaveGround(), which the nested call to shape() reaches, from sending areas
    // halfway through.
    isHidden = true;
    ground->useMode(mixed.mode);
    DrawnShape plain = mixed;
    // With the old mode, shape() would come back here without end.
    plain.mode = R2_COPYPEN;
    shape(std::move(plain));
    ground->useMode(R2_COPYPEN);
    isHidden = false;
    // Gives `ground` the values that the device still has. Attributes set for the first time
    // meanwhile need no such step: restoring `sent` forgets them, so their next use goes to both.
    for (const auto& [element, value] : before)
        if (sent[element] != value) std::visit([&](const auto& old) { ground->perform({element, old}); }, value);
    sent = before;
    // New dashes may have reached `ground` alone, so the next dashed line must define them again.
    sentDashes.clear();
    showGround(box.lower, box.upper);
}

// Adds an area that sendGround() will send. Areas that touch each other become one picture.
void PicturePlayer::showGround(const RealPoint& lowerLeft, const RealPoint& upperRight) {
    constexpr double farthest = 1e9;
    // Clamped first, because converting a double outside the range of int is undefined. Rounding
    // down and adding 1 covers pixels that are touched in part: 10.2 to 19.5 becomes 10 to 20.
    const auto whole = [&](double value) { return int(std::clamp(std::floor(value), -farthest, farthest)); };
    addArea(mixedAreas, {whole(lowerLeft.x), whole(lowerLeft.y), whole(upperRight.x) + 1, whole(upperRight.y) + 1});
}

void PicturePlayer::sendGround() {
    if (mixedAreas.empty()) return;
    // The pixels of `ground` already show the effect of the clips, and the areas may reach beyond
    // those of the latest object. `ground` itself needs no test, since areas are added only where
    // it exists.
    useClips({});
    for (const RECT& area : std::exchange(mixedAreas, {})) {
        groundSent += double(area.width()) * area.height();
        if (auto cells =
                ground->picture({double(area.left), double(area.top)}, {double(area.right), double(area.bottom)}))
            send({Element::CellArray, std::move(*cells)});
    }
}

void PicturePlayer::leaveGround() {
    // Sending many large pictures would need too much memory. Then a single one at the end has the same result.
    constexpr double mostPages = 2;
    // On a page of 240 by 240, areas are held back once more than 115200 square units have been
    // sent. Later objects still go to the device, and to `ground` as well, so the picture that
    // finish() sends over them shows them too.
    if (!isHidden && groundSent <= mostPages * page.width * page.height) sendGround();
}

int PicturePlayer::finish() {
    sendGround();
    return failure;
}

void PicturePlayer::picture(DrawnPicture&& picture) {
    const bool hasAlpha = isSeeThrough(picture);
    const bool mixes = (hasAlpha && !abilities.alpha) || picture.rop != SRCCOPY;
    if (!mixes) leaveGround();
    if (!begin(picture.clips)) return;
    Cells cells = cellsOf(*picture.pixels, hasAlpha);
    cells.first = pointOf(picture.upperLeft);
    cells.rowEnd = pointOf(picture.upperRight);
    // The corner opposite the upper left one follows from the other three: (40, 40), (160, 40) and
    // (40, 120) give (160, 120). This holds for turned and slanted pictures too.
    cells.last = pointOf({picture.upperRight.x + picture.lowerLeft.x - picture.upperLeft.x,
                          picture.upperRight.y + picture.lowerLeft.y - picture.upperLeft.y});
    if (mixes && ground) {
        RealBox box;
        for (const RealPoint& corner : {cells.first, cells.rowEnd, cells.last, pointOf(picture.lowerLeft)})
            box.add(corner);
        // Goes to `ground` directly instead of through send(), as the device can't apply the
        // operation. It gets the result with the area added below.
        ground->draw(cells, picture.rop);
        return showGround(box.lower, box.upper);
    }
    // One-bit cells are indices into this table, so its order must match cellsOf(): 0 white, 1
    // black.
    if (cells.bits == 1)
        send({Element::ColorTable, Colors{0, {ColorValue::rgb(RGB(255, 255, 255)), ColorValue::rgb(RGB(0, 0, 0))}}});
    send({Element::CellArray, std::move(cells)});
}

void PicturePlayer::lostPicture() {
    if (!failure) failure = pictureTooLarge;
}

bool PicturePlayer::letters(const DrawnText& text) {
    const auto font = fonts.placeOf(text.font);
    if (!font || text.em <= 0 || text.hasRightToLeft) return false;
    const auto isKnown = [&](std::string_view letters) {
        constexpr UINT targetsLetters = 1252;
        // Letters that code page 1252 lacks don't survive the way there and back: "é" does, "Ł"
        // doesn't.
        return toUtf8(fromUtf8(letters, targetsLetters), targetsLetters) == letters && fonts.has(*font, letters);
    };
    if (isKnown(text.text)) return writeLetters(text, *font), true;
    // Only characters that targets or the font don't have are drawn as outlines.
    DrawnText run = text;
    // The current run covers the bytes from `first` to `at` and the advances from `firstIndex` to
    // `index`; `start` and `reach` are the distances of its two ends along the baseline.
    double reach = 0, start = 0;
    size_t at = 0, first = 0, index = 0, firstIndex = 0;
    const auto endRun = [&](bool isText) {
        if (at == first) return;
        run.text = text.text.substr(first, at - first);
        run.advances.assign(text.advances.begin() + ptrdiff_t(firstIndex), text.advances.begin() + ptrdiff_t(index));
        // The sine is subtracted because recorded y counts downwards while angles turn upwards.
        run.start = {text.start.x + std::cos(text.angle) * start, text.start.y - std::sin(text.angle) * start};
        if (isText)
            writeLetters(run, *font);
        else if (Outline outline = text.outline(first, at); !outline.isEmpty())
            shape({std::move(outline), true, DrawnFill{.color = text.color}, {}, R2_COPYPEN, text.clips});
        first = at;
        firstIndex = index;
        start = reach;
    };
    // A guess that may be wrong for the first letter; endRun() then finds an empty run and does
    // nothing.
    bool isText = true;
    while (at < text.text.size() && index < text.advances.size()) {
        size_t end = at, next = index;
        // Advances count code points, not bytes, and one of 0 marks an accent. The group is judged
        // as a whole, so an accent that targets lack makes its letter an outline too. "Łódź"
        // becomes an outline, the text "ód" and another outline, if the font has those two
        // letters.
        do { // a letter and its combining accents are never separated
            nextCodePoint(text.text, end);
            ++next;
        } while (end < text.text.size() && next < text.advances.size() && text.advances[next] == 0);
        const bool isNextText = isKnown(std::string_view(text.text).substr(at, end - at));
        if (isNextText != isText) endRun(isText);
        isText = isNextText;
        at = end;
        while (index < next)
            reach += text.advances[index++];
    }
    endRun(isText);
    return true;
}

void PicturePlayer::writeLetters(const DrawnText& text, int font) {
    const auto parts = partsOf(text, fonts.widthsOf(font, text.text));
    leaveGround();
    if (parts.empty() || !begin(text.clips)) return;
    const double x = std::cos(text.angle), y = std::sin(text.angle);
    const RealPoint start = pointOf(text.start);
    set(Element::TextFontIndex, font);
    set(Element::CharacterHeight, text.em * capitalHeight);
    set(Element::TextColor, ColorValue::rgb(text.color));
    // The upward direction comes first, then the one along the baseline: {0, 1} and {1, 0} for
    // level text.
    send({Element::CharacterOrientation, Points{{-y, x}, {x, y}}});
    for (const TextPart& part : parts) {
        set(Element::CharacterExpansion, part.width / part.natural);
        send({Element::Text, TextPiece{.at = {start.x + x * part.start, start.y + y * part.start},
                                       .text = withoutSoftHyphens(part.text)}});
    }
}

bool PicturePlayer::colors(const DrawnGradient& gradient) {
    if (!abilities.gradients || gradient.mode == GRADIENT_FILL_TRIANGLE) return false;
    leaveGround();
    // True although nothing is drawn: the run has ended, and no other way of drawing would help.
    if (!begin(gradient.clips)) return true;
    const bool isAcross = gradient.mode == GRADIENT_FILL_RECT_H;
    constexpr int fromLeft = 2700, fromTop = 1800, fineSteps = 256;
    send({Element::GradientKind, Setting{.value = 1, .x = 1}});
    send({Element::GradientAngle, isAcross ? fromLeft : fromTop});
    set(Element::InteriorStyle, Interior::Gradient);
    set(Element::EdgeVisibility, 0);
    for (size_t i = 0; i + 1 < gradient.mesh.size(); i += 2) {
        const DrawnGradient::Corner *first = &gradient.corners[gradient.mesh[i]],
                                    *last = &gradient.corners[gradient.mesh[i + 1]];
        // The angle fixes where the first colour lies, at the left or the top. A rectangle
        // recorded from x = 200, red, to x = 50, blue, is therefore sent as blue to red.
        if (isAcross ? first->at.x > last->at.x : first->at.y > last->at.y) std::swap(first, last);
        send({Element::GradientStops,
              Stops{fineSteps, {1}, {ColorValue::rgb(first->color), ColorValue::rgb(last->color)}}});
        send({Element::Rectangle, Points{pointOf(first->at), pointOf(last->at)}});
    }
    return true;
}

void PicturePlayer::comment(std::span<const uint8_t> data) {
    const auto operation = operationOf(data);
    if (!operation) return;
    // Relies on the order of the enumeration: all gradient elements must lie between these two.
    const bool isGradient =
        operation->element >= Element::GradientCenter && operation->element <= Element::GradientKind;
    isGradient ? markGradient(*operation) : send(*operation);
}

// In the metafile, the gradient's area follows first, then the same area in bands for programs without gradients.
void PicturePlayer::markGradient(const Operation& operation) {
    // `marked` stays Nothing then, so the area and its bands are drawn like other shapes.
    if (!abilities.gradients) return;
    prepareGround(); // the colours come before the first object
    const auto* kind = std::get_if<Setting>(&operation.payload);
    if (kind) marked = kind->value ? Marked::Area : Marked::Nothing;
    // A kind of 0 only ends the bands and isn't sent. Operations without a Setting, such as the
    // stops, leave the mark as it is.
    if (!kind || kind->value) send(operation);
}
