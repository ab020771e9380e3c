// Texts of a PageDrawing.
#include "graphic_filters/driver_support/font_names.h"
#include "graphic_filters/import/psimport/page_drawing.h"
#include "platform/base/text.h"

namespace {
struct PlacedGlyph {
    const Glyph* glyph;
    RealPoint at; // in points
};

std::vector<PlacedGlyph> placeGlyphs(const TextEvent& event, const Font& font, const Affine& matrix) {
    std::vector<PlacedGlyph> placed;
    const Spacing& spacing = event.spacing;
    RealPoint at{event.matrix.x, event.matrix.y};
    const size_t bytes = font.type == 0 ? 2 : 1;
    size_t nextMove = 0;
    const auto move = [&] { return nextMove < spacing.moves.size() ? spacing.moves[nextMove++] : 0; };
    for (size_t i = 0; i + bytes <= event.codes.size(); i += bytes) {
        const int code = bytes == 2 ? event.codes[i] << 8 | event.codes[i + 1] : event.codes[i];
        const auto found = font.glyphs.find(code);
        const Glyph* glyph = found == font.glyphs.end() ? nullptr : &found->second;
        if (glyph) placed.push_back({glyph, at});
        RealPoint step;
        if (spacing.which) {
            const double x = spacing.which & 1 ? move() : 0;
            step = spacing.units.vector(x, spacing.which & 2 ? move() : 0);
        } else {
            const bool isMeant = code == spacing.character;
            const RealPoint advance = glyph ? matrix.vector(glyph->advance.x, glyph->advance.y) : RealPoint{};
            const RealPoint extra = spacing.units.vector(spacing.x + (isMeant ? spacing.characterX : 0),
                                                         spacing.y + (isMeant ? spacing.characterY : 0));
            step = {advance.x + extra.x, advance.y + extra.y};
        }
        at = {at.x + step.x, at.y + step.y};
    }
    placed.push_back({nullptr, at});
    return placed;
}

// A line of text that a font of the system can set: upright letters along a straight line.
struct TextLine {
    TextPiece piece;
    double size = 0, expansion = 1;
    RealPoint along, up;
};

std::optional<TextLine> lineOf(const std::vector<PlacedGlyph>& glyphs, const Affine& matrix, const Affine& toPicture) {
    constexpr double em = 1000, tolerance = 0.01;
    const Affine whole = matrix.then(toPicture);
    const RealPoint along = whole.vector(1, 0), up = whole.vector(0, 1);
    const double width = std::hypot(along.x, along.y), height = std::hypot(up.x, up.y);
    const double product = along.x * up.x + along.y * up.y;
    if (!(whole.area() > 0) || std::abs(product) > tolerance * width * height) return std::nullopt;
    TextLine line{.size = height * em, .expansion = std::round(width / height * 500) / 500, .along = along, .up = up};
    line.piece.at = toPicture(glyphs.front().at);
    for (size_t i = 0; i + 1 < glyphs.size(); ++i) {
        const int character = glyphs[i].glyph->character;
        if (character < ' ') return std::nullopt;
        appendCodePoint(line.piece.text, char32_t(character));
        const RealPoint from = toPicture(glyphs[i].at), to = toPicture(glyphs[i + 1].at);
        const double dx = to.x - from.x, dy = to.y - from.y;
        if (std::abs(along.x * dy - along.y * dx) > tolerance * width * line.size) return std::nullopt;
        line.piece.advances.push_back((along.x * dx + along.y * dy) / width);
    }
    return line;
}
} // namespace

void PageDrawing::drawText(const TextEvent& event, const Place& place) {
    const Font& font = tables->fonts.at(event.font);
    const double unit = 1 / font.units;
    Affine matrix = Affine{unit, 0, 0, unit, 0, 0}.then(event.matrix);
    matrix.x = matrix.y = 0;
    const std::vector<PlacedGlyph> glyphs = placeGlyphs(event, font, matrix);
    if (glyphs.size() < 2) return;
    const Ink& ink = place.ink ? *place.ink : event.ink;

    // One shape of all outlines; what else there is paints itself.
    FillEvent shape{{}, false, event.clip, ink};
    for (const auto& [glyph, at] : glyphs) {
        if (!glyph) continue;
        Affine letter = matrix;
        letter.x = at.x;
        letter.y = at.y;
        if (glyph->cell) {
            Place inside = place;
            if (auto areas = clipsOf(event.clip, place)) inside.clips = std::move(*areas);
            drawCell(*glyph->cell, letter.then(place.matrix), ink, inside);
        } else {
            shape.path.add(glyph->outline, letter);
        }
    }
    if (shape.path.isEmpty()) return;
    if (font.strokeWidth > 0)
        return drawStroke({.path = std::move(shape.path),
                           .clip = event.clip,
                           .width = font.strokeWidth * font.units,
                           .pen = matrix,
                           .ink = ink},
                          place);
    const auto listed = font.isLatin && !ink.pattern ? fonts.find(font.name) : std::nullopt;
    const auto line = listed ? lineOf(glyphs, matrix, place.matrix) : std::nullopt;
    if (!line) return drawFill(shape, place);
    if (!useClips(event.clip, place, shape.path.bounds().under(place.matrix))) return;
    perform(Element::TextColor, ink.color);
    perform(Element::TextFontIndex, *listed + 1);
    perform(Element::CharacterExpansion, line->expansion);
    perform(Element::CharacterHeight, line->size * capitalHeight);
    perform(Element::CharacterOrientation, Points{line->up, line->along});
    perform(Element::Text, line->piece);
}
