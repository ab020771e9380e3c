// Outlines and coverage of single glyphs, for callers that draw them themselves.
#include <algorithm>
#include <cmath>

#include "platform/base/text.h"
#include "platform/graphics/glyph_outline.h"
#include "platform/graphics/text_clusters.h"
#include "platform/graphics/text_line.h"
#include "platform/graphics/text_shaping.h"

// `bitmap.top` counts downwards from the baseline and the metrics count upwards, hence the changed
// sign. The advance follows the slope of the text: 10 pixels with a cosine of 0.8 and a sine of
// 0.6 give increments of 8 and 6.
static void fillMetrics(const SizedFont& font, const SizedFont::Letter& letter, const GlyphBitmap& bitmap,
                        GLYPHMETRICS* metrics) {
    if (!metrics) return;
    metrics->gmBlackBoxX = UINT(bitmap.width);
    metrics->gmBlackBoxY = UINT(bitmap.height);
    metrics->gmptGlyphOrigin = {bitmap.left, -bitmap.top};
    metrics->gmCellIncX = int(std::lround(letter.advance * font.cosine()));
    metrics->gmCellIncY = int(std::lround(letter.advance * font.sine()));
}

// Either output may be null; without `coverage` only the metrics are filled.
bool GetGlyphCoverage(HDC dc, uint32_t character, GLYPHMETRICS* metrics, std::vector<uint8_t>* coverage) {
    const auto context = contexts().find(dc);
    if (!context) return false;
    const auto font = fontOf(*context);
    const auto held = font->hold();
    SizedFont::Letter& letter = font->letter(character);
    const GlyphBitmap& bitmap = font->bitmap(letter, 0, 0);
    fillMetrics(*font, letter, bitmap, metrics);
    if (!coverage) return true;
    // Rows are padded to a multiple of four bytes: a width of 5 takes 8. The padding stays 0.
    const size_t rowBytes = size_t(bitmap.width + 3) / 4 * 4;
    coverage->assign(rowBytes * size_t(bitmap.height), 0);
    for (size_t y = 0; y < size_t(bitmap.height); ++y)
        for (size_t x = 0; x < size_t(bitmap.width); ++x)
            (*coverage)[y * rowBytes + x] = uint8_t((bitmap.coverage[y * size_t(bitmap.width) + x] * 64 + 127) / 255);
    return true;
}

bool GetGlyphOutline(HDC dc, uint32_t character, GLYPHMETRICS* metrics, Outline* outline) {
    const auto context = contexts().find(dc);
    if (!context) return false;
    const auto font = fontOf(*context);
    const auto held = font->hold();
    SizedFont::Letter& letter = font->letter(character);
    const GlyphShape shape = font->outline(letter);
    if (metrics) {
        // Measures the outline instead of a bitmap. Control points count too, so the box may be
        // larger than the visible curve.
        GlyphBitmap box;
        if (!shape.points.empty()) {
            const auto [left, right] = std::ranges::minmax(shape.points, {}, &FT_Vector::x);
            const auto [bottom, top] = std::ranges::minmax(shape.points, {}, &FT_Vector::y);
            // Lower edges are rounded down and upper ones up, to cover whole pixels: x from -10 to
            // 70 in 1/64 pixel gives left = -1 and width = 3. For y from -20 to 130, top is -3 and
            // height 4.
            box.left = int(left.x >> 6);
            box.width = int((right.x + 63) >> 6) - box.left;
            box.top = -int((top.y + 63) >> 6);
            box.height = -int(bottom.y >> 6) - box.top;
        }
        fillMetrics(*font, letter, box, metrics);
    }
    if (outline) *outline = outlineOf(shape);
    return true;
}

std::vector<Outline> GetTextOutlines(HDC dc, std::string_view text, const int* advances) {
    std::vector<Outline> glyphs;
    const auto context = contexts().find(dc);
    if (!context) return glyphs;
    const TextLine line = setLine(*context, text, advances);
    const auto held = line.font->hold();
    for (const TextLine::Place& place : line.places) {
        Outline glyph = outlineOf(line.font->outline(*place.letter));
        // Blank glyphs are left out, so positions in the result don't match those in the text.
        if (glyph.isEmpty()) continue;
        for (RealPoint& point : glyph.points)
            point = {point.x + place.left, point.y - place.down};
        glyphs.push_back(std::move(glyph));
    }
    return glyphs;
}

// Returns one outline for each cluster, in order; a cluster without visible glyphs keeps an empty
// one. Each is placed relative to the left of its cluster's last character.
std::vector<Outline> GetClusterOutlines(HDC dc, std::string_view text) {
    std::vector<Outline> clusters;
    const auto context = contexts().find(dc);
    if (!context) return clusters;
    const TextLine line = setLine(*context, text);
    std::vector<TextLine::Character> last; // of each cluster
    for (size_t i = 0; i < line.count(); ++i)
        if (const TextLine::Character character = line.character(i); character.continues)
            last.back() = character;
        else
            last.push_back(character);
    clusters.resize(last.size());
    const auto held = line.font->hold();
    for (const TextLine::Place& place : line.places) {
        // Finds the first cluster that ends at or after the glyph's end: with ends 1, 4 and 6, a
        // glyph ending at 3 belongs to the second. This needs `last` sorted by `end`, and no glyph
        // may end after the last cluster.
        const auto shown = std::ranges::lower_bound(last, place.end, {}, &TextLine::Character::end);
        clusters[size_t(shown - last.begin())].add(outlineOf(line.font->outline(*place.letter)),
                                                   {1, 0, 0, 1, place.left - shown->left, -place.down});
    }
    return clusters;
}

bool IsShapedText(std::string_view text) {
    // nextCodePoint moves `at` forward, so the loop has no step of its own.
    for (size_t at = 0; at < text.size();)
        if (needsShaping(nextCodePoint(text, at))) return true;
    return false;
}

// Glyph 0 stands for a missing character. Empty text gives true if there is a face; without a
// context or face the result is false.
bool FontHasCharacters(HDC dc, std::string_view text) {
    const auto context = contexts().find(dc);
    const FontFace* face = context ? fontOf(*context)->match().face : nullptr;
    for (size_t at = 0; face && at < text.size();)
        if (face->glyphOf(nextCodePoint(text, at)) == 0) return false;
    return face != nullptr;
}
