/*
 * Converts between the bytes of symbol fonts and Unicode, and decides which fonts show signs at
 * all. One table serves both directions: symbolText() looks up a sign by its byte, and
 * symbolBytes() searches for the byte of a sign. Fonts outside the table are recognised by their
 * character set alone and have no equivalents here. shareWidths() is independent of this and
 * divides the widths of joined letters.
 */
#include "platform/graphics/metafiles/symbol_text.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/graphics/gdi.h"

namespace {
constexpr BYTE anyCharset = 1;

// The signs of bytes 0x20 to 0xFF; a blank where Unicode has none.
// clang-format off
struct SymbolFont {
    // In lower case, because findFont() compares it with a lowered name.
    std::string_view face;
    bool mayHaveLetters;
    std::u32string_view signs;
};
// The index of a sign is its byte minus 0x20, so the blanks must stay: removing one shifts the
// signs after it. In "symbol", byte 0x61 has index 65, which is α.
constexpr SymbolFont symbolFonts[] = {
    {"symbol", false,
    U" !∀#∃%&∋()∗+,−./0123456789:;<=>?"
    U"≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_"
    U"‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼ "
    U"                                "
    U"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵"
    U"ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓"
    U"◊⟨®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪ ⟩∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭ "},
    {"wingdings", true,
    U" ✏✂✁    ☎✆✉✉          ⌛       ✇✍"
    U"✎✌👌👍👎☜☞☝☟✋☺😐☹💣☠⚐ ✈☼💧❄✝✞ ✠✡☪☯ॐ☸♈♉"
    U"♊♋♌♍♎♏♐♑♒♓&&●❍■□□❑❒⬧⧫◆❖⬥⌧⍓⌘❀✿❝❞ "
    U"⓪①②③④⑤⑥⑦⑧⑨⑩⓿❶❷❸❹❺❻❼❽❾❿        ·•"
    U"▪○  ◉◎ ▪◻ ✦★✶✴✹✵ ⌖⟡⌑ ✪✰🕐🕑🕒🕓🕔🕕🕖🕗🕘"
    U"🕙🕚🕛                  ⌫⌦ ➢   ➲  ←"
    U"→↑↓↖↗↙↘ ➔      ⇦⇨⇧⇩⬄⇳⬀⬁⬃⬂▭▫✗✓☒☑ "},
};
// clang-format on

const SymbolFont* findFont(const std::string& face) {
    const std::string name = lowerText(face);
    const auto* found = std::ranges::find(symbolFonts, name, &SymbolFont::face);
    return found == std::end(symbolFonts) ? nullptr : found;
}
} // namespace

bool hasSigns(const LOGFONT& font) {
    if (font.lfCharSet == symbolCharset) return true;
    const SymbolFont* known = findFont(font.lfFaceName);
    return known && (!known->mayHaveLetters || font.lfCharSet == anyCharset);
}

LOGFONT fontForLetters(LOGFONT font) {
    font.lfCharSet = anyCharset;
    // hasSigns() sees the character set assigned above, so Wingdings is replaced too, whatever set
    // it came with.
    if (hasSigns(font)) font.lfFaceName = "Arial";
    return font;
}

std::string symbolText(HDC dc, const LOGFONT& font, std::u16string_view units) {
    constexpr char16_t privateArea = 0xF000, firstSign = 0x20;
    const SymbolFont* known = findFont(font.lfFaceName);
    std::u16string own, signs;
    for (const char16_t unit : units) {
        // Byte 0x61 becomes U+F061. Control characters and units from 0x100 on, among them those
        // already in the private area, stay as they are.
        own += unit >= firstSign && unit < 0x100 ? char16_t(privateArea + unit) : unit;
        if (unit >= firstSign) signs += own.back();
    }
    if (FontHasCharacters(dc, fromUtf16(signs))) return fromUtf16(own);
    std::string text;
    for (const char16_t unit : own) {
        // For units below the private area, the difference is negative and wraps to a huge number,
        // so they are kept unchanged by the first branch.
        const size_t byte = unit - privateArea;
        if (byte < firstSign || byte > 0xFF)
            appendCodePoint(text, unit);
        else
            appendCodePoint(text, known ? known->signs[byte - firstSign] : char32_t(byte));
    }
    return text;
}

std::string symbolText(HDC dc, const LOGFONT& font, std::string_view bytes) {
    std::u16string units;
    for (const char byte : bytes)
        units += uint8_t(byte);
    return symbolText(dc, font, units);
}

std::string symbolText(const LOGFONT& font, std::string_view bytes) {
    const HDC dc = CreateCompatibleDC(nullptr);
    const HFONT made = CreateFontIndirect(font);
    SelectObject(dc, made);
    std::string text = symbolText(dc, font, bytes);
    // The context goes first, so that the font is no longer selected when it is deleted.
    DeleteDC(dc);
    DeleteObject(made);
    return text;
}

std::optional<std::string> symbolBytes(const LOGFONT& font, std::string_view text) {
    const SymbolFont* known = findFont(font.lfFaceName);
    if (!hasSigns(font)) return std::nullopt;
    std::string bytes;
    for (size_t at = 0; at < text.size();) {
        const char32_t character = nextCodePoint(text, at);
        // A sign that occurs twice, such as ®, yields the lower of its bytes.
        const size_t sign = known ? known->signs.find(character) : std::u32string_view::npos;
        if (character >= 0xF000 && character <= 0xF0FF)
            bytes += char(character - 0xF000);
        else if (sign != std::u32string_view::npos)
            bytes += char(sign + 0x20);
        else
            return std::nullopt;
    }
    return bytes;
}

void shareWidths(HDC dc, std::string_view text, std::vector<int>& advances) {
    if (std::ranges::find(advances, 0) == advances.end()) return;
    std::vector<int> own; // 0 for marks, which stay where they are
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const bool isMark = needsShaping(nextCodePoint(text, at));
        SIZE size{};
        if (!isMark) GetTextExtentPoint(dc, text.substr(start, at - start), &size);
        own.push_back(size.cx);
    }
    if (own.size() != advances.size()) return;
    for (size_t first = 0, end; first < own.size(); first = end) {
        int sum = own[first];
        // A group is a letter and the zero widths after it. A mark ends the group, because its own
        // width is 0.
        for (end = first + 1; end < own.size() && advances[end] == 0 && own[end] > 0; ++end)
            sum += own[end];
        int left = advances[first];
        if (end == first + 1) continue;
        // With own widths 4 and 3, the limit is (4 + 7) / 2 = 5: a width of 5 stays with the first
        // letter, one of 8 is divided.
        if (left <= (own[first] + sum) / 2) continue; // it's the width of one letter; that of the last one is arbitrary
        for (size_t i = first; i < end; ++i) {
            // Dividing what is left by the widths that remain loses nothing to rounding: 8 becomes
            // 8 * 4 / 7 = 4 and then 4 * 3 / 3 = 4.
            advances[i] = int(int64_t(left) * own[i] / sum);
            left -= advances[i];
            sum -= own[i];
        }
    }
}
