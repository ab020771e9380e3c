/*
 * Builds the text around the pages of a PostScript or Illustrator document. start() asks for the
 * procedure sets first and passes on their error, then writes the comments, the prolog and the
 * setup section in that order; end() closes the sets that the setup opened. Both work from the
 * same `needs`, which must therefore stay unchanged between the two calls. The version in it
 * decides which Illustrator comments and which form of font encodings appear.
 */
#include "graphic_filters/export/psexport/document_frame.h"

#include <cmath>

#include <fmt/format.h>

namespace {
// The glyphs of Windows-1252 where it differs from the standard encoding of PostScript fonts.
constexpr std::string_view glyphs = "39/quotesingle 96/grave 130/quotesinglbase 131/florin 132/quotedblbase\r\n"
                                    "133/ellipsis 134/dagger 135/daggerdbl 136/circumflex 137/perthousand \r\n"
                                    "138/Scaron 139/guilsinglleft 140/OE 145/quoteleft 146/quoteright \r\n"
                                    "147/quotedblleft 148/quotedblright 149/bullet 150/endash 151/emdash \r\n"
                                    "152/tilde 153/trademark 154/scaron 155/guilsinglright 156/oe 157/dotlessi \r\n"
                                    "159/Ydieresis 164/currency 166/brokenbar 168/dieresis 169/copyright \r\n"
                                    "170/ordfeminine 172/logicalnot 174/registered 175/macron 176/ring \r\n"
                                    "177/plusminus 178/twosuperior 179/threesuperior 180/acute 181/mu \r\n"
                                    "183/periodcentered 184/cedilla 185/onesuperior 186/ordmasculine \r\n"
                                    "188/onequarter 189/onehalf 190/threequarters 192/Agrave 193/Aacute \r\n"
                                    "194/Acircumflex 195/Atilde 196/Adieresis 197/Aring 198/AE 199/Ccedilla \r\n"
                                    "200/Egrave 201/Eacute 202/Ecircumflex 203/Edieresis 204/Igrave 205/Iacute \r\n"
                                    "206/Icircumflex 207/Idieresis 208/Eth 209/Ntilde 210/Ograve 211/Oacute \r\n"
                                    "212/Ocircumflex 213/Otilde 214/Odieresis 215/multiply 216/Oslash \r\n"
                                    "217/Ugrave 218/Uacute 219/Ucircumflex 220/Udieresis 221/Yacute 222/Thorn \r\n"
                                    "223/germandbls 224/agrave 225/aacute 226/acircumflex 227/atilde 228/adieresis \r\n"
                                    "229/aring 230/ae 231/ccedilla 232/egrave 233/eacute 234/ecircumflex \r\n"
                                    "235/edieresis 236/igrave 237/iacute 238/icircumflex 239/idieresis \r\n"
                                    "240/eth 241/ntilde 242/ograve 243/oacute 244/ocircumflex 245/otilde \r\n"
                                    "246/odieresis 247/divide 248/oslash 249/ugrave 250/uacute 251/ucircumflex \r\n"
                                    "252/udieresis 253/yacute 254/thorn 255/ydieresis\r\n";

// From earliestLayers on, the glyph list is written once in front of all fonts. Before that
// version, each font has the whole list in its own block. Versions from there up to
// earliestGradients still repeat it for each font, later ones leave the font's list empty. fmt
// gives % no special meaning, so %% comes out as two characters.
std::string encodings(int version, const std::vector<std::string>& fonts) {
    std::string lines;
    if (version >= earliestLayers) lines = fmt::format("[\r\n{}TE\r\n", glyphs);
    for (const std::string& name : fonts)
        if (version < earliestLayers)
            lines +=
                fmt::format("%%BeginEncoding:_{0} {0}\r\n[\r\n{1}]  /_{0}/{0} Z\r\n%%EndEncoding\r\n", name, glyphs);
        else
            lines += fmt::format("%AI3_BeginEncoding: _{0} {0}\r\n[\r\n{1}/_{0}/{0} 0 0 1 TZ\r\n"
                                 "%AI3_EndEncoding AdobeType\r\n",
                                 name, version < earliestGradients ? glyphs : "");
    return lines;
}

// A space or one of these delimiters would end a name in PostScript. Bytes above 126 are dropped
// whether char is signed or not: as signed values they are negative and fail the first test.
bool isPlain(char letter) {
    return letter > ' ' && letter < 127 && std::string_view("()<>[]{}/%").find(letter) == std::string_view::npos;
}
} // namespace

// Bytes outside 32 to 126 become octal codes, so 0xE9 turns into \351. The codes have three digits
// even for small values, because a digit that follows in the text would otherwise be read as part
// of the code.
std::string escaped(std::string_view letters) {
    std::string text;
    for (const char letter : letters) {
        if (letter == '(' || letter == ')' || letter == '\\') text += '\\';
        if (letter >= ' ' && letter < 127)
            text += letter;
        else
            text += fmt::format("\\{:03o}", uint8_t(letter));
    }
    return text;
}

std::string plainName(std::string_view text) {
    std::string name;
    std::ranges::copy_if(text, std::back_inserter(name), isPlain);
    return name;
}

// A substitute name is used without style suffixes. Otherwise they are added to the font's own
// name: Times New Roman, upright with weight 7, gives TimesNewRoman-Bold. Helvetica stands in if
// no character of the name is left.
std::string postScriptName(const DriverFont& font) {
    if (std::string name = plainName(font.substitute); !name.empty()) return name;
    constexpr int upright = 1, usualWeight = 5;
    std::string name = plainName(font.font.name);
    if (name.empty()) name = "Helvetica";
    if (font.font.slant != upright) name += "-Italic";
    if (font.font.weight > usualWeight) name += "-Bold";
    return name;
}

std::string pageEnd() { return "%%PageTrailer\r\ngsave annotatepage grestore showpage\r\n"; }

Result<std::string> DocumentFrame::start() const {
    const auto procedures = procedureSets(needs);
    if (!procedures) return procedures.error();
    const bool isColored = colors == ColorTranslation::Normal || colors == ColorTranslation::Inverse;
    const char* const colorUsage = isColored ? "Color" : "Black&White";
    // Rounded outwards, so that the box of whole numbers still holds the picture: 10.2 to 99.1
    // becomes 10 to 100. The text has its own line end, so the comments that use it add none.
    const std::string corners = fmt::format("{:.0f} {:.0f} {:.0f} {:.0f}\r\n", std::floor(box.lower.x),
                                            std::floor(box.lower.y), std::ceil(box.upper.x), std::ceil(box.upper.y));
    constexpr size_t longestTitle = 200; // lines of comments have at most 255 characters
    const std::string name = title.substr(0, longestTitle), safeName = escaped(name);

    std::string text = pages ? "%!PS-Adobe-3.0\r\n" : "%!PS-Adobe-3.0 EPSF-3.0\r\n";
    text += "%%Creator: Pictrel\r\n%%For: () ()\r\n";
    // A title that escaping leaves unchanged is written bare, others in parentheses. As the format
    // is chosen at run time, fmt can't check it during compilation and needs fmt::runtime.
    text += fmt::format(fmt::runtime(name == safeName ? "%%Title: {}\r\n" : "%%Title: ({})\r\n"), safeName);
    text += "%%CreationDate: () ()\r\n%%BoundingBox: " + corners;
    if (pages) text += fmt::format("%%Pages: {}\r\n", pages);
    text += fmt::format("%%DocumentProcessColors: Black\r\n%%ColorUsage:{}\r\n%%DocumentFonts: ", colorUsage);
    // The first font completes the line begun above; the others continue the comment with %%+.
    // Comparing addresses finds the first one even if a name occurs twice.
    for (const std::string& font : fonts)
        text += (&font == &fonts.front() ? "" : "%%+") + font + "\r\n";
    if (fonts.empty()) text += "Helvetica\r\n";
    text += suppliedSets(needs);
    if (needs.version >= earliestLayers) text += "%AI5_FileFormat 3.0\r\n";
    text += fmt::format("%AI3_ColorUsage: {0}\r\n%AI3_TemplateBox: {1}%AI3_TileBox: {1}%AI3_DocumentPreview: None\r\n"
                        "%%Template:\r\n%%PageOrigin:{2:.4f} {3:.4f}\r\n",
                        colorUsage, corners, box.lower.x, box.lower.y);
    if (needs.version >= earliestGradients) text += "%AI7_GridSettings: 72 8 72 8 1 0 0.8 0.8 0.8 0.9 0.9 0.9\r\n";
    text += "%%EndComments\r\n%%BeginProlog\r\n" + *procedures + "%%EndProlog\r\n%%BeginSetup\r\n";
    text += setsBegin(needs) + letters + encodings(needs.version, fonts) + definitions + "%%EndSetup\r\n\r\n";
    if (needs.version >= earliestGradients) text += "1 XR\r\n\r\n";
    return text;
}

std::string DocumentFrame::end() const { return "%%Trailer\r\n" + setsEnd(needs) + "%%EOF\r\n"; }
