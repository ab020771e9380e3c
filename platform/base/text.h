// UTF-8 text in std::string. Bytes that are no UTF-8 are never lost: walking gives U+FFFD for each of them, comparing
// keeps them apart, and only displayText() replaces them.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

// The code point at a position, which moves behind it. At the end: 0, and the position stays.
char32_t nextCodePoint(std::string_view text, size_t& position);
void appendCodePoint(std::string& text, char32_t codePoint);
size_t codePointCount(std::string_view text);
bool isUtf8(std::string_view text);

// Character borders around a position (in bytes), for carets and cuts.
size_t nextBorder(std::string_view text, size_t position);
size_t previousBorder(std::string_view text, size_t position);
// The longest beginning that has at most so many bytes and splits no character.
std::string_view cutText(std::string_view text, size_t bytes);
// What can be shown: bad bytes become U+FFFD.
std::string displayText(std::string_view bytes);

// Without regard to case, the same in every locale (Unicode's simple folding, one code point to one).
char32_t foldCase(char32_t codePoint);
int compareNoCase(std::string_view a, std::string_view b);
bool equalNoCase(std::string_view a, std::string_view b);
bool startsWithNoCase(std::string_view text, std::string_view start);
size_t findNoCase(std::string_view text, std::string_view part, size_t from = 0); // npos = not found
std::string lowerText(std::string_view text);
std::string upperText(std::string_view text);
// Only A to Z: for names in files and protocols.
bool equalAsciiNoCase(std::string_view a, std::string_view b);

// As the user's language sorts. Many comparisons of the same texts go faster through their keys.
int compareLocale(std::string_view a, std::string_view b);
std::string localeKey(std::string_view text);

std::string_view trimText(std::string_view text, std::string_view characters = " \t\r\n");

// Code pages: single-byte ones 437, 850, 852, 866, 874, 1250 to 1258, and UTF-8.
constexpr UINT CP_ACP = 0; // the code page of old texts, see oldTextCodePage()
constexpr UINT CP_OEMCP = 1;
constexpr UINT CP_UTF8 = 65001;
bool isKnownCodePage(UINT codePage);
UINT codePageOfCharset(BYTE charset); // a font's charset, for example 238 = 1250

// Texts of old files carry no code page: 1250 for Central European users, else 1252. A program may set it.
UINT oldTextCodePage();
void setOldTextCodePage(UINT codePage); // 0 = by the user's language again

// What the target doesn't have becomes '?'. Unknown code pages are taken as 1252.
std::string toUtf8(std::string_view bytes, UINT codePage = CP_ACP);
std::string fromUtf8(std::string_view text, UINT codePage = CP_ACP);
std::u16string MultiByteToWideChar(UINT codePage, std::string_view bytes);
std::string WideCharToMultiByte(UINT codePage, std::u16string_view text);
inline std::u16string toUtf16(std::string_view text) { return MultiByteToWideChar(CP_UTF8, text); }
inline std::string fromUtf16(std::u16string_view text) { return WideCharToMultiByte(CP_UTF8, text); }

#pragma GCC visibility pop
