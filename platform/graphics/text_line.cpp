/*
 * Lays out a text as one line in a context's font, at device scale. Letters are placed one after
 * another for as long as the characters are simple; the first one that needs shaping hands the
 * whole text to shapeLine, which starts the line again. The font is held during all of this, and
 * the finished line shares ownership of the letters that its places point to.
 */
#include "platform/graphics/text_line.h"

#include <algorithm>
#include <cmath>

#include "platform/base/text.h"
#include "platform/graphics/text_shaping.h"

DeviceScale scaleOf(const Context& context) {
    // Callers divide by these scales, so 0 and non-finite values become 1, and a mirrored axis
    // counts by its size: -2 gives 2.
    const auto usable = [](double scale) { return scale == 0 || !std::isfinite(scale) ? 1 : std::abs(scale); };
    return {usable(context.state.mapping.scaleX()), usable(context.state.mapping.scaleY())};
}

std::shared_ptr<SizedFont> fontOf(const Context& context) {
    const DeviceScale scale = scaleOf(context);
    return context.state.font ? context.state.font->at(scale) : interfaceFont()->at(scale);
}

// Shaping needs whole texts. If the line ends at a given width, a small part of a long text is enough.
static void shapeUpTo(TextLine& line, std::string_view text, const TextSpacing& spacing, double stopAfter) {
    constexpr double bytesForAnEm = 16;
    // At 12 pixels per em and a limit of 120 pixels, this is 64 + 16 * 120 / 12 = 224 bytes.
    const double enough = 64 + bytesForAnEm * std::max(stopAfter, 0.0) / line.font->em();
    const std::string_view start = enough < double(text.size()) ? cutText(text, size_t(enough)) : text;
    shapeLine(line, start, spacing);
    // The guess was too short if the shaped start doesn't exceed the limit, so everything is
    // shaped again.
    if (start.size() < text.size() && line.width <= stopAfter) shapeLine(line, text, spacing);
}

TextLine setLine(const Context& context, std::string_view text, const int* advances, double stopAfter) {
    TextLine line;
    line.font = fontOf(context);
    line.places.reserve(text.size());
    const double scale = scaleOf(context).x;
    double extra = context.state.characterExtra * scale;
    if (line.font->onWholePixels()) extra = std::round(extra);
    const auto held = line.font->hold();
    line.letters = held.letters;
    for (size_t at = 0; at < text.size() && line.width <= stopAfter;) {
        const size_t start = at;
        const char32_t character = nextCodePoint(text, at);
        if (needsShaping(character)) {
            shapeUpTo(line, text, {advances, scale, extra}, stopAfter);
            break;
        }
        SizedFont::Letter& letter = line.font->letter(character);
        // Each character has added exactly one place so far, so the number of places is also the
        // index of the character. Given advances replace the extra spacing too.
        const double advance = advances ? advances[line.places.size()] * scale : letter.advance + extra;
        line.places.push_back({&letter, at, line.width, 0, uint32_t(at - start)});
        line.width += advance;
    }
    return line;
}
