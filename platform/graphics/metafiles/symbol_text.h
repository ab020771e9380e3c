// Texts in symbol fonts, whose bytes stand for pictures instead of letters.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/text.h"
#include "platform/graphics/text.h"

constexpr BYTE symbolCharset = 2;

#pragma GCC visibility push(default)

// Many files don't name the character set of symbols. So "Symbol" always counts as a symbol font, "Wingdings" unless
// the character set of letters is named.
bool hasSigns(const LOGFONT& font);
// For text that consists of letters although its font would show symbols.
LOGFONT fontForLetters(LOGFONT font);

// Converts text of a symbol font to Unicode. Each unit is a byte or the byte's character in the private area (from
// U+F000 on). If the font has its symbols in that area, they stay there; otherwise the equivalent letters and symbols
// of Unicode are used.
std::string symbolText(HDC dc, const LOGFONT& font, std::u16string_view units);
std::string symbolText(HDC dc, const LOGFONT& font, std::string_view bytes);
std::string symbolText(const LOGFONT& font, std::string_view bytes);

// The reverse of symbolText(); empty if it isn't a known symbol font, or lacks one of the characters.
std::optional<std::string> symbolBytes(const LOGFONT& font, std::string_view text);

// Some programs store the width of joined letters, such as "fi", with the first one and 0 with the others. This divides
// it among them. The font must be selected.
void shareWidths(HDC dc, std::string_view text, std::vector<int>& advances);

#pragma GCC visibility pop

// Records store a width for each byte; this converts them to one for each character of the text.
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
