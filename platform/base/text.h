// UTF-8 text in std::string. Bytes that aren't valid UTF-8 are never lost: functions that read code points return
// U+FFFD for each of them, comparisons treat different bytes as different, and only displayText() replaces them.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

// Returns the code point at the position and moves the position behind it. At the end it returns 0, and the position
// stays.
char32_t nextCodePoint(std::string_view text, size_t& position);
void appendCodePoint(std::string& text, char32_t codePoint);
size_t codePointCount(std::string_view text);
bool isUtf8(std::string_view text);

// The nearest character borders after and before a position (in bytes), for moving carets and cutting texts.
size_t nextBorder(std::string_view text, size_t position);
size_t previousBorder(std::string_view text, size_t position);
// The longest beginning that has at most this number of bytes and splits no character.
std::string_view cutText(std::string_view text, size_t bytes);
// The text for display: each invalid byte becomes U+FFFD.
std::string displayText(std::string_view bytes);

// For comparisons without regard to case. The same in every locale (Unicode's simple folding, one code point to one).
char32_t foldCase(char32_t codePoint);
int compareNoCase(std::string_view a, std::string_view b);
bool equalNoCase(std::string_view a, std::string_view b);
bool startsWithNoCase(std::string_view text, std::string_view start);
size_t findNoCase(std::string_view text, std::string_view part, size_t from = 0); // npos = not found
std::string lowerText(std::string_view text);
std::string upperText(std::string_view text);
// Ignores the case of A to Z only: for names in file formats and protocols.
bool equalAsciiNoCase(std::string_view a, std::string_view b);

// Compares in the sort order of the user's language. To compare the same texts often, use their keys: that is faster.
int compareLocale(std::string_view a, std::string_view b);
std::string localeKey(std::string_view text);
std::string naturalKey(std::string_view name); // compares numbers by their value; different names have different keys

std::string_view trimText(std::string_view text, std::string_view characters = " \t\r\n");

// Code pages: single-byte ones 437, 850, 852, 866, 874, 1250 to 1258, and UTF-8.
constexpr UINT CP_ACP = 0; // the code page of texts in old files, see oldTextCodePage()
constexpr UINT CP_OEMCP = 1;
constexpr UINT CP_UTF8 = 65001;
bool isKnownCodePage(UINT codePage);
UINT codePageOfCharset(BYTE charset); // of a font's character set, for example 1250 for 238

// The code page of texts in old files, which don't name theirs: 1250 for Central European users, else 1252, unless the
// program has set another one.
UINT oldTextCodePage();
void setOldTextCodePage(UINT codePage); // 0 = chosen by the user's language again

// Characters that the target code page lacks become '?'. An unknown code page counts as 1252.
std::string toUtf8(std::string_view bytes, UINT codePage = CP_ACP);
std::string fromUtf8(std::string_view text, UINT codePage = CP_ACP);
std::u16string MultiByteToWideChar(UINT codePage, std::string_view bytes);
std::string WideCharToMultiByte(UINT codePage, std::u16string_view text);
inline std::u16string toUtf16(std::string_view text) { return MultiByteToWideChar(CP_UTF8, text); }
inline std::string fromUtf16(std::u16string_view text) { return WideCharToMultiByte(CP_UTF8, text); }

#pragma GCC visibility pop
