/*
 * Writes characters as RTF. The constructor first describes each style in use, which fills the
 * font and colour tables, and then writes the body, where descriptions refer to table entries by
 * number. GetText() joins the fixed header, both tables and the body.
 */
#include "v3_engine/texts/rich_text.h"

#include <algorithm>
#include <map>

#include <fmt/format.h>

#include "platform/base/text.h"
#include "v3_engine/texts/char_measure.h"

namespace {
constexpr uint8_t centralEuropean = 238;

// The character set of the bytes. If the font has none, that of the user's old texts.
uint8_t charsetOf(const LOGFONT& font) {
    const bool isCentral = font.lfCharSet == 0 && oldTextCodePage() == codePageOfCharset(centralEuropean);
    return isCentral ? centralEuropean : font.lfCharSet;
}

class RichTextWriter {
public:
    explicit RichTextWriter(std::span<const CV3TextChar> characters) {
        // Keeps each style once, ordered by handle, so the fonts and colours are numbered in this
        // order and not in that of the text.
        std::map<uint32_t, const CV3TextStyle*> styles; // by handle
        for (const CV3TextChar& character : characters)
            styles[character.style.GetHandle()] = character.GetStyle() ? character.GetStyle() : &plainTextStyle();
        for (const auto& [handle, style] : styles)
            looks[handle] = describe(*style);
        writeBody(characters);
    }

    // Readers ignore unknown words such as "\n" and "\r".
    std::string GetText() const {
        return R"({\rtf1\ansi\deff0\deftab720{\fonttbl{\f0\fnil MS Sans Serif;}{\f1\froman\fcharset2 Symbol;})" +
               fontTable + R"(}\n\r{\colortbl\red0\green0\blue0;)" + colorTable + R"(}\n\r)" + body + R"(\n\r})";
    }

private:
    std::string describe(const CV3TextStyle& style) {
        // RTF gives font sizes in half points: 12 becomes \fs24. Since \plain resets the look,
        // only the attributes that are on have to follow.
        std::string look = fmt::format(R"(\plain\f{}\fs{}\cf{})", fontNumber(style), int(2 * style.size),
                                       colorNumber(style.color.GetRGB()));
        constexpr int mostNormal = 500;
        if (style.font.weight > mostNormal) look += R"(\b)";
        if (style.font.italic) look += R"(\i)";
        if (style.font.underline) look += R"(\ul)";
        if (style.font.strikeOut) look += R"(\strike)";
        // The blank ends the last control word and isn't shown by readers. Without it, a digit at
        // the start of the text would become part of the number after \cf.
        return look + ' ';
    }

    size_t fontNumber(const CV3TextStyle& style) {
        constexpr const char* families[] = {R"(\fnil)",    R"(\froman)",  R"(\fswiss)",
                                            R"(\fmodern)", R"(\fscript)", R"(\fdecor)"};
        constexpr int standardFonts = 2, mostPitch = 2;
        const LOGFONT font = style.GetFont(0);
        const std::pair wanted(font.lfFaceName, charsetOf(font));
        const auto known = std::ranges::find(fonts, wanted);
        // Numbers 0 and 1 are taken by the two fonts of the fixed header, so the first font found
        // here is \f2.
        const size_t number = size_t(known - fonts.begin()) + standardFonts;
        if (known != fonts.end()) return number;
        fonts.push_back(wanted);
        // The upper four bits are the family, the lower ones the pitch: 0x22 gives \fswiss and
        // \fprq2. Families beyond the list are left out.
        const size_t family = font.lfPitchAndFamily >> 4;
        const int pitch = font.lfPitchAndFamily & 0xF;
        fontTable += fmt::format(R"({{\f{}{}\fcharset{})", number, family < std::size(families) ? families[family] : "",
                                 wanted.second);
        // Both cases end with a blank, which separates the control words from the font name.
        fontTable += pitch <= mostPitch ? fmt::format(R"(\fprq{} )", pitch) : " ";
        for (const char letter : fromUtf8(wanted.first, codePageOfCharset(wanted.second)))
            if (letter != ';') write(fontTable, uint8_t(letter)); // a semicolon would end the name
        fontTable += ";}";
        return number;
    }

    // The list and the table must grow together, because the position in the list is the number in
    // the table.
    size_t colorNumber(COLORREF color) {
        const auto known = std::ranges::find(colors, color);
        const auto number = size_t(known - colors.begin());
        if (known != colors.end()) return number;
        colors.push_back(color);
        colorTable += fmt::format(R"(\red{}\green{}\blue{};)", GetRValue(color), GetGValue(color), GetBValue(color));
        return number;
    }

    void writeBody(std::span<const CV3TextChar> characters) {
        uint32_t style = 0;
        bool startsRun = true;
        for (const CV3TextChar& character : characters) {
            // The look is repeated after each paragraph even if the style is the same, because the
            // \plain written at its end has reset it.
            if (startsRun || character.style.GetHandle() != style) body += looks[character.style.GetHandle()];
            style = character.style.GetHandle();
            startsRun = character.EndsParagraph();
            write(body, character.code);
            if (startsRun) body += R"(\r\par \pard\plain)";
        }
    }

    static void write(std::string& to, uint8_t code) {
        constexpr uint8_t lastPlain = 0x7F; // not all readers accept larger bytes without an escape
        // For example, 0xE9 becomes \'e9.
        if (code > lastPlain) return void(to += fmt::format(R"(\'{:02x})", code));
        // These three have a meaning in RTF and need a backslash to be read as text.
        if (code == '\\' || code == '{' || code == '}') to += '\\';
        to += char(code);
    }

    std::map<uint32_t, std::string> looks; // by the handles of their styles
    std::vector<std::pair<std::string, uint8_t>> fonts;
    // Black is entry 0, which GetText() writes into the table itself. Other colours start at 1.
    std::vector<COLORREF> colors = {0};
    std::string fontTable, colorTable, body = R"(\deflang1033\pard\plain)";
};
} // namespace

std::string toRichText(std::span<const CV3TextChar> characters) {
    return characters.empty() ? "" : RichTextWriter(characters).GetText();
}
