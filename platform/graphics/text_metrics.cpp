// Queries about the selected font and the size of texts, in logical units.
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/base/numbers.h"
#include "platform/graphics/font_kerning.h"
#include "platform/graphics/text_line.h"

// Converts from the units of the face to device pixels with the font's unit, then to logical units
// by dividing by the scale. The two axes are converted separately, because their scales may
// differ.
static TEXTMETRIC metricsOf(const SizedFont& font, const LOGFONT& request, DeviceScale scale) {
    enum : BYTE { Vector = 2, TrueType = 4, VariablePitch = 1 };
    const FaceMetrics& face = font.metrics();
    const auto high = [&](double units) { return roundHalfAway(units * font.unit() / scale.y); };
    const auto wide = [&](double units) { return roundHalfAway(units * font.unitX() / scale.x); };
    TEXTMETRIC metrics;
    metrics.tmHeight = high(face.ascent + face.descent);
    metrics.tmAscent = high(face.ascent);
    // Taken as a difference, so that ascent and descent always add up to the height. With 10.4 and
    // 2.4, the height is 13 and the ascent 10, so the descent becomes 3, although 2.4 alone would
    // round to 2.
    metrics.tmDescent = metrics.tmHeight - metrics.tmAscent;
    metrics.tmInternalLeading = std::max(metrics.tmHeight - high(face.unitsPerEm), 0);
    metrics.tmExternalLeading = high(face.externalLeading);
    metrics.tmAveCharWidth = wide(face.averageWidth);
    metrics.tmMaxCharWidth = wide(face.widestAdvance);
    // A face that is emboldened or slanted artificially reports the look of the result, not that
    // of its file.
    metrics.tmWeight = font.match().embolden ? 700 : face.weight;
    metrics.tmItalic = face.italic || font.match().slant;
    metrics.tmUnderlined = request.lfUnderline;
    metrics.tmStruckOut = request.lfStrikeOut;
    metrics.tmFirstChar = face.firstCharacter;
    metrics.tmLastChar = face.lastCharacter;
    metrics.tmDefaultChar = 0xFFFD;
    metrics.tmPitchAndFamily = BYTE(face.family | Vector | TrueType | (face.fixedPitch ? 0 : VariablePitch));
    constexpr BYTE anyCharset = 1, symbolCharset = 2;
    // A symbol face overrides the requested character set. A request for any set is answered with
    // 0, since the result has to name a definite one.
    metrics.tmCharSet = face.symbol ? symbolCharset : request.lfCharSet == anyCharset ? BYTE(0) : request.lfCharSet;
    return metrics;
}

TEXTMETRIC metricsOf(const LOGFONT& font) { return metricsOf(*SizedFont::find(font, {}), font, {}); }

bool GetTextMetrics(HDC dc, TEXTMETRIC* metrics) {
    const auto context = contexts().find(dc);
    if (!context || !metrics) return false;
    // May be null if no font is selected. The description then comes from the interface font, the
    // same fallback as in fontOf, so that request and font belong together.
    const auto& font = context->state.font;
    *metrics =
        metricsOf(*fontOf(*context), font ? font->description() : interfaceFont()->description(), scaleOf(*context));
    return true;
}

// The height depends on the face alone, so an empty text has width 0 but still the full height of
// a line.
static SIZE logicalSize(const Context& context, const SizedFont& font, double width) {
    const DeviceScale scale = scaleOf(context);
    const FaceMetrics& face = font.metrics();
    return {roundHalfAway(width / scale.x), roundHalfAway((face.ascent + face.descent) * font.unit() / scale.y)};
}

bool GetTextExtentPoint(HDC dc, std::string_view text, SIZE* size) {
    const auto context = contexts().find(dc);
    if (!context || !size) return false;
    const TextLine line = setLine(*context, text);
    *size = logicalSize(*context, *line.font, line.width);
    return true;
}

bool GetTextExtentExPoint(HDC dc, std::string_view text, int maxWidth, size_t* fits, std::vector<int>* widths,
                          SIZE* size) {
    const auto context = contexts().find(dc);
    if (!context) return false;
    const double scale = scaleOf(*context).x;
    // Sizes and widths need the whole line. If only the fitting part is wanted, the layout may
    // stop early, but one unit later than maxWidth: for 100 units at scale 1.5 it stops beyond
    // 151.5 pixels. A reach of 100.4 units still rounds to 100 and fits, while everything beyond
    // 101 surely doesn't.
    const TextLine line = setLine(*context, text, nullptr, widths || size ? 1e12 : (maxWidth + 1.0) * scale);
    if (fits) *fits = 0;
    if (widths) widths->clear();
    for (size_t i = 0; i < line.count(); ++i) {
        const TextLine::Character character = line.character(i);
        const int width = roundHalfAway(character.reach / scale);
        // Uses the reach in the order of the text, not the position on the line, so it also works
        // for text from right to left. Characters of one cluster share their reach, so they fit
        // together or not at all.
        if (fits && width <= maxWidth) *fits = character.end;
        if (widths) widths->push_back(width);
    }
    if (size) *size = logicalSize(*context, *line.font, line.width);
    return true;
}

// Writes one entry for each character from first to last, both included; the caller provides room
// for last - first + 1 entries.
bool GetCharABCWidths(HDC dc, uint32_t first, uint32_t last, ABC* widths) {
    const auto context = contexts().find(dc);
    if (!context || !widths || last < first) return false;
    const auto font = fontOf(*context);
    const double scale = scaleOf(*context).x;
    auto held = font->hold();
    // Counts in 64 bits, since a 32-bit counter would wrap around and never end if last is the
    // highest value.
    for (uint64_t character = first; character <= last; ++character) {
        const SizedFont::Letter& letter = font->letter(uint32_t(character));
        const GlyphShape shape = letter.blank ? GlyphShape{} : letter.face->shapeOf(letter.glyph);
        const auto [least, most] =
            std::ranges::minmax_element(shape.points, {}, [](const FT_Vector& point) { return point.x; });
        // Without points, the two iterators above are the end of the range and must not be
        // dereferenced. Such a letter gets its whole advance as abcB and 0 for the others.
        const bool empty = shape.points.empty();
        // Pixels per unit of the shape, derived from the two advances. The lower bound of 1 avoids
        // a division by zero for shapes without an advance.
        const double unit = empty ? 0 : letter.advance / std::max(shape.advance, 1.0);
        const int advance = roundHalfAway(letter.advance / scale);
        ABC& width = *widths++;
        // The left edge is rounded down and the right one up, so that the box encloses the letter.
        // With edges at -0.4 and 8.2 and an advance of 10, abcA is -1, the right edge 9, abcB 10
        // and abcC 1; together they give the advance again.
        width.abcA = empty ? 0 : cut(std::floor(double(least->x) * unit / scale));
        const int right = empty ? advance : cut(std::ceil(double(most->x) * unit / scale));
        width.abcB = UINT(std::max(right - width.abcA, 0));
        width.abcC = advance - width.abcA - int(width.abcB);
    }
    return true;
}

std::vector<KERNINGPAIR> GetKerningPairs(HDC dc) {
    const auto context = contexts().find(dc);
    if (!context) return {};
    const auto font = fontOf(*context);
    std::vector<KERNINGPAIR> pairs;
    if (!font->match().face) return pairs;
    for (const KerningPair& pair : kerningOf(*font->match().face))
        if (const int amount = roundHalfAway(pair.units * font->unitX() / scaleOf(*context).x))
            pairs.push_back({pair.first, pair.second, amount});
    return pairs;
}

int SetTextCharacterExtra(HDC dc, int extra) {
    const auto context = contexts().find(dc);
    if (!context) return 0;
    context->record(DrawCall::SetTextCharacterExtra, {extra});
    // Returns the previous value, so that callers can restore it; 0 may also mean that the context
    // doesn't exist.
    return std::exchange(context->state.characterExtra, extra);
}

UINT SetTextAlign(HDC dc, UINT align) {
    const auto context = contexts().find(dc);
    if (!context) return 0;
    context->record(DrawCall::SetTextAlign, {int(align)});
    return std::exchange(context->state.textAlign, align);
}
