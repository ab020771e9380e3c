// The texts of PageDrawing.
#include "graphic_filters/driver_support/font_names.h"
#include "graphic_filters/import/psimport/page_drawing.h"
#include "platform/base/text.h"

namespace {
// A line of text that can be set in a system font: upright letters along a straight line.
struct TextLine {
    // Both axes are the steps of one glyph unit in the picture, so their lengths hold the scale as
    // well as the direction.
    TextPiece piece;
    double size = 0, expansion = 1;
    RealPoint along, up;
};

// Splits ligatures into letters, so that texts can be searched and edited. In them, an "f" is slightly wider than the
// other letters.
void addCharacter(TextPiece& piece, char32_t character, double advance) {
    constexpr char32_t firstLigature = 0xFB00;
    constexpr std::string_view ligatures[] = {"ff", "fi", "fl", "ffi", "ffl"};
    const size_t index = character - firstLigature;
    if (character < firstLigature || index >= std::size(ligatures)) {
        appendCodePoint(piece.text, character);
        piece.advances.push_back(advance);
        return;
    }
    // The weights share out the advance, so the letters together stay as wide as the ligature: for
    // "ffi" with an advance of 17 they get 6, 6 and 5.
    const auto weightOf = [](char letter) { return letter == 'f' ? 6 : 5; };
    int all = 0;
    for (const char letter : ligatures[index])
        all += weightOf(letter);
    for (const char letter : ligatures[index]) {
        piece.text += letter;
        piece.advances.push_back(advance * weightOf(letter) / all);
    }
}

// Gives nothing if the glyphs can't be set as a plain line; drawText then draws their outlines
// instead. The event must have at least one glyph.
std::optional<TextLine> lineOf(const TextEvent& event, const Matrix& toPicture) {
    constexpr double em = 1000, tolerance = 0.01;
    const Matrix whole = event.matrix.then(toPicture);
    const RealPoint along = whole.way({1, 0}), up = whole.way({0, 1});
    const double width = std::hypot(along.x, along.y), height = std::hypot(up.x, up.y);
    const double product = along.x * up.x + along.y * up.y;
    // The negated comparison also refuses an area of NaN. The product divided by both lengths is
    // the cosine between the axes, so they may miss a right angle by about half a degree.
    if (!(whole.area() > 0) || std::abs(product) > tolerance * width * height) return std::nullopt;
    // The expansion is rounded to steps of 0.002, so a ratio of 0.8013 becomes 0.802.
    TextLine line{.size = height * em, .expansion = std::round(width / height * 500) / 500, .along = along, .up = up};
    RealPoint from = toPicture(event.glyphs.front().at);
    line.piece.at = from;
    for (size_t i = 0; i < event.glyphs.size(); ++i) {
        const int character = event.glyphs[i].glyph->character;
        if (character < ' ') return std::nullopt;
        // Advances are measured between the places of neighbouring glyphs, so they include any
        // extra spacing; the last one reaches to the end of the event.
        const RealPoint to = toPicture(i + 1 < event.glyphs.size() ? event.glyphs[i + 1].at : event.end);
        const double dx = to.x - from.x, dy = to.y - from.y;
        // The cross product divided by the width is how far the next glyph leaves the line; up to
        // 1% of the size is accepted.
        if (std::abs(along.x * dy - along.y * dx) > tolerance * width * line.size) return std::nullopt;
        addCharacter(line.piece, char32_t(character), (along.x * dx + along.y * dy) / width);
        from = to;
    }
    return line;
}

Matrix movedTo(const Matrix& matrix, const RealPoint& at) {
    return {matrix.m11, matrix.m12, matrix.m21, matrix.m22, at.x, at.y};
}
} // namespace

void PageDrawing::drawText(const TextEvent& event, const Place& place) {
    const Font& font = *event.font;
    const Ink& ink = place.ink ? *place.ink : event.ink;
    // Patterns, stroked letters and fonts that aren't Latin skip the search and go to the outlines
    // below.
    const auto listed = font.isLatin && !ink.pattern && font.strokeWidth == 0 ? fonts.find(event) : std::nullopt;
    if (const auto line = listed ? lineOf(event, place.matrix) : std::nullopt) {
        RealBox area;
        for (const auto& [glyph, at] : event.glyphs)
            if (!glyph->bounds.isEmpty()) area.add(movedTo(event.matrix, at).then(place.matrix).around(glyph->bounds));
        if (!useClips(event.clip, place, area)) return;
        perform(Element::TextColor, ink.color);
        perform(Element::TextFontIndex, *listed + 1);
        perform(Element::CharacterExpansion, line->expansion);
        perform(Element::CharacterHeight, line->size * capitalHeight);
        perform(Element::CharacterOrientation, Points{line->up, line->along});
        perform(Element::Text, line->piece);
        return;
    }

    // All outlines are filled as one shape; glyphs that are cells are drawn one by one.
    FillEvent shape{{}, false, event.clip, ink};
    for (const auto& [glyph, at] : event.glyphs) {
        if (glyph->cell) {
            Place inside = place;
            if (auto areas = clipsOf(event.clip, place)) inside.clips = std::move(*areas);
            drawCell(*glyph->cell, movedTo(event.matrix, at).then(place.matrix), ink, inside);
        } else {
            // The path stays in the event's coordinates, because drawFill and drawStroke get the
            // place too; cells above need the complete matrix.
            shape.path.add(glyph->outline, movedTo(event.matrix, at));
        }
    }
    if (shape.path.isEmpty()) return;
    if (font.strokeWidth == 0) return drawFill(shape, place);
    drawStroke(
        {.path = std::move(shape.path), .clip = event.clip, .width = font.strokeWidth, .pen = event.matrix, .ink = ink},
        place);
}
