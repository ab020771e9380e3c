/*
 * Both directions walk the text once, copy ASCII directly and leave longer sequences to the code
 * point helpers. They share the bounds below, so DC80 to DCFF stands for a raw byte both ways.
 */
#include "photo_browser/publishing/script/engine/texts.h"

#include "platform/base/text.h"

namespace {
constexpr char16_t highSurrogate = 0xD800, lowSurrogate = 0xDC00, behindSurrogates = 0xE000;
constexpr char16_t behindAscii = 0x80;
constexpr char32_t replacement = 0xFFFD, firstWide = 0x10000;

bool isBetween(char32_t unit, char32_t first, char32_t behind) { return unit >= first && unit < behind; }
} // namespace

std::u16string scriptText(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        if (uint8_t(text[at]) < behindAscii) {
            units += char16_t(text[at++]);
            continue;
        }
        const size_t start = at;
        const char32_t code = nextCodePoint(text, at);
        // A genuine U+FFFD takes three bytes in UTF-8, so one that used up a single byte marks an
        // invalid byte: E9 becomes DCE9.
        if (code == replacement && at == start + 1) {
            units += char16_t(lowSurrogate + uint8_t(text[start]));
        } else if (code < firstWide) {
            units += char16_t(code);
        } else {
            // U+1F600 less 0x10000 is 0xF600, whose upper bits 0x3D give D83D and whose lower ten
            // bits 0x200 give DE00.
            units += char16_t(highSurrogate + ((code - firstWide) >> 10));
            units += char16_t(lowSurrogate + ((code - firstWide) & 0x3FF));
        }
    }
    return units;
}

std::string nativeText(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (size_t at = 0; at < units.size(); ++at) {
        const char32_t unit = units[at];
        if (unit < behindAscii) {
            text += char(unit);
            continue;
        }
        const bool paired = isBetween(unit, highSurrogate, lowSurrogate) && at + 1 < units.size() &&
                            isBetween(units[at + 1], lowSurrogate, behindSurrogates);
        // Pairs come first, so their second half isn't taken for a raw byte. A lone DCE9 gives E9
        // again; other lone surrogates become U+FFFD.
        if (paired)
            appendCodePoint(text, firstWide + ((unit - highSurrogate) << 10) + (units[++at] - lowSurrogate));
        else if (isBetween(unit, lowSurrogate + 0x80, lowSurrogate + 0x100))
            text += char(unit - lowSurrogate);
        else
            appendCodePoint(text, isBetween(unit, highSurrogate, behindSurrogates) ? replacement : unit);
    }
    return text;
}
