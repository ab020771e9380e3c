/*
 * Collects the fonts of a picture as a list of names and measures texts in them. add() and
 * placeOf() build the name in the same way, so fonts that differ only in size, for example, share
 * a place. has() and widthsOf() take such a place and select its font into the one screen context
 * they share, which is why both select it anew on every call.
 */
#include "graphic_filters/import/wmfimport/font_use.h"

#include <algorithm>

#include "graphic_filters/driver_support/font_names.h"
#include "platform/graphics/metafiles/symbol_text.h"

namespace {
constexpr size_t mostFonts = 32;
constexpr int measuringEm = 1000;

// Programs often change only the name of a font, so that Courier may be marked as a font with serifs.
bool contradicts(const std::string& face, size_t family) {
    // These numbers are positions in the list of families in nameOf(). Courier marked as roman is
    // classified as Modern, for instance, and then gets no prefix.
    constexpr size_t roman = 1, swiss = 2;
    const int named = classifyFont(face).family;
    return (family == roman && (named == FontClass::Swiss || named == FontClass::Modern)) ||
           (family == swiss && (named == FontClass::Roman || named == FontClass::Modern));
}
} // namespace

std::string FontUse::nameOf(const LOGFONT& font) {
    constexpr const char* families[] = {"", "Roman:", "Swiss:", "Modern:", "Script:", "Ornamental:"};
    // The upper four bits hold the family and the lower ones the pitch: 0x22 gives 2, or "Swiss:".
    // With 0 the program left it open, and the installed font decides.
    size_t family = size_t(font.lfPitchAndFamily >> 4);
    if (family == 0) family = familyOf(font.lfFaceName);
    const bool isTold = family < std::size(families) && !contradicts(font.lfFaceName, family);
    std::string name = isTold ? families[family] : "";
    name += font.lfFaceName.empty() ? "Helvetica" : font.lfFaceName;
    constexpr int bold = 600;
    if (font.lfWeight >= bold) name += " Bold";
    if (font.lfItalic) name += " Italic";
    return name;
}

// Determines the family from the installed font, so that other programs choose a similar replacement.
size_t FontUse::familyOf(const std::string& face) {
    // The entry is made before measuring, so that each face is looked up on the screen once.
    const auto [known, isNew] = families.try_emplace(face, 0);
    if (!isNew) return known->second;
    const CFont font = CreateFontIndirect({.lfFaceName = face});
    SelectObject(screen, HFONT(font));
    TEXTMETRIC metrics;
    GetTextMetrics(screen, &metrics);
    return known->second = size_t(metrics.tmPitchAndFamily >> 4);
}

FontUse::FontUse()
    : screen(CreateInformationDC()) {}
FontUse::~FontUse() { DeleteDC(screen); }

void FontUse::add(const LOGFONT& font) {
    // Symbol fonts have their own character codes, so their texts are drawn as outlines.
    if (list.size() >= mostFonts || hasSigns(font)) return;
    const std::string name = nameOf(font);
    // Places count from 1. A name that is already known keeps its place and isn't listed again.
    if (places.emplace(name, int(list.size()) + 1).second) list.push_back(name);
}

std::optional<int> FontUse::placeOf(const LOGFONT& font) {
    const auto found = places.find(nameOf(font));
    // Symbol fonts have no place, and neither do fonts that came when the list was full.
    if (hasSigns(font) || found == places.end()) return std::nullopt;
    return found->second;
}

// The place must come from placeOf(), as it isn't checked. Fonts are created at their first use
// and kept.
void FontUse::select(int place) {
    CFont& font = measured[place];
    if (!font) {
        LOGFONT wanted = realizeFont(classifyFont(list[size_t(place) - 1]));
        // A negative height sets the em rather than the height of the line, so a width of 500
        // means 0.5 em.
        wanted.lfHeight = -measuringEm;
        font = CreateFontIndirect(wanted);
    }
    SelectObject(screen, HFONT(font));
}

bool FontUse::has(int place, std::string_view text) {
    select(place);
    return FontHasCharacters(screen, text);
}

std::vector<double> FontUse::widthsOf(int place, std::string_view text) {
    select(place);
    std::vector<int> widths;
    GetTextExtentExPoint(screen, text, 0, nullptr, &widths, nullptr);
    std::vector<double> parts;
    for (const int width : widths)
        parts.push_back(double(width) / measuringEm);
    return parts;
}
