// Conversions between UTF-8, UTF-16 and the code pages of old files.
#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <vector>

#include <iconv.h>

#include "platform/base/locale.h"
#include "platform/base/text.h"

namespace {
// ReverseTables reads 128 units from each row, so no row may be shorter, and each character must
// fit into one UTF-16 unit. U+FFFD fills the places of bytes without a character.
struct SinglePage {
    UINT codePage;
    const char16_t* upper; // the characters of bytes 0x80 to 0xFF
};

// clang-format off
const SinglePage singlePages[] = {
    {437, u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00a0"},
    {850, u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0"},
    {852, u"ÇüéâäůćçłëŐőîŹÄĆÉĹĺôöĽľŚśÖÜŤťŁ×čáíóúĄąŽžĘę¬źČş«»░▒▓│┤ÁÂĚŞ╣║╗╝Żż┐└┴┬├─┼Ăă╚╔╩╦╠═╬¤đĐĎËďŇÍÎě┘┌█▄ŢŮ▀ÓßÔŃńňŠšŔÚŕŰýÝţ´\u00ad˝˛ˇ˘§÷¸°¨˙űŘř■\u00a0"},
    {866, u"АБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯабвгдежзийклмноп░▒▓│┤╡╢╖╕╣║╗╝╜╛┐└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀рстуфхцчшщъыьэюяЁёЄєЇїЎў°∙·√№¤■\u00a0"},
    {874, u"€\u0081\u0082\u0083\u0084…\u0086\u0087\u0088\u0089\u008a\u008b\u008c\u008d\u008e\u008f\u0090‘’“”•–—\u0098\u0099\u009a\u009b\u009c\u009d\u009e\u009f\u00a0\u0e01\u0e02\u0e03\u0e04\u0e05\u0e06\u0e07\u0e08\u0e09\u0e0a\u0e0b\u0e0c\u0e0d\u0e0e\u0e0f\u0e10\u0e11\u0e12\u0e13\u0e14\u0e15\u0e16\u0e17\u0e18\u0e19\u0e1a\u0e1b\u0e1c\u0e1d\u0e1e\u0e1f\u0e20\u0e21\u0e22\u0e23\u0e24\u0e25\u0e26\u0e27\u0e28\u0e29\u0e2a\u0e2b\u0e2c\u0e2d\u0e2e\u0e2f\u0e30\u0e31\u0e32\u0e33\u0e34\u0e35\u0e36\u0e37\u0e38\u0e39\u0e3a\ufffd\ufffd\ufffd\ufffd\u0e3f\u0e40\u0e41\u0e42\u0e43\u0e44\u0e45\u0e46\u0e47\u0e48\u0e49\u0e4a\u0e4b\u0e4c\u0e4d\u0e4e\u0e4f\u0e50\u0e51\u0e52\u0e53\u0e54\u0e55\u0e56\u0e57\u0e58\u0e59\u0e5a\u0e5b\ufffd\ufffd\ufffd\ufffd"},
    {1250, u"€\u0081‚\u0083„…†‡\u0088‰Š‹ŚŤŽŹ\u0090‘’“”•–—\u0098™š›śťžź\u00a0ˇ˘Ł¤Ą¦§¨©Ş«¬\u00ad®Ż°±˛ł´µ¶·¸ąş»Ľ˝ľżŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖ×ŘŮÚŰÜÝŢßŕáâăäĺćçčéęëěíîďđńňóôőö÷řůúűüýţ˙"},
    {1251, u"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–—\u0098™љ›њќћџ\u00a0ЎўЈ¤Ґ¦§Ё©Є«¬\u00ad®Ї°±Ііґµ¶·ё№є»јЅѕїАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯабвгдежзийклмнопрстуфхцчшщъыьэюя"},
    {1252, u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ\u00a0¡¢£¤¥¦§¨©ª«¬\u00ad®¯°±²³´µ¶·¸¹º»¼½¾¿ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞßàáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ"},
    {1253, u"€\u0081‚ƒ„…†‡\u0088‰\u008a‹\u008c\u008d\u008e\u008f\u0090‘’“”•–—\u0098™\u009a›\u009c\u009d\u009e\u009f\u00a0΅Ά£¤¥¦§¨©\ufffd«¬\u00ad®―°±²³΄µ¶·ΈΉΊ»Ό½ΎΏΐΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡ\ufffdΣΤΥΦΧΨΩΪΫάέήίΰαβγδεζηθικλμνξοπρςστυφχψωϊϋόύώ\ufffd"},
    {1254, u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008d\u008e\u008f\u0090‘’“”•–—˜™š›œ\u009d\u009eŸ\u00a0¡¢£¤¥¦§¨©ª«¬\u00ad®¯°±²³´µ¶·¸¹º»¼½¾¿ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏĞÑÒÓÔÕÖ×ØÙÚÛÜİŞßàáâãäåæçèéêëìíîïğñòóôõö÷øùúûüışÿ"},
    {1255, u"€\u0081‚ƒ„…†‡ˆ‰\u008a‹\u008c\u008d\u008e\u008f\u0090‘’“”•–—˜™\u009a›\u009c\u009d\u009e\u009f\u00a0¡¢£₪¥¦§¨©×«¬\u00ad®¯°±²³´µ¶·¸¹÷»¼½¾¿\u05b0\u05b1\u05b2\u05b3\u05b4\u05b5\u05b6\u05b7\u05b8\u05b9\ufffd\u05bb\u05bc\u05bd\u05be\u05bf\u05c0\u05c1\u05c2\u05c3\u05f0\u05f1\u05f2\u05f3\u05f4\ufffd\ufffd\ufffd\ufffd\ufffd\ufffd\ufffd\u05d0\u05d1\u05d2\u05d3\u05d4\u05d5\u05d6\u05d7\u05d8\u05d9\u05da\u05db\u05dc\u05dd\u05de\u05df\u05e0\u05e1\u05e2\u05e3\u05e4\u05e5\u05e6\u05e7\u05e8\u05e9\u05ea\ufffd\ufffd\u200e\u200f\ufffd"},
    {1256, u"€\u067e‚ƒ„…†‡ˆ‰\u0679‹Œ\u0686\u0698\u0688\u06af‘’“”•–—\u06a9™\u0691›œ\u200c\u200d\u06ba\u00a0\u060c¢£¤¥¦§¨©\u06be«¬\u00ad®¯°±²³´µ¶·¸¹\u061b»¼½¾\u061f\u06c1\u0621\u0622\u0623\u0624\u0625\u0626\u0627\u0628\u0629\u062a\u062b\u062c\u062d\u062e\u062f\u0630\u0631\u0632\u0633\u0634\u0635\u0636×\u0637\u0638\u0639\u063a\u0640\u0641\u0642\u0643à\u0644â\u0645\u0646\u0647\u0648çèéêë\u0649\u064aîï\u064b\u064c\u064d\u064eô\u064f\u0650÷\u0651ù\u0652ûü\u200e\u200f\u06d2"},
    {1257, u"€\u0081‚\u0083„…†‡\u0088‰\u008a‹\u008c¨ˇ¸\u0090‘’“”•–—\u0098™\u009a›\u009c¯˛\u009f\u00a0\ufffd¢£¤\ufffd¦§Ø©Ŗ«¬\u00ad®Æ°±²³´µ¶·ø¹ŗ»¼½¾æĄĮĀĆÄÅĘĒČÉŹĖĢĶĪĻŠŃŅÓŌÕÖ×ŲŁŚŪÜŻŽßąįāćäåęēčéźėģķīļšńņóōõö÷ųłśūüżž˙"},
    {1258, u"€\u0081‚ƒ„…†‡ˆ‰\u008a‹Œ\u008d\u008e\u008f\u0090‘’“”•–—˜™\u009a›œ\u009d\u009eŸ\u00a0¡¢£¤¥¦§¨©ª«¬\u00ad®¯°±²³´µ¶·¸¹º»¼½¾¿ÀÁÂĂÄÅÆÇÈÉÊË\u0300ÍÎÏĐÑ\u0309ÓÔƠÖ×ØÙÚÛÜƯ\u0303ßàáâăäåæçèéêë\u0301íîïđñ\u0323óôơö÷øùúûüư₫ÿ"},
};
// clang-format on

UINT resolved(UINT codePage) {
    if (codePage == CP_ACP) return oldTextCodePage();
    // 1250, whether chosen or taken from the locale, leads to 852, and every other value to 850.
    if (codePage == CP_OEMCP) return oldTextCodePage() == 1250 ? 852 : 850;
    return codePage;
}

// An unknown number gets the row of 1252, so callers always receive a valid reference. That needs
// a row for 1252 in the table: without it, western would still be null at the end. Callers that
// must notice the fallback compare the codePage of the result.
const SinglePage& singlePage(UINT codePage) {
    const SinglePage* western = nullptr;
    for (const SinglePage& page : singlePages) {
        if (page.codePage == codePage) return page;
        if (page.codePage == 1252) western = &page;
    }
    return *western;
}

// Pairs of a Unicode character and its byte, sorted; made once for each code page.
class ReverseTables {
public:
    // The page must be an element of singlePages itself and not a copy, because its distance from
    // the start of the array selects the table.
    char byteOf(const SinglePage& page, char32_t character) {
        const Table& table = tables[size_t(&page - singlePages)];
        // Pairs are ordered by character first and then by byte. Since stored bytes start at 128,
        // a search with byte 0 lands just before the first pair of the character. For é (U+00E9)
        // in code page 850 it finds {0x00E9, 0x82}.
        auto found = std::lower_bound(table.begin(), table.end(), std::pair(char16_t(character), uint8_t(0)));
        // The search has cut the character to 16 bits, so U+100E9 also lands on é; comparing with
        // the full value rejects it. The limit keeps U+FFFD from matching the filler: in 1253 it
        // would otherwise become byte 0xAA instead of a question mark.
        bool has = character < 0xFFFD && found != table.end() && found->first == character;
        return has ? char(found->second) : '?';
    }
    ReverseTables() {
        for (size_t page = 0; page < std::size(singlePages); ++page) {
            for (size_t i = 0; i < 128; ++i)
                tables[page][i] = {singlePages[page].upper[i], uint8_t(128 + i)};
            // The binary search in byteOf() depends on this order.
            std::sort(tables[page].begin(), tables[page].end());
        }
    }

private:
    using Table = std::array<std::pair<char16_t, uint8_t>, 128>;
    std::array<Table, std::size(singlePages)> tables;
};

// 0 means that nothing was chosen, and oldTextCodePage() then goes by the user's language. It is
// atomic because threads may convert text while another one sets it.
std::atomic<UINT> chosenCodePage = 0;

// Japanese, Chinese and Korean: one or two bytes for a character.
struct DoublePage {
    UINT codePage;
    const char* name;
};
// convert() recognizes UTF-8 by comparing pointers, so callers must pass this constant and not
// another string with the same content.
constexpr const char* unicode = "UTF-8";
constexpr DoublePage doublePages[] = {{932, "CP932"}, {936, "CP936"}, {949, "CP949"}, {950, "CP950"}};

// Null means that the code page isn't one of these four, which sends toUtf8() and fromUtf8() on to
// the tables of single bytes.
const DoublePage* doublePage(UINT codePage) {
    const auto* found = std::ranges::find(doublePages, codePage, &DoublePage::codePage);
    return found == std::end(doublePages) ? nullptr : found;
}

// Converts in pieces of up to 1024 bytes until the source is used up. What can't be converted is
// replaced and skipped, so bad input never makes it fail. If iconv doesn't know the pair of
// encodings, the text comes back unchanged.
std::string convert(std::string_view text, const char* from, const char* to) {
    struct Closer {
        void operator()(void* converter) const { iconv_close(converter); }
    };
    const iconv_t opened = iconv_open(to, from);
    if (opened == iconv_t(-1)) return std::string(text);
    const std::unique_ptr<void, Closer> converter(opened);
    const bool isUnicode = from == unicode;
    std::string result;
    // iconv wants a pointer to characters that aren't const, hence the copy. It has the same
    // length as text, so offsets are valid in both.
    std::string source(text);
    char* in = source.data();
    size_t left = source.size();
    while (left > 0) {
        char part[1024], *out = part;
        size_t room = sizeof part;
        const size_t before = left;
        // iconv also returns -1 when the output is full, so an error counts only if this call has
        // written nothing. With "a" before a bad character, the first call writes "a" and the loop
        // goes on; the second stops at once at the bad place and writes nothing.
        const bool damaged = iconv(converter.get(), &in, &left, &out, &room) == size_t(-1) && room == sizeof part;
        result.append(part, size_t(out - part));
        // A call may use up input without any output; that is progress, too, and nothing must be
        // skipped then.
        if (!damaged || left < before) continue;
        // What can't be converted: a character that the target lacks, or an invalid byte.
        const size_t at = text.size() - left, skipped = isUnicode ? nextBorder(text, at) - at : 1;
        // One mark stands for each skipped piece: a question mark for everything up to the next
        // border in UTF-8, or U+FFFD for a single byte of an old code page. The latter can't be
        // used in the other direction, as the target may lack it.
        result += isUnicode ? "?" : "\uFFFD";
        in += skipped;
        left -= skipped;
    }
    return result;
}
} // namespace

// CP_ACP and CP_OEMCP are judged by the pages they stand for. The last comparison is needed
// because singlePage() never fails: for 1234 it returns the row of 1252, and the numbers differ.
bool isKnownCodePage(UINT codePage) {
    codePage = resolved(codePage);
    return codePage == CP_UTF8 || doublePage(codePage) || singlePage(codePage).codePage == codePage;
}

// For example, 204 gives 1251. A charset that isn't listed gives CP_ACP, and 255 gives CP_OEMCP;
// the conversions below resolve both.
UINT codePageOfCharset(BYTE charset) {
    static constexpr struct {
        BYTE charset;
        UINT codePage;
    } pages[] = {{0, 1252},   {128, 932},  {129, 949},  {134, 936},  {136, 950},
                 {161, 1253}, {162, 1254}, {163, 1258}, {177, 1255}, {178, 1256},
                 {186, 1257}, {204, 1251}, {222, 874},  {238, 1250}, {255, CP_OEMCP}};
    for (const auto& page : pages)
        if (page.charset == charset) return page.codePage;
    return CP_ACP;
}

UINT oldTextCodePage() {
    // The value is read once, so that the one tested is also the one returned if another thread
    // changes it meanwhile.
    if (UINT chosen = chosenCodePage) return chosen;
    static constexpr std::string_view centralEuropean[] = {"bs", "cs", "hr", "hu", "pl", "ro", "sk", "sl", "sq"};
    // Only the first two letters count: a locale that begins with "cs" gives 1250, one with "de"
    // 1252.
    std::string language = userLocale().substr(0, 2);
    bool central = std::ranges::find(centralEuropean, language) != std::end(centralEuropean);
    return central ? 1250 : 1252;
}

// Setting 0 returns to the choice by language.
void setOldTextCodePage(UINT codePage) { chosenCodePage = codePage; }

std::string toUtf8(std::string_view bytes, UINT codePage) {
    codePage = resolved(codePage);
    if (codePage == CP_UTF8) return displayText(bytes);
    if (const DoublePage* page = doublePage(codePage)) return convert(bytes, page->name, unicode);
    const SinglePage& page = singlePage(codePage);
    std::string text;
    text.reserve(bytes.size() + bytes.size() / 8);
    for (char byte : bytes) {
        // This relies on char being signed: bytes from 0x80 on are negative. In code page 850,
        // byte 0x82 has index 2, which is é, and grows to two bytes of UTF-8.
        if (byte >= 0)
            text += byte;
        else
            appendCodePoint(text, page.upper[uint8_t(byte) - 128]);
    }
    return text;
}

std::string fromUtf8(std::string_view text, UINT codePage) {
    codePage = resolved(codePage);
    if (codePage == CP_UTF8) return std::string(text);
    if (const DoublePage* page = doublePage(codePage)) return convert(text, unicode, page->name);
    // Built by the first call that needs a single-byte page. C++ lets only one thread do so while
    // others wait, and afterwards the tables are only read, so no lock is needed.
    static ReverseTables reverse;
    const SinglePage& page = singlePage(codePage);
    std::string bytes;
    bytes.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        char32_t character = nextCodePoint(text, at);
        bytes += character < 0x80 ? char(character) : reverse.byteOf(page, character);
    }
    return bytes;
}

std::u16string MultiByteToWideChar(UINT codePage, std::string_view bytes) {
    std::string converted;
    // The view is redirected to the converted string, which must therefore live until the end of
    // the function.
    if (resolved(codePage) != CP_UTF8) bytes = converted = toUtf8(bytes, codePage);
    std::u16string wide;
    wide.reserve(bytes.size());
    for (size_t at = 0; at < bytes.size();) {
        char32_t character = nextCodePoint(bytes, at);
        if (character >= 0x10000) {
            // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 before the shift. U+1F600
            // gives 0xD7C0 + 0x7D = 0xD83D here and 0xDC00 + 0x200 = 0xDE00 for the second half,
            // which the common line below appends.
            wide += char16_t(0xD7C0 + (character >> 10));
            character = 0xDC00 + (character & 0x3FF);
        }
        wide += char16_t(character);
    }
    return wide;
}

std::string WideCharToMultiByte(UINT codePage, std::u16string_view text) {
    std::string utf8;
    utf8.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t character = text[i];
        bool pair = character >= 0xD800 && character < 0xDC00 && i + 1 < text.size() && text[i + 1] >= 0xDC00 &&
                    text[i + 1] < 0xE000;
        // The increment steps over the second half, so that the loop doesn't see it again. 0xD83D
        // and 0xDE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
        if (pair) character = 0x10000 + ((character - 0xD800) << 10) + (text[++i] - 0xDC00);
        appendCodePoint(utf8, character); // half of a surrogate pair becomes U+FFFD
    }
    return resolved(codePage) == CP_UTF8 ? utf8 : fromUtf8(utf8, codePage);
}
