/*
 * Maps the text fonts of a document to PDF fonts by name and writes their dictionaries. use()
 * finds or creates an entry while a page is drawn and marks it; endPage() lists the marked entries
 * and clears the marks. write() gives an object number to entries that have none yet, so it must
 * run before endPage(), whose references would otherwise name object 0. Entries stay after the end
 * of a page, so a font that several pages use is written once.
 */
#include "graphic_filters/export/pdfexport/pdf_fonts.h"

#include <algorithm>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "graphic_filters/geometry/text_layout.h"
#include "platform/base/text.h"
#include "platform/classes/gdi_objects.h"

namespace {
constexpr int bold = 6, italic = 2;
constexpr size_t firstLetter = 32;

// Returns only fonts with exactly this name: the one that sounds most similar may have very different letters.
const FontClass* installedFont(const FontClass& wanted) {
    // The list is read once and then kept, which also keeps the returned pointers valid. Fonts
    // that are installed later aren't found.
    static const std::vector<FontClass> installed = displayFonts();
    const auto found =
        std::ranges::find_if(installed, [&](const FontClass& font) { return equalNoCase(font.name, wanted.name); });
    return found == installed.end() ? nullptr : &*found;
}

// Takes the name from one font and the style from the other: "Times New Roman" with weight 6 and
// slant 2 becomes "TimesNewRoman,BoldItalic".
std::string nameOf(const FontClass& installed, const FontClass& wanted) {
    std::string name = installed.name;
    std::erase(name, ' ');
    const bool isBold = wanted.weight >= bold, isItalic = wanted.slant == italic;
    if (isBold || isItalic) name += ',';
    if (isBold) name += "Bold";
    if (isItalic) name += "Italic";
    return name;
}

// The values are the bits of /Flags in a font descriptor. Symbolic and NonSymbolic exclude each
// other, so each family gets exactly one of them: Modern gives 1 + 32 = 33, Symbol only 4.
int flagsOf(int family) {
    enum : int { FixedPitch = 1, Serif = 2, Symbolic = 4, Script = 8, NonSymbolic = 32 };
    switch (family) {
    case FontClass::Symbol: return Symbolic;
    case FontClass::Modern: return FixedPitch | NonSymbolic;
    case FontClass::Swiss: return NonSymbolic;
    case FontClass::Script: return Script | NonSymbolic;
    default: return Serif | NonSymbolic;
    }
}

// In PDF names, characters other than plain letters are written as hexadecimal numbers.
std::string pdfName(std::string_view text) {
    std::string name = "/";
    for (const char letter : text) {
        // Where char is signed, bytes from 128 are negative and fail the first test, so they are
        // escaped too. A space becomes "#20".
        const bool isPlain =
            letter > ' ' && letter < 127 && std::string_view("#/%()<>[]{}").find(letter) == std::string_view::npos;
        if (isPlain)
            name += letter;
        else
            name += fmt::format("#{:02X}", uint8_t(letter));
    }
    return name;
}
} // namespace

// The reference is valid until the next call that adds a font, because the vector may then move
// its elements.
const PdfFonts::Font& PdfFonts::use(const TextRun& run, const FontTable& fonts) {
    auto font = std::ranges::find(all, run.attributes.font, &Font::key);
    if (font == all.end()) {
        all.push_back(fontFor(run.attributes.font, fonts));
        font = all.end() - 1;
        font->key = run.attributes.font;
        // Measured with the first run that uses the font; later runs with the same key keep these
        // proportions.
        font->measure(run, fonts);
    }
    font->isOnPage = true;
    return *font;
}

// Tries an installed font with the wanted name first, then the driver's font or its substitute,
// and keeps Helvetica if there is neither.
PdfFonts::Font PdfFonts::fontFor(int textFont, const FontTable& fonts) {
    Font font{.name = "Helvetica", .family = FontClass::Swiss};
    const FontTable::Listed* listed = fonts.listed(textFont);
    const DriverFont* driver = fonts.fontFor(textFont);
    const FontClass wanted = classifyFont(listed ? listed->name : "");
    // If the driver's own font has the wanted name, the installed fonts aren't searched and no
    // stretch is needed.
    const bool isOwn = driver && equalNoCase(driver->font.name, wanted.name);
    if (const FontClass* installed = isOwn ? nullptr : installedFont(wanted)) {
        font.name = nameOf(*installed, wanted);
        font.family = installed->family;
        font.isInstalled = true;
        constexpr double scriptCapitals = 0.675;
        // drawText() divides the letter height by this value, so the smaller number gives a larger
        // font size: height 27 becomes 27 / 0.675 = 40.
        if (equalNoCase(installed->name, "Script")) font.capitalHeight = scriptCapitals;
        font.widths = widthsOf(wanted);
    } else if (driver) {
        font.name = driver->substitute.empty() ? nameOf(driver->font, driver->font) : driver->substitute;
        font.family = driver->font.family;
        if (!isOwn) font.stretch = {widthsOf(driver->font), widthsOf(wanted)};
    }
    return font;
}

// Lays out a single "A" without expansion and keeps its proportions to the ascent. Without a box
// or a positive ascent the defaults 0.8 and 0.25 stay, which also avoids a division by zero.
void PdfFonts::Font::measure(const TextRun& run, const FontTable& fonts) {
    TextRun letter = run;
    letter.piece = {.text = "A"};
    letter.attributes.expansion = 1;
    const auto box = layOutText({&letter, 1}, letter.attributes, fonts);
    if (!box || !(box->runs[0].ascent > 0)) return;
    capitals = box->runs[0].capitals / box->runs[0].ascent;
    descent = box->runs[0].descent / box->runs[0].ascent;
}

void PdfFonts::write(PdfFile& file) {
    for (Font& font : all) {
        // The object number doubles as the mark that the font is written, so repeated calls add
        // only new fonts.
        if (font.object) continue;
        font.object = file.reserve();
        const int descriptor = file.reserve();
        const std::string name = pdfName(font.name);
        file.open(font.object);
        file.line(fmt::format("<<\r\n/Type /Font\r\n/Subtype /{}\r\n/Name /F{}\r\n/BaseFont {}\r\n/FontDescriptor {}",
                              font.isInstalled ? "TrueType" : "Type1", font.key, name, PdfFile::reference(descriptor)));
        // Symbol fonts must keep their built-in encoding; this one would turn their codes into
        // Latin letters.
        if (font.family != FontClass::Symbol) file.line("/Encoding /WinAnsiEncoding");
        if (font.isInstalled) // readers know the widths only of their own fonts
            file.line(fmt::format("/FirstChar {}\r\n/LastChar 255\r\n/Widths [ {} ]", firstLetter,
                                  fmt::join(std::span(font.widths).subspan(firstLetter), " ")));
        file.line(">>");
        file.close();
        file.open(descriptor);
        // The ascent is fixed at 1000 and the other heights are relative to it: the defaults give
        // /CapHeight 800 and /Descent -250.
        file.line(
            fmt::format("<<\r\n/Type /FontDescriptor\r\n/Ascent 1000\r\n/CapHeight {}\r\n/Descent {}\r\n/Flags {}\r\n"
                        "/FontBBox [0 0 0 0 ]\r\n/FontName {}\r\n/ItalicAngle -11\r\n/StemV 80\r\n>>",
                        int(1000 * font.capitals), -int(1000 * font.descent), flagsOf(font.family), name));
        file.close();
    }
}

std::string PdfFonts::endPage(bool hasImage) {
    std::string lines;
    for (Font& font : all)
        if (std::exchange(font.isOnPage, false))
            lines += fmt::format("/F{} {}\r\n", font.key, PdfFile::reference(font.object));
    // A page with pictures but no text still gets a font entry, with an empty dictionary.
    return lines.empty() && !hasImage ? "" : "/Font\r\n<<\r\n" + lines + ">>\r\n";
}
