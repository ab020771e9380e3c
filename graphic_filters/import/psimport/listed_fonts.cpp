/*
 * Pairs the PostScript names of fonts with the faces to use for them, and tells which pair fits a
 * text. The pairs come from the profile or, if it has none, from installed fonts that the document
 * names, followed by the usual printer fonts. The lists wanted and used run in parallel, so one
 * index is valid for both. find() looks up the name, then lets hasWidths() compare letter widths,
 * and keeps the answer for later texts once enough letters were compared.
 */
#include "graphic_filters/import/psimport/listed_fonts.h"

#include <algorithm>

#include "graphic_filters/driver_support/font_names.h"
#include "platform/base/text.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/text.h"

namespace {
struct PrinterFont {
    const char *name, *face;
};
// The order matters: the constructor adds these from the front until the list is full, so the last
// ones are dropped first.
constexpr PrinterFont printerFonts[] = {
    {"Courier", "Modern:Courier New"},
    {"Courier-Oblique", "Modern:Courier New Oblique"},
    {"Courier-Bold", "Modern:Courier New Bold"},
    {"Courier-BoldOblique", "Modern:Courier New Bold Oblique"},
    {"Helvetica", "Swiss:Helvetica"},
    {"Helvetica-Oblique", "Swiss:Helvetica Oblique"},
    {"Helvetica-Bold", "Swiss:Helvetica Bold"},
    {"Helvetica-BoldOblique", "Swiss:Helvetica Bold Oblique"},
    {"Times-Roman", "Roman:Times Roman"},
    {"Times-Italic", "Roman:Times Italic"},
    {"Times-Bold", "Roman:Times Bold"},
    {"Times-BoldItalic", "Roman:Times Bold Italic"},
    {"Symbol", "Symbol:Symbol"},
    {"AvantGarde-Book", "Swiss:AvantGarde Book"},
    {"AvantGarde-BookOblique", "Swiss:AvantGarde Book Oblique"},
    {"AvantGarde-Demi", "Swiss:AvantGarde Demi"},
    {"AvantGarde-DemiOblique", "Swiss:AvantGarde Demi Oblique"},
    {"Bookman-Demi", "Swiss:Bookman Demi"},
    {"Bookman-DemiItalic", "Swiss:Bookman Demi Italic"},
    {"Bookman-Light", "Swiss:Bookman Light"},
    {"Bookman-LightItalic", "Swiss:Bookman Light Italic"},
    {"Helvetica-Narrow", "Swiss:Helvetica Narrow"},
    {"Helvetica-Narrow-Oblique", "Swiss:Helvetica Narrow Oblique"},
    {"Helvetica-Narrow-Bold", "Swiss:Helvetica Narrow Bold"},
    {"Helvetica-Narrow-BoldOblique", "Swiss:Helvetica Narrow Bold Oblique"},
    {"NewCenturySchlbk-Roman", "Roman:NewCenturySchlbk Roman"},
    {"NewCenturySchlbk-Italic", "Roman:NewCenturySchlbk Italic"},
    {"NewCenturySchlbk-Bold", "Roman:NewCenturySchlbk Bold"},
    {"NewCenturySchlbk-BoldItalic", "Roman:NewCenturySchlbk Bold Italic"},
    {"Palatino-Roman", "Roman:Palatino Roman"},
    {"ZapfChancery-MediumItalic", "Symbol:ZapfChancery Medium Italic"},
    {"ZapfDingbats", "Symbol:ZapfDingbats"},
};

std::string withoutBlanks(std::string text) {
    std::erase(text, ' ');
    return text;
}

std::vector<std::string> installedFaces() {
    std::vector<std::string> faces;
    const HDC dc = CreateCompatibleDC(nullptr);
    EnumFontFamilies(dc, {}, [&](const FontFamily& each) {
        // Returning true continues the enumeration.
        faces.push_back(each.font.lfFaceName);
        return true;
    });
    DeleteDC(dc);
    return faces;
}

// The installed face and style for a PostScript name: "LiberationSans-Bold" is "Liberation Sans Bold".
std::optional<std::string> faceFor(const std::string& name, const std::vector<std::string>& faces) {
    // Without a hyphen, find() gives npos, and the minimum makes the whole name the family and
    // leaves the style empty.
    const size_t end = std::min(name.find('-'), name.size());
    const std::string family = name.substr(0, end);
    const auto found =
        std::ranges::find_if(faces, [&](const auto& face) { return equalNoCase(withoutBlanks(face), family); });
    if (found == faces.end()) return std::nullopt;
    std::string style = name.substr(end);
    std::ranges::replace(style, '-', ' ');
    // "LiberationSans-Regular" gives just "Liberation Sans", since the plain style isn't part of a
    // face's name.
    return *found + (style == " Regular" ? "" : style);
}
} // namespace

ListedFonts::ListedFonts(const Profile& profile, const std::vector<std::string>& ofDocument) {
    for (const Profile::FontPair& pair : profile.fonts()) {
        wanted.push_back(lowerText(pair.wanted));
        used.push_back(pair.used);
    }
    // Entries of the profile replace the automatic list completely.
    if (!wanted.empty()) return;
    const auto isOfPrinters = [](const std::string& name) {
        return std::ranges::any_of(printerFonts, [&](const auto& font) { return equalNoCase(font.name, name); });
    };
    std::vector<std::string> faces;
    for (const std::string& name : ofDocument) {
        // Printer fonts are skipped here because they follow below; otherwise they would be listed
        // twice.
        if (wanted.size() == most || isOfPrinters(name)) continue;
        // Enumerating the fonts is put off until a name needs it.
        if (faces.empty()) faces = installedFaces();
        const auto face = faceFor(name, faces);
        // The list holds names in lower case, so the search for duplicates must use the same form.
        if (!face || std::ranges::count(wanted, lowerText(name))) continue;
        wanted.push_back(lowerText(name));
        used.push_back(*face);
    }
    for (const PrinterFont& font : printerFonts) {
        if (wanted.size() == most) return;
        wanted.push_back(lowerText(font.name));
        used.emplace_back(font.face);
    }
}

std::optional<int> ListedFonts::find(const TextEvent& text) const {
    const auto found = std::ranges::find(wanted, lowerText(text.font->name));
    if (found == wanted.end()) return std::nullopt;
    const size_t index = size_t(found - wanted.begin());
    // The profile's pairs aren't cut off at the limit above, so an index may have no place among
    // the answers. Such a pair is treated as not fitting.
    if (index >= answers.size()) return std::nullopt;
    Answer answer = answers[index];
    if (answer == Unknown) {
        constexpr size_t enough = 5; // letters after which the answer is valid for all texts
        answer = hasWidths(index, text) ? Fits : Differs;
        // A short text may fit by chance, so its answer is used once and the next text is measured
        // again. A stored answer stays, even if a later text would give another one.
        if (text.glyphs.size() >= enough) answers[index] = answer;
    }
    return answer == Fits ? std::optional(int(index)) : std::nullopt;
}

// Measures the letters in the chosen face at 1000 units per em and compares them with the advances
// in the document. An advance of 556 accepts widths from 541 to 571. A text without glyphs fits.
bool ListedFonts::hasWidths(size_t index, const TextEvent& text) const {
    constexpr int em = 1000, tolerance = 15;
    LOGFONT wish = realizeFont(classifyFont(used[index]));
    // A negative height asks GDI for the size of the em; a positive one would include the internal
    // leading and make the letters smaller.
    wish.lfHeight = -em;
    const CFont font = CreateFontIndirect(wish);
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, HFONT(font));
    const bool fits = std::ranges::all_of(text.glyphs, [&](const PlacedGlyph& placed) {
        std::string letter;
        // Glyphs with a negative character code are measured as character 0.
        appendCodePoint(letter, char32_t(std::max(placed.glyph->character, 0)));
        SIZE size;
        GetTextExtentPoint(dc, letter, &size);
        return std::abs(size.cx - placed.glyph->advance.x) <= tolerance;
    });
    // The context goes before the font, because GDI can't delete a font while it is selected into
    // one.
    DeleteDC(dc);
    return fits;
}
