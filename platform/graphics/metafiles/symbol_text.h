// Texts in symbol fonts: their bytes name pictures, not letters.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/text.h"
#include "platform/graphics/text.h"

constexpr BYTE symbolCharset = 2;

#pragma GCC visibility push(default)

// Many files don't name the character set for signs: "Symbol" never has letters, "Wingdings" only when theirs is named.
bool hasSigns(const LOGFONT& font);
// For letters in such a font, which would be taken for signs.
LOGFONT fontForLetters(LOGFONT font);

// Each unit is a byte, also as a character of the private area (U+F000 and up). A font that has its signs there keeps
// them; else the letters and signs of Unicode take their place.
std::string symbolText(HDC dc, const LOGFONT& font, std::u16string_view units);
std::string symbolText(HDC dc, const LOGFONT& font, std::string_view bytes);
std::string symbolText(const LOGFONT& font, std::string_view bytes);

// Back again; nothing when the font isn't known for its signs or has others.
std::optional<std::string> symbolBytes(const LOGFONT& font, std::string_view text);

#pragma GCC visibility pop

// Records tell a width for each byte; here it is one for each character of the text.
template <typename Next>
auto joinedAdvances(std::string_view text, UINT codePage, const Next& next) {
    std::vector<decltype(next())> advances;
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const bool isPlain = nextCodePoint(text, at) < 0x80;
        auto width = next();
        if (!isPlain && fromUtf8(text.substr(start, at - start), codePage).size() > 1) width += next();
        advances.push_back(width);
    }
    return advances;
}
