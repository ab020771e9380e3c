/*
 * Writes the operations of a page to a document as fills, strokes, texts and pictures. If no
 * visible operation depends on the background, each is simply emitted in order: its clip is set,
 * and an overload for its kind makes the calls. Otherwise, all operations are also replayed on a
 * white raster that spans the affected areas. Those that depend on the background are then not
 * emitted but replaced by a piece of this raster, taken right after they were drawn.
 */
#include "platform/graphics/page_writer.h"

#include <algorithm>
#include <cmath>

#include "platform/base/text.h"
#include "platform/graphics/curve.h"
#include "platform/graphics/ellipse.h"
#include "platform/graphics/pen_line.h"
#include "platform/graphics/raster_sink.h"
#include "platform/graphics/turned_copy.h"

namespace {
// Offsets of coordinates. Points lie at the centres of pixels, where lines are drawn. Filled areas exclude their right
// and bottom edge: without the offset of half a pixel, they cover the same pixels as on the screen.
constexpr double onCenters = 0.5, filled = 0;

// Areas and clips need closed contours. PageWriter::outline calls outlineOf directly instead, so
// that open lines get no additional edge.
Outline closedOutlineOf(const Contours& contours, double shift) {
    Outline outline = outlineOf(contours, shift);
    outline.closeAll();
    return outline;
}

PageCorners cornersOf(const RECT& rect) {
    const double left = rect.left, top = rect.top, right = rect.right, bottom = rect.bottom;
    return {{left, top}, {right, top}, {left, bottom}};
}

template <typename Rects>
PageArea areaOf(const Rects& rects) {
    // The winding rule keeps overlapping rectangles filled. With the even-odd rule, their common
    // part would become a hole.
    PageArea area{{}, true};
    for (const RECT& rect : rects)
        area.outline.addBox({{double(rect.left), double(rect.top)}, {double(rect.right), double(rect.bottom)}});
    return area;
}

std::vector<PageArea> clipOf(const DrawState& state) {
    // An empty list means no clip at all. A clip without rectangles still gives one area, with an
    // empty outline, and so remains different from it.
    if (!state.clip) return {};
    const auto& shape = state.clip->shape();
    if (!shape) return {areaOf(state.clip->rects())};
    std::vector<PageArea> areas = {areaOf(std::span(&shape->box, 1))};
    for (const auto& part : shape->parts)
        areas.push_back({closedOutlineOf(part->outline, filled), part->winding});
    return areas;
}

PagePicture pictureFrom(const Pixels& pixels, bool hasAlpha) {
    // This pointer shares the ownership of the whole pixel object but points to its bits. The
    // picture thus stays valid after the caller has released its own reference.
    return {std::shared_ptr<const uint8_t>(pixels, pixels->bits), pixels->width, pixels->height, pixels->rowBytes,
            hasAlpha};
}

// For raster modes that ignore the background: the resulting colour.
COLORREF colorThrough(BinaryTable table, COLORREF color) {
    // Bit 2 of the table is the result for a set colour bit on a cleared background bit, bit 0
    // that for a cleared one. R2_COPYPEN has the binary table 1100 and returns the colour itself;
    // R2_NOTCOPYPEN has 0011 and turns 0x0000FF into 0xFFFF00.
    const COLORREF ones = table >> 2 & 1 ? 0xFFFFFF : 0, zeros = table & 1 ? 0xFFFFFF : 0;
    return ((color & ones) | (~color & zeros)) & 0xFFFFFF;
}

// One tile of a hatch or pattern. It is drawn on white and on black; pixels that differ are transparent.
Pixels tileOf(const DrawState& state, const Brush& brush) {
    const bool hatch = brush.kind == Brush::Hatch;
    const int width = hatch ? 8 : brush.pattern.pixels->width, height = hatch ? 8 : brush.pattern.pixels->height;
    const RECT whole{0, 0, width, height};
    // The tile is drawn from its own corner and in full. The brush origin is handed to the
    // document by paintOf; if it stayed here, the pattern would be moved twice.
    DrawState plain = state;
    plain.clip = nullptr;
    plain.brushOrigin = {};
    Pixels tiles[2];
    for (const COLORREF ground : {RGB(0, 0, 0), RGB(255, 255, 255)}) {
        Pixels& tile = tiles[ground ? 1 : 0];
        tile = createPixels({width, height, 32, true});
        if (!tile) return nullptr;
        RasterSink raster(tile, {});
        raster.clipChanged(plain);
        // The ground must be painted first, since a brush with gaps leaves it visible there. These
        // gaps are what the comparison below finds.
        raster.fill(plain, {&whole, 1}, Brush{Brush::Solid, ground}, tableOf(R2_COPYPEN));
        raster.fill(plain, {&whole, 1}, brush, tableOf(R2_COPYPEN));
    }
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            uint8_t* pixel = tiles[0]->row(y) + 4 * ptrdiff_t(x);
            // Only the three colour bytes are compared. The tile drawn on black is the one to
            // keep: its gaps are black, so that with an alpha of 0 all four bytes are 0, as
            // premultiplied colours require.
            const bool covered = std::equal(pixel, pixel + 3, tiles[1]->row(y) + 4 * ptrdiff_t(x));
            pixel[3] = covered ? 255 : 0;
        }
    return tiles[0];
}

bool isNoncharacter(char32_t character) {
    // The mask finds the last two code points of each plane, such as U+FFFE, U+FFFF and U+1FFFE.
    // The second range is a separate block of noncharacters.
    return (character & 0xFFFE) == 0xFFFE || (character >= 0xFDD0 && character <= 0xFDEF);
}
} // namespace

std::string textForPdf(std::string_view text) {
    constexpr char32_t invalid = 0xFFFD;
    std::string taken;
    // nextCodePoint moves the position on, so the loop has no step of its own. A genuine U+FFFD in
    // the text is left out as well, because it equals the mark for invalid bytes.
    for (size_t at = 0; at < text.size();)
        if (const char32_t character = nextCodePoint(text, at); character != invalid && !isNoncharacter(character))
            appendCodePoint(taken, character);
    return taken;
}

PagePaint PageWriter::paintOf(const DrawState& state, const Brush& brush, BinaryTable table) const {
    PagePaint paint;
    paint.color = colorThrough(table, brush.color);
    if (brush.kind != Brush::Hatch && brush.kind != Brush::Pattern) return paint;
    // If there is no memory for the tile, the area is still filled, with the plain colour set
    // above.
    if (const Pixels tile = tileOf(state, brush)) {
        // Patterns are designed for screens; in a printer's resolution they would look like plain grey.
        paint.tile = pictureFrom(tile, true);
        // A whole factor gives all pixels of the pattern the same size. At 600 dots per inch, 6.25
        // is rounded to 6; below 96, the factor stays 1.
        paint.tileScale = std::max(1.0, std::round(device.dotsPerInch.cx / 96.0));
        paint.origin = {double(state.brushOrigin.x), double(state.brushOrigin.y)};
    }
    return paint;
}

void PageWriter::inside(const DrawState& state, const Contours& contours, bool winding, double shift) {
    if (state.brush->kind == Brush::Null) return;
    document.fill({closedOutlineOf(contours, shift), winding},
                  paintOf(state, *state.brush.object, tableOf(state.rop2)));
}

void PageWriter::outline(const DrawState& state, const Contours& contours) {
    if (state.pen->kind() == PS_NULL) return;
    const StrokeStyle style = strokeStyle(state);
    PagePen pen;
    const bool thin = isThin(style.width);
    // Thin pens are one device pixel wide and keep the default join and miter limit.
    pen.width = thin ? 1 : style.width;
    if (!thin) {
        // The numbers are converted without a table, so the enumerators of StrokeStyle and PagePen
        // must have the same order.
        pen.cap = PagePen::Cap(int(style.cap));
        pen.join = PagePen::Join(int(style.join));
        pen.miterLimit = style.miterLimit;
    }
    pen.color = colorThrough(tableOf(state.rop2), state.pen->color);
    pen.dashes = penDashes(state);
    if (!pen.dashes.empty()) {
        if (thin) {
            // Lengths are in screen pixels, except for geometric pens.
            const bool onScreen = !(state.pen->style & PS_GEOMETRIC);
            // At 600 dots per inch, the factor is 6.25, and a dash of 16 screen pixels becomes 100
            // long. Without it, the dashes would be too fine to be seen in print.
            for (double& length : pen.dashes)
                length *= onScreen ? std::max(1.0, device.dotsPerInch.cx / 96.0) : 1;
            // Other caps would lengthen each dash at both ends and narrow the gaps.
            pen.cap = PagePen::Cap::Flat;
        }
        // The gaps are coloured by an unbroken line in the background colour. It has to come
        // before the dashes, or it would cover them.
        if (paintsGaps(state)) {
            PagePen ground = pen;
            ground.dashes.clear();
            ground.color = colorThrough(tableOf(state.rop2), state.backgroundColor);
            document.stroke(outlineOf(contours, onCenters), ground);
        }
    }
    document.stroke(outlineOf(contours, onCenters), pen);
}

void PageWriter::emit(const DrawState& state, const PageFigure& one) {
    const bool hasPen = has(one.parts, Paint::Outline) && state.pen->kind() != PS_NULL;
    // With a pen, the area ends at the middle of the outline, so both must have the same offset.
    // Without one, it has to cover the same pixels as on the screen. The outline follows last and
    // lies on top.
    if (has(one.parts, Paint::Inside))
        inside(state, one.figure.contours, one.figure.winding, hasPen ? onCenters : filled);
    if (hasPen) outline(state, one.figure.contours);
}

void PageWriter::emit(const DrawState& state, const PageBox& one) {
    const bool hasPen = has(one.parts, Paint::Outline) && state.pen->kind() != PS_NULL;
    // Only a PS_INSIDEFRAME pen moves the contour inwards by its width, rounded to whole pixels:
    // 4.6 gives 5, and 0 gives 1.
    const double inset = state.pen->kind() == PS_INSIDEFRAME ? std::max(1.0, std::floor(penWidth(state) + 0.5)) : 1;
    const Contours edge{contourOf(one.box, hasPen ? inset : 1)};
    if (has(one.parts, Paint::Inside)) inside(state, edge, false, hasPen ? onCenters : filled);
    if (hasPen) outline(state, edge);
}

void PageWriter::emit(const DrawState& state, const PageFill& one) {
    if (one.brush.kind == Brush::Null) return;
    // Fills bring their own brush and table; those of the state don't count here.
    document.fill(areaOf(one.rects), paintOf(state, one.brush, one.table));
}

void PageWriter::emit(const DrawState&, const PageCopy& one) {
    if (one.to.empty()) return; // cairo refuses such a picture, and all that follows on the page
    // The fourth byte of the pixels counts as alpha only for blending copies. Plain copies cover
    // their area, whatever this byte contains.
    document.picture(pictureFrom(one.pixels, one.blends), cornersOf(one.to), one.opacity / 255.0);
}

void PageWriter::emit(const DrawState&, const PageLaidPicture& one) {
    const PrintedPicture& picture = one.picture;
    // A photograph is preferred to unpacking, so unpack is called only if there are neither pixels
    // nor a photograph.
    const Pixels pixels = picture.pixels || picture.photograph ? picture.pixels : picture.unpack();
    if (!pixels && !picture.photograph) return;
    PagePicture shown = pixels ? pictureFrom(pixels, !isOpaque(*pixels)) : PagePicture();
    if (!pixels) {
        shown.photograph = picture.photograph;
        // Without pixels, the size has to come from the picture itself.
        shown.width = picture.size.cx;
        shown.height = picture.size.cy;
    }
    shown.isSharp = picture.isSharp;
    document.picture(shown, {picture.upperLeft, picture.upperRight, picture.lowerLeft}, 1);
}

// Letters from other fonts, which replace missing characters, are written as separate texts.
void PageWriter::emit(const DrawState& state, const PageLine& one) {
    const LetterRun run(one.line, one.text, one.start);
    const SizedFont& font = *run.line.font;
    PageText part;
    // Ends the current part but keeps its font, matrix and colour. It must run before these
    // change, since they apply to all letters collected so far, and once more after the loop for
    // the last part.
    const auto write = [&] {
        if (!part.letters.empty()) document.text(part);
        part.letters.clear();
        part.text.clear();
    };
    for (size_t i = 0; i < run.line.places.size(); ++i) {
        const TextLine::Place& place = run.line.places[i];
        // Blank letters can be left out without moving the others, as each letter has its own
        // origin.
        if (place.letter->blank) continue;
        const FontFace& face = *place.letter->face;
        if (part.fontFile != face.path() || part.fontIndex != face.index()) {
            write();
            part.fontFile = face.path();
            part.fontIndex = face.index();
            const double size = font.em(), wide = size * font.unitX() / font.unit(),
                         lean = font.match().slant ? 0.2 : 0;
            const double rightX = wide * font.cosine(), rightY = -wide * font.sine();
            // The first pair is the direction of the baseline, the second points up in the letter.
            // As y grows downwards, up is negative: level text with a size and width of 20 gives
            // {20, 0, 0, -20}, and {20, 0, 4, -20} if it is slanted.
            part.letter = {rightX, rightY, lean * rightX - size * font.sine(), lean * rightY - size * font.cosine()};
            part.thickened = font.match().embolden;
            part.color = state.textColor;
        }
        const std::string text = textForPdf(run.text.substr(place.end - place.bytes, place.bytes));
        // The length is that of the filtered text, not place.bytes. The lengths of all letters
        // must add up to part.text, or letters would be assigned the wrong characters.
        part.letters.push_back({place.letter->glyph, run.origin(i), text.size()});
        part.text += text;
    }
    write();
}

void PageWriter::emit(const PageOperation& operation) {
    // Figures and boxes take their raster mode from rop2. Fills and copies have their own table
    // and must not be dropped here.
    if (operation.state.rop2 == R2_NOP &&
        (std::holds_alternative<PageFigure>(operation.what) || std::holds_alternative<PageBox>(operation.what)))
        return;
    document.clip(clipOf(operation.state));
    std::visit([&](const auto& one) { emit(operation.state, one); }, operation.what);
}

Result<void> PageWriter::write(const std::vector<PageOperation>& operations) {
    const auto& [left, top] = device.offset;
    // The whole sheet in the coordinates of the drawing, whose origin lies at the offset. An
    // offset of 100 and a physical width of 5000 give -100 to 4900.
    const RECT sheet{-left, -top, device.physical.cx - left, device.physical.cy - top};
    const auto reachedBy = [&sheet](const PageOperation& operation) {
        const RECT area = intersection(operation.reach(), sheet);
        return operation.state.clip ? intersection(area, operation.state.clip->box()) : area;
    };
    RECT mixed;
    for (const PageOperation& operation : operations)
        if (const RECT area = operation.readsPage() ? reachedBy(operation) : RECT(); !area.empty())
            mixed = boxAround(mixed, area);
    // This is also the case if operations read the background but lie completely outside the sheet
    // or their clip.
    if (mixed.empty()) {
        for (const PageOperation& operation : operations)
            emit(operation);
        return {};
    }

    const Pixels ground = createPixels({mixed.width(), mixed.height(), 32, true});
    if (!ground) return Error{ENOMEM, "There is not enough memory for the page"};
    std::fill_n(ground->bits, ground->byteCount(), uint8_t(255));
    ContextOptions options;
    // Moves the upper left corner of the mixed area to the first pixel of the raster.
    options.origin = {-mixed.left, -mixed.top};
    RasterSink raster(ground, options);
    for (const PageOperation& operation : operations) {
        // Operations that are emitted as outlines must be drawn here too, because later ones may
        // combine their colours with them.
        operation.drawOn(raster);
        if (!operation.readsPage()) {
            emit(operation);
            continue;
        }
        const RECT area = reachedBy(operation);
        const Pixels part = area.empty() ? nullptr : createPixels({area.width(), area.height(), 32, true});
        if (!part) continue;
        // The area lies within the mixed one, which was built around it, so the offsets can't be
        // negative. The copy is needed because the raster changes with the next operations.
        for (int y = 0; y < part->height; ++y)
            std::copy_n(ground->row(area.top - mixed.top + y) + 4 * ptrdiff_t(area.left - mixed.left),
                        4 * ptrdiff_t(part->width), part->row(y));
        // The raster has already applied the clip. Pixels outside it show what was drawn before,
        // so the piece can be inserted as an opaque rectangle.
        document.clip({});
        document.picture(pictureFrom(part, false), cornersOf(area), 1);
    }
    return {};
}
