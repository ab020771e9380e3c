// Puts lines of text on a context: background, letters, the lines under and through them.
#include <algorithm>
#include <cmath>

#include "platform/graphics/glyph_outline.h"
#include "platform/graphics/letter_run.h"

namespace {
class TextPainter {
public:
    TextPainter(Context& context, TextLine line, POINT at)
        : context(context)
        , line(std::move(line)) {
        place(at);
    }

    void paint(std::string_view text);
    void addToPath() const;
    void movePosition() const;

private:
    void place(POINT at);
    DevicePoint along(double right, double down) const;
    void fillBar(double top, double bottom, COLORREF color) const;

    Context& context;
    TextLine line;
    DevicePoint start;
};

// A point of the line, counted from its start on the baseline and turned with the font.
DevicePoint TextPainter::along(double right, double down) const {
    const SizedFont& font = *line.font;
    return {start.x + right * font.cosine() + down * font.sine(), start.y - right * font.sine() + down * font.cosine()};
}

void TextPainter::place(POINT at) {
    const SizedFont& font = *line.font;
    const UINT align = context.state.textAlign;
    double right = 0, down = 0;
    if ((align & TA_CENTER) == TA_CENTER)
        right = -line.width / 2;
    else if (align & TA_RIGHT)
        right = -line.width;
    if ((align & TA_BASELINE) == TA_BASELINE)
        down = 0;
    else if (align & TA_BOTTOM)
        down = font.ascent() - font.height();
    else
        down = font.ascent();
    const FixedPoint device = context.state.mapping.toDevice(at);
    start = {device.x / 64.0, device.y / 64.0};
    start = along(right, down);
    // Letters are sharpest on a whole baseline.
    if (!font.turned()) start.y = std::floor(start.y + 0.5);
    if (font.onWholePixels()) start.x = std::floor(start.x + 0.5);
}

// From the line's start to its end; top and bottom are pixels below the baseline.
void TextPainter::fillBar(double top, double bottom, COLORREF color) const {
    const auto brush = std::make_shared<const Brush>(Brush{Brush::Solid, color});
    if (!line.font->turned()) {
        const RECT bar{int(std::floor(start.x + 0.5)), int(std::floor(start.y + top + 0.5)),
                       int(std::floor(start.x + line.width + 0.5)), int(std::floor(start.y + bottom + 0.5))};
        context.sink().fill(context.state, std::span(&bar, 1), *brush, tableOf(R2_COPYPEN));
        return;
    }
    Contour outline{{}, true};
    for (const DevicePoint& corner :
         {along(0, top), along(line.width, top), along(line.width, bottom), along(0, bottom)})
        outline.points.push_back({toFixed(corner.x - 0.5), toFixed(corner.y - 0.5)});
    DrawState state = context.state;
    state.brush = {nullptr, brush};
    state.rop2 = R2_COPYPEN;
    Figure figure;
    figure.contours.push_back(std::move(outline));
    context.sink().draw(state, figure, Paint::Inside);
}

void TextPainter::paint(std::string_view text) {
    const SizedFont& font = *line.font;
    const COLORREF color = context.state.textColor;
    if (context.state.backgroundMode == OPAQUE && line.width > 0)
        fillBar(-font.ascent(), font.height() - font.ascent(), context.state.backgroundColor);

    LetterRun run(line, text, start);
    if (context.sink().pixels()) run.makeImages();
    context.sink().text(context.state, run);

    const LOGFONT& request = (context.state.font ? *context.state.font.object : *interfaceFont()).description();
    const FaceMetrics& face = font.metrics();
    const auto rule = [&](double top, double size) {
        const double from = std::round(top * font.unit());
        fillBar(from, from + std::max(std::round(size * font.unit()), 1.0), color);
    };
    if (request.lfUnderline) rule(std::max(face.underlineTop, 0.0), face.underlineSize);
    if (request.lfStrikeOut) rule(-face.strikeOutTop, face.strikeOutSize);
}

void TextPainter::addToPath() const {
    for (const TextLine::Place& place : line.places) {
        const DevicePoint origin = along(place.left, place.down);
        for (Contour& contour : flatContours(line.font->outline(*place.letter), origin.x - 0.5, origin.y - 0.5))
            context.path->contours.push_back(std::move(contour));
    }
}

void TextPainter::movePosition() const {
    const UINT align = context.state.textAlign;
    if (!(align & TA_UPDATECP) || (align & TA_CENTER) == TA_CENTER) return;
    const double way = align & TA_RIGHT ? -line.width : line.width;
    const DeviceScale scale = scaleOf(context);
    context.state.position.x += int(std::lround(way * line.font->cosine() / scale.x));
    context.state.position.y -= int(std::lround(way * line.font->sine() / scale.y));
}

RECT devicePixels(const Context& context, const RECT& rect) {
    const POINT a = context.state.mapping.toPixel({rect.left, rect.top}),
                b = context.state.mapping.toPixel({rect.right, rect.bottom});
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}
} // namespace

bool ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* rect, std::string_view text, const int* advances) {
    const auto context = contexts().find(dc);
    if (!context) return false;
    if (Recorder* recorder = context->recorder()) recorder->text({x, y, options, rect, text, advances});

    const POINT at = context->state.textAlign & TA_UPDATECP ? context->state.position : POINT{x, y};
    TextPainter painter(*context, setLine(*context, text, advances), at);
    if (context->makesPath()) {
        painter.addToPath();
        painter.movePosition();
        return true;
    }
    const auto clip = context->state.clip;
    if (rect && (options & (ETO_OPAQUE | ETO_CLIPPED))) {
        const RECT box = devicePixels(*context, *rect);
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
