/*
 * Reads, cuts, compares and converts UTF-8 text that may contain invalid bytes. Nearly everything
 * rests on decode(), which reports an invalid byte as length 0; the loops that accept such bytes
 * then step over a single one, so they always move on. Comparisons go through nextFolded() and
 * foldCase() one character at a time, without building converted copies. Positions are byte
 * offsets throughout.
 */
#include "platform/base/text.h"

#include <clocale>
#include <cwctype>
#include <mutex>

#include "platform/base/locale.h"

namespace {
constexpr char32_t replacement = 0xFFFD;

struct Decoded {
    char32_t codePoint;
    size_t length; // 0 = the byte can't begin a character
};

Decoded decode(std::string_view text, size_t at) {
    // Bytes past the end read as 0, which is no continuation byte, so a character cut off at the
    // end is rejected below without a check of its own.
    auto byte = [&](size_t i) { return at + i < text.size() ? uint8_t(text[at + i]) : uint8_t(0); };
    uint8_t first = byte(0);
    if (first < 0x80) return {first, 1};
    // 0xC0 and 0xC1 could only begin overlong forms of ASCII, and from 0xF5 on the result would
    // exceed 0x10FFFF.
    size_t length = first < 0xC2 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF5 ? 4 : 0;
    if (length == 0) return {replacement, 0};
    // Keeps the payload bits of the first byte. For C3 A9 the mask is 0x1F, which leaves 3, and
    // the loop makes 3 << 6 | 0x29 = 0xE9.
    char32_t codePoint = first & (0x7F >> length);
    for (size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return {replacement, 0};
        codePoint = codePoint << 6 | (byte(i) & 0x3F);
    }
    // Indexed by length: a smaller value has an overlong form, such as E0 80 80 for 0. Surrogates
    // are rejected as well.
    static constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    bool valid = codePoint >= smallest[length] && codePoint <= 0x10FFFF && (codePoint < 0xD800 || codePoint > 0xDFFF);
    return valid ? Decoded{codePoint, length} : Decoded{replacement, 0};
}

// For comparisons: invalid bytes get numbers outside of Unicode, so that different names stay different.
char32_t nextFolded(std::string_view text, size_t& at) {
    // Needs at < text.size(), since an invalid byte is read directly.
    Decoded next = decode(text, at);
    char32_t folded = next.length ? foldCase(next.codePoint) : 0x110000 + uint8_t(text[at]);
    at += next.length ? next.length : 1;
    return folded;
}

// Doesn't depend on the locale of the process.
locale_t unicodeLocale() {
    static locale_t locale = [] {
        locale_t made = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
        return made ? made : newlocale(LC_CTYPE_MASK, "C", nullptr);
    }();
    return locale;
}

char32_t lower(char32_t c) { return c < 0x80 ? (c >= 'A' && c <= 'Z' ? c + 32 : c) : towlower_l(c, unicodeLocale()); }
char32_t upper(char32_t c) { return c < 0x80 ? (c >= 'a' && c <= 'z' ? c - 32 : c) : towupper_l(c, unicodeLocale()); }

// Invalid bytes are copied unchanged. The result can differ in length from the text, as a changed
// letter may need more or fewer bytes.
std::string mapped(std::string_view text, char32_t (*change)(char32_t)) {
    std::string result;
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        Decoded next = decode(text, at);
        if (next.length)
            appendCodePoint(result, change(next.codePoint));
        else
            result += text[at];
        at += next.length ? next.length : 1;
    }
    return result;
}
} // namespace

// Returns 0 at the end and leaves the position there. A zero byte in the text also gives 0 but
// moves the position, so loops should test the position, not the result.
char32_t nextCodePoint(std::string_view text, size_t& position) {
    if (position >= text.size()) return 0;
    Decoded next = decode(text, position);
    position += next.length ? next.length : 1;
    return next.codePoint;
}

void appendCodePoint(std::string& text, char32_t c) {
    if (c > 0x10FFFF || (c >= 0xD800 && c <= 0xDFFF)) c = replacement;
    if (c < 0x80) {
        text += char(c);
    } else if (c < 0x800) {
        text += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
    } else if (c < 0x10000) {
        // 0x20AC becomes E2 82 AC: the top 4 bits, then twice 6 bits.
        text += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
    } else {
        text += {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 0x3F)), char(0x80 | (c >> 6 & 0x3F)),
                 char(0x80 | (c & 0x3F))};
    }
}

size_t codePointCount(std::string_view text) {
    size_t count = 0;
    for (size_t at = 0; at < text.size(); ++count)
        nextCodePoint(text, at);
    return count;
}

bool isUtf8(std::string_view text) {
    for (size_t at = 0; at < text.size();) {
        size_t length = decode(text, at).length;
        if (length == 0) return false;
        at += length;
    }
    return true;
}

size_t nextBorder(std::string_view text, size_t position) {
    nextCodePoint(text, position);
    return position;
}

// Looks for a character of 2 to 4 bytes that ends exactly at the position; otherwise steps back
// one byte, which covers ASCII and invalid bytes. In "aé", position 3 gives 1.
size_t previousBorder(std::string_view text, size_t position) {
    if (position > text.size()) position = text.size();
    for (size_t back = 2; back <= 4 && back <= position; ++back)
        if (decode(text, position - back).length == back) return position - back;
    return position ? position - 1 : 0;
}

std::string_view cutText(std::string_view text, size_t bytes) {
    if (bytes >= text.size()) return text;
    // Looks for a character that begins before the cut and reaches beyond it. Three steps suffice,
    // as no character is longer than 4 bytes. "aé" cut to 2 bytes gives "a".
    for (size_t back = 1; back <= 3 && back <= bytes; ++back)
        if (decode(text, bytes - back).length > back) return text.substr(0, bytes - back);
    return text.substr(0, bytes);
}

std::string displayText(std::string_view bytes) {
    if (isUtf8(bytes)) return std::string(bytes);
    std::string text;
    for (size_t at = 0; at < bytes.size();)
        appendCodePoint(text, nextCodePoint(bytes, at));
    return text;
}

char32_t foldCase(char32_t c) {
    if (c < 0x80) return lower(c);
    if (c == 0x130 || c == 0x131) return c; // the Turkish letters have no counterpart in other languages
    // Going through the capital unites small letters that share one: both σ and ς become Σ, then
    // σ.
    return lower(upper(c));
}

int compareNoCase(std::string_view a, std::string_view b) {
    size_t i = 0, j = 0;
    while (i < a.size() && j < b.size()) {
        char32_t left = nextFolded(a, i), right = nextFolded(b, j);
        if (left != right) return left < right ? -1 : 1;
    }
    // All compared characters were equal, so the text that has ended comes first: "ab" against
    // "abc" gives 0 - 1 = -1.
    return int(i < a.size()) - int(j < b.size());
}

bool equalNoCase(std::string_view a, std::string_view b) { return compareNoCase(a, b) == 0; }

bool startsWithNoCase(std::string_view text, std::string_view start) {
    size_t i = 0, j = 0;
    while (j < start.size())
        if (i >= text.size() || nextFolded(text, i) != nextFolded(start, j)) return false;
    return true;
}

// The end itself is tried too, so an empty part is found even there. nextBorder() would stay at
// the end forever, hence at + 1. A match can have a different byte length than the part.
size_t findNoCase(std::string_view text, std::string_view part, size_t from) {
    for (size_t at = from; at <= text.size(); at = at < text.size() ? nextBorder(text, at) : at + 1)
        if (startsWithNoCase(text.substr(at), part)) return at;
    return std::string_view::npos;
}

std::string lowerText(std::string_view text) { return mapped(text, lower); }
std::string upperText(std::string_view text) { return mapped(text, upper); }

bool equalAsciiNoCase(std::string_view a, std::string_view b) {
    if (a.size() != b.size()) return false;
    auto small = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    for (size_t i = 0; i < a.size(); ++i)
        if (small(a[i]) != small(b[i])) return false;
    return true;
}

std::string_view trimText(std::string_view text, std::string_view characters) {
    size_t start = text.find_first_not_of(characters);
    // Without this, substr() would throw for a text that consists only of the given characters.
    if (start == text.npos) return {};
    return text.substr(start, text.find_last_not_of(characters) - start + 1);
}
