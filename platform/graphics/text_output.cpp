// Draws lines of text: the background, the letters, underline and strike-out.
#include <algorithm>
#include <cmath>

#include "platform/geometry/plane.h"
#include "platform/graphics/glyph_outline.h"
#include "platform/graphics/set_text.h"

namespace {
// Presents a single bitmap as a run of one glyph, so that a sink can draw it like any other text.
// It only refers to the bitmap, which must outlive it.
class BigLetter : public TextRun {
public:
    explicit BigLetter(const GlyphBitmap& bitmap)
        : bitmap(bitmap) {}
    size_t count() const override { return 1; }
    GlyphImage image(size_t) const override {
        return {bitmap.left, bitmap.top, bitmap.width, bitmap.height, size_t(bitmap.width), bitmap.coverage.data()};
    }

private:
    const GlyphBitmap& bitmap;
};

// Puts one line on the context's sink or into its path. The position is passed in by value, so
// movePosition can change the context's current position without moving the text.
class TextPainter : SetText {
public:
    TextPainter(Context& context, TextLine line, POINT at)
        : SetText(context, std::move(line), at)
        , context(context) {}

    void paint(std::string_view text);
    void addToPath() const;
    void movePosition() const;

private:
    void fill(const TextBar& bar) const;
    void paintBigLetters() const;

    Context& context;
};

void TextPainter::fill(const TextBar& bar) const {
    const auto brush = std::make_shared<const Brush>(Brush{Brush::Solid, bar.color});
    if (!line.font->turned()) {
        // Rounds halves upwards on both sides of zero, unlike lround: -2.5 becomes -2. Thus a bar
        // keeps its thickness wherever it stands. With start.y at 10, a bar from 3.4 to 4.6 covers
        // the rows from 13 up to, but not including, 15.
        const RECT box{int(std::floor(start.x + 0.5)), int(std::floor(start.y + bar.top + 0.5)),
                       int(std::floor(start.x + line.width + 0.5)), int(std::floor(start.y + bar.bottom + 0.5))};
        context.sink().fill(context.state, std::span(&box, 1), *brush, tableOf(R2_COPYPEN));
        return;
    }
    Contour outline{{}, true};
    // A turned bar isn't a rectangle of pixels, so it is filled as a polygon, shifted by the same
    // half pixel as the letters in addToPath.
    for (const RealPoint& corner : bar.corners)
        outline.points.push_back({toFixed(corner.x - 0.5), toFixed(corner.y - 0.5)});
    // Works on a copy, so that the brush and the raster operation selected in the context stay as
    // they are. Both branches fill with R2_COPYPEN.
    DrawState state = context.state;
    state.brush = {nullptr, brush};
    state.rop2 = R2_COPYPEN;
    Figure figure;
    figure.contours.push_back(std::move(outline));
    context.sink().draw(state, figure, Paint::Inside);
}

// Draws big letters one by one and only their visible part, since a letter may be larger than any screen.
void TextPainter::paintBigLetters() const {
    Region visible = context.sink().visibleArea();
    if (context.state.clip) visible &= *context.state.clip;
    for (const TextLine::Place& place : line.places) {
        const RealPoint at = along(place.left, place.down);
        const GlyphBitmap part = line.font->partOf(*place.letter, at.x, at.y, visible.box());
        // Letters entirely outside the visible box yield no coverage and are skipped.
        if (!part.coverage.empty()) context.sink().text(context.state, BigLetter(part));
    }
}

void TextPainter::paint(std::string_view text) {
    // The order matters: the background would cover the letters if it came later, and the rules
    // are drawn over the letters.
    if (const auto bar = background(context.state)) fill(*bar);
    if (context.sink().pixels() && line.font->isBig()) {
        paintBigLetters();
    } else {
        LetterRun run(line, text, start);
        // Images are only made for sinks with pixels; others get the run without them.
        if (context.sink().pixels()) run.makeImages();
        context.sink().text(context.state, run);
    }
    for (const TextBar& bar : rules(context.state))
        fill(bar);
}

// Adds only the outlines of the letters; background, underline and strike-out don't become part of
// the path.
void TextPainter::addToPath() const {
    for (const TextLine::Place& place : line.places) {
        const RealPoint origin = along(place.left, place.down);
        for (Contour& contour : flatContours(line.font->outline(*place.letter), origin.x - 0.5, origin.y - 0.5))
            context.path->contours.push_back(std::move(contour));
    }
}

void TextPainter::movePosition() const {
    const UINT align = context.state.textAlign;
    // TA_CENTER contains the bit of TA_RIGHT, so it must be compared as a whole and excluded
    // before TA_RIGHT is tested below. Centered text leaves the position alone.
    if (!(align & TA_UPDATECP) || (align & TA_CENTER) == TA_CENTER) return;
    const double way = align & TA_RIGHT ? -line.width : line.width;
    const DeviceScale scale = scaleOf(context);
    // The width is in pixels, the position in logical units: 90 pixels at scale 1.5 move it by 60,
    // or by -60 if aligned to the right. The sine is subtracted because y grows downwards.
    context.state.position.x += int(std::lround(way * line.font->cosine() / scale.x));
    context.state.position.y -= int(std::lround(way * line.font->sine() / scale.y));
}

RECT devicePixels(const Context& context, const RECT& rect) {
    const POINT a = context.state.mapping.toPixel({rect.left, rect.top}),
                b = context.state.mapping.toPixel({rect.right, rect.bottom});
    return boxBetween(a, b);
}
} // namespace

bool ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* rect, std::string_view text, const int* advances) {
    const auto context = contexts().find(dc);
    if (!context) return false;
    // Records the call with its original arguments, before the current position replaces x and y.
    if (Recorder* recorder = context->recorder()) recorder->text({x, y, options, rect, text, advances});

    const POINT at = context->state.textAlign & TA_UPDATECP ? context->state.position : POINT{x, y};
    TextPainter painter(*context, setLine(*context, text, advances), at);
    // While a path is being made, the rectangle is neither filled nor used for clipping.
    if (context->makesPath()) {
        painter.addToPath();
        painter.movePosition();
        return true;
    }
    // Kept to restore it after drawing, since the rectangle clips only this call.
    const auto clip = context->state.clip;
    if (rect && (options & (ETO_OPAQUE | ETO_CLIPPED))) {
        const RECT box = devicePixels(*context, *rect);
        // Filled before the clip is narrowed and independently of the text, so an empty text with
        // ETO_OPAQUE simply fills a rectangle.
        if (options & ETO_OPAQUE)
            context->sink().fill(context->state, std::span(&box, 1), {Brush::Solid, context->state.backgroundColor},
                                 tableOf(R2_COPYPEN));
        if (options & ETO_CLIPPED) {
            Region narrowed(box);
            if (clip) narrowed &= *clip;
            context->setClip(std::make_shared<const Region>(std::move(narrowed)));
        }
    }
    if (!text.empty()) painter.paint(text);
    if (rect && (options & ETO_CLIPPED)) context->setClip(clip);
    painter.movePosition();
    return true;
}

bool TextOut(HDC dc, int x, int y, std::string_view text) { return ExtTextOut(dc, x, y, 0, nullptr, text); }
