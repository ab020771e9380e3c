/*
 * Reads the class of a font from its name, finds the candidate nearest to a name, and converts
 * between classes and the LOGFONTs of Windows. The words for family, weight, width and slant are
 * first cut out of a name, so that the rest can be compared by sound. Matching adds penalties for
 * differences in sound and class. Regular weight is 5 in a class but 400 in a LOGFONT, so both
 * directions of the conversion must treat that pair alike.
 */
#include "graphic_filters/driver_support/font_names.h"

#include <algorithm>
#include <optional>

#include "platform/base/text.h"
#include "platform/graphics/gdi.h"

namespace {
constexpr size_t longestName = 64;
constexpr int mediumWeight = 5, regularWeight = 400; // the defaults, since names of regular fonts don't mention them
using Family = FontClass::Family;

struct Keyword {
    std::string_view text;
    int FontClass::*field;
    int value;
};
constexpr auto family = &FontClass::family, weight = &FontClass::weight, width = &FontClass::width,
               slant = &FontClass::slant;
// The order matters, because a text that is found is usually cut out of the name, and later
// entries overwrite the same field. SEMI-BOLD precedes BOLD: it sets 6 and is cut out, so BOLD
// finds nothing more. SEMI-CONDENSED may follow CONDENSED, since a match behind a hyphen stays in
// the name: the width becomes 3, then 4.
constexpr Keyword keywords[] = {{"MODERN:", family, Family::Modern},
                                {"INSCRIPT:", family, Family::Inscript},
                                {"BLACK:", family, Family::BlackLetter},
                                {"ROMAN:", family, Family::Roman},
                                {"SWISS:", family, Family::Swiss},
                                {"SCRIPT:", family, Family::Script},
                                {"ORNAMENTAL:", family, Family::Ornamental},
                                {"SYMBOL:", family, Family::Symbol},
                                {"HERSHEY:", family, Family::Stroke},
                                {"HERSHEY/", family, Family::Stroke},
                                {"MONOSPACE:", family, Family::Modern},
                                {"SANSERIF:", family, Family::Swiss},
                                {"SANS:", family, Family::Swiss},
                                {"SERIF:", family, Family::Roman},
                                {"DECORATIVE:", family, Family::Ornamental},
                                {"DECOR:", family, Family::Ornamental},
                                {"ORNAM:", family, Family::Ornamental},
                                {"ULTRA-LIGHT", weight, 1},
                                {"EXTRA-LIGHT", weight, 2},
                                {"SEMI-LIGHT", weight, 4},
                                {"LIGHT", weight, 3},
                                {"MEDIUM", weight, 5},
                                {"SEMI-BOLD", weight, 6},
                                {"EXTRA-BOLD", weight, 8},
                                {"ULTRA-BOLD", weight, 9},
                                {"BOLD", weight, 7},
                                {"ULTRALIGHT", weight, 1},
                                {"EXTRALIGHT", weight, 2},
                                {"SEMILIGHT", weight, 4},
                                {"SEMIBOLD", weight, 6},
                                {"EXTRABOLD", weight, 8},
                                {"ULTRABOLD", weight, 9},
                                {"THIN", weight, 1},
                                {"DEMI-BOLD", weight, 6},
                                {"DEMIBOLD", weight, 6},
                                {"DEMI", weight, 6},
                                {"HEAVY", weight, 8},
                                {"BLACK", weight, 8},
                                {"ULTRA-CONDENSED", width, 1},
                                {"EXTRA-CONDENSED", width, 2},
                                {"CONDENSED", width, 3},
                                {"SEMI-CONDENSED", width, 4},
                                {"MEDIUM-EXPANSION", width, 5},
                                {"SEMI-EXPANDED", width, 6},
                                {"EXPANDED", width, 7},
                                {"EXTRA-EXPANDED", width, 8},
                                {"ULTRA-EXPANDED", width, 9},
                                {"ULTRACONDENSED", width, 1},
                                {"EXTRACONDENSED", width, 2},
                                {"SEMICONDENSED", width, 4},
                                {"MEDIUMEXPANSION", width, 5},
                                {"SEMIEXPANDED", width, 6},
                                {"EXTRAEXPANDED", width, 8},
                                {"ULTRAEXPANDED", width, 9},
                                {"UPRIGHT", slant, 1},
                                {"ITALIC", slant, 2},
                                {"OBLIQUE", slant, 2}};

struct FamilyHint {
    std::string_view text;
    Family family;
};
// The first entry that occurs in the name wins. SANS must precede SERIF for "Sans Serif" to be
// Swiss, and MONOTYPE must precede MONO, which it contains.
constexpr FamilyHint hints[] = {{"HERSHEY", Family::Stroke}, {"RMN", Family::Roman},      {"ROMAN", Family::Roman},
                                {"TIMES", Family::Roman},    {"TMS", Family::Roman},      {"SANS", Family::Swiss},
                                {"ARIAL", Family::Swiss},    {"HELV", Family::Swiss},     {"SWISS", Family::Swiss},
                                {"SERIF", Family::Roman},    {"SYMBOL", Family::Symbol},  {"MONOTYPE", Family::Symbol},
                                {"MONO", Family::Modern},    {"COURIER", Family::Modern}, {"MODERN", Family::Modern},
                                {"SCRIPT", Family::Script},  {"ZAPF", Family::Symbol},    {"DING", Family::Symbol},
                                {"SPORT", Family::Symbol},   {"ALMANAC", Family::Symbol}, {"SIGNS", Family::Symbol}};

// Keeps the length, so a position found in the result is also valid in the original text.
std::string upperAscii(std::string text) {
    for (char& letter : text)
        if (letter >= 'a' && letter <= 'z') letter = char(letter - 'a' + 'A');
    return text;
}

// Returns the name in "[Courier]MODERN:", which is between the brackets.
std::optional<std::string> bracketed(std::string_view name) {
    const size_t open = name.find('['), close = name.rfind(']');
    // For "]a[" the length below would wrap around. Empty brackets pass and give an empty name,
    // not nullopt.
    if (open == name.npos || close == name.npos || close < open) return std::nullopt;
    return std::string(name.substr(open + 1, close - open - 1));
}
} // namespace

// Searches `upper` and keeps `left` for the spelling of the name. Each cut must be made in both at
// the same position, or later matches would remove the wrong letters.
FontClass classifyFont(std::string_view name) {
    std::string left(name);
    std::erase(left, '\0'); // from names with two-byte characters
    FontClass font;
    // Taken before keywords are cut out, so a name in brackets keeps its words: "[Helvetica Bold]"
    // gets weight 7 and is still called "Helvetica Bold".
    const auto inner = bracketed(left);
    std::string upper = upperAscii(left);
    for (const Keyword& keyword : keywords) {
        const size_t at = upper.find(keyword.text);
        if (at == upper.npos) continue;
        font.*keyword.field = keyword.value;
        // Behind an underscore or a hyphen the word sets its field but remains part of the name,
        // as in "Arial_Bold".
        if (at > 0 && (upper[at - 1] == '_' || upper[at - 1] == '-')) continue;
        upper.erase(at, keyword.text.size());
        left.erase(at, keyword.text.size());
    }
    // A family given by a keyword takes precedence over the hints: "Modern:Helvetica" stays
    // Modern.
    if (font.family == Family::Unknown) {
        const auto* hint =
            std::ranges::find_if(hints, [&](const auto& each) { return upper.find(each.text) != upper.npos; });
        if (hint != std::end(hints)) font.family = hint->family;
    }
    const std::string whole = inner.value_or(left);
    font.name = trimText(trimText(cutText(whole, longestName), " "), "_");
    if (font.family == Family::Stroke && font.name.empty()) font.name = "SIMPLEX_ROMAN";
    return font;
}

// A lower score is better. Keys have at most 20 characters, so sound costs at most 400. With
// weights and widths from 1 to 9 and slants of 1 or 2, the other differences add at most 48, 40
// and 4. The sum of 492 is below the 600 for a wrong family, so a font of the wanted family beats
// those of other families. Without candidates the index is 0 and the score stays 0x7FFF.
FontMatch bestFont(std::string_view name, std::span<const FontClass> candidates) {
    const FontClass wanted = classifyFont(name);
    const std::string key = soundOf(wanted.name);
    FontMatch best;
    for (size_t i = 0; i < candidates.size() && best.score > 0; ++i) {
        const FontClass& font = candidates[i];
        const std::string other = soundOf(font.name);
        const size_t shorter = std::min(key.size(), other.size());
        const size_t prefix = size_t(std::ranges::mismatch(key, other).in1 - key.begin());
        size_t suffix = 0;
        // Stops at the common beginning, so that no character counts twice: "aa" and "aaa" have a
        // prefix of 2 and a suffix of 0.
        while (prefix + suffix < shorter && key[key.size() - 1 - suffix] == other[other.size() - 1 - suffix])
            ++suffix;
        // Counts what the longer key has between the common beginning and end. "Times New Roman"
        // and "Times Roman" have the keys "tmsnrmn" and "tmsrmn": 7 less 3 less 3 leaves 1, which
        // costs 20.
        int score = 20 * int(std::max(key.size(), other.size()) - prefix - suffix);
        if (wanted.family != Family::Unknown && wanted.family != font.family) score += 600;
        if (wanted.family != Family::Stroke)
            score += 6 * std::abs(wanted.weight - font.weight) + 5 * std::abs(wanted.width - font.width) +
                     4 * std::abs(wanted.slant - font.slant);
        if (score < best.score) best = {i, score};
    }
    return best;
}

LOGFONT realizeFont(const FontClass& font, int decoration) {
    enum : BYTE { Oem = 255, SymbolSet = 2 };
    enum : BYTE { ModernPitch = 48, RomanPitch = 16, SwissPitch = 32, ScriptPitch = 66, DecorativePitch = 82 };
    LOGFONT result;
    // A face name in a LOGFONT has room for 31 characters and the terminating zero.
    result.lfFaceName = cutText(font.name, 31);
    result.lfWeight = font.weight == mediumWeight ? regularWeight : font.weight * 100;
    result.lfItalic = font.slant == 2;
    result.lfUnderline = decoration & 3;
    result.lfStrikeOut = decoration & 12;
    // Leaves the character set alone unless one is given. The Windows stroke fonts Modern and
    // Roman use the OEM set, unlike other fonts of their families, hence the comparison of names
    // below.
    const auto describe = [&](BYTE pitch, bool hasSet = false, BYTE set = 0) {
        result.lfPitchAndFamily = pitch;
        if (hasSet) result.lfCharSet = set;
    };
    switch (font.family) {
    case Family::Modern: describe(ModernPitch, equalNoCase(font.name, "Modern"), Oem); break;
    case Family::Roman: describe(RomanPitch, equalNoCase(font.name, "Roman"), Oem); break;
    case Family::Swiss: describe(SwissPitch); break;
    case Family::Script: describe(ScriptPitch, true, Oem); break;
    case Family::Ornamental: describe(DecorativePitch, true, Oem); break;
    case Family::Symbol: describe(DecorativePitch, true, SymbolSet); break;
    default: break;
    }
    return result;
}

std::vector<FontClass> displayFonts() {
    constexpr size_t most = 64;
    std::vector<FontClass> fonts;
    const HDC screen = CreateInformationDC();
    EnumFontFamilies(screen, {}, [&](const FontFamily& each) {
        // Indexed by bits 4 to 6 of lfPitchAndFamily, which hold the Windows family: 0x12 gives 1,
        // Roman. The mask keeps the index within the eight entries.
        constexpr int families[] = {Family::Swiss,  Family::Roman,      Family::Swiss, Family::Modern,
                                    Family::Script, Family::Ornamental, Family::Swiss, Family::Swiss};
        const LOGFONT& font = each.font;
        // Reverses realizeFont(): 400 becomes 5 and 700 becomes 7. Other weights are rounded down,
        // so 350 becomes 3.
        const int weight = font.lfWeight == regularWeight ? mediumWeight : int(font.lfWeight) / 100;
        fonts.push_back({families[font.lfPitchAndFamily >> 4 & 7], weight, 5, font.lfItalic ? 2 : 1, font.lfFaceName});
        return fonts.size() < most;
    });
    DeleteDC(screen);
    return fonts;
}
