/*
 * Checks how lines of text are divided: shareWidths() must split the advance of letters that were
 * stored joined, and partsOf() must find where the parts of a line start and end. Both tests run
 * through tables of cases. The second compares strings written by partsWith(), so a failure shows
 * all parts of the line at once.
 */
#include <gtest/gtest.h>

#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/symbol_text.h"
#include "platform/graphics/metafiles/text_parts.h"

namespace {
// The em is 10 units, and each letter is naturally 5 units wide.
std::string partsWith(const std::string& text, std::vector<double> advances, const std::vector<double>& widths) {
    DrawnText line{.text = text, .advances = std::move(advances), .em = 10};
    std::string told;
    // Cuts the numbers to whole units, so a slightly different stretch can go unseen here.
    for (const TextPart& part : partsOf(line, widths))
        told += std::string(part.text) + ' ' + std::to_string(int(part.start)) + '-' +
                std::to_string(int(part.start + part.width)) + ' ';
    return told;
}
} // namespace

TEST(JoinedLetters, GetTheirOwnWidths) {
    const HDC dc = CreateCompatibleDC(nullptr);
    const HFONT font = CreateFontIndirect({.lfHeight = -100, .lfFaceName = "DejaVu Sans"});
    SelectObject(dc, font);
    SIZE f, i, a;
    GetTextExtentPoint(dc, "f", &f);
    GetTextExtentPoint(dc, "i", &i);
    GetTextExtentPoint(dc, "a", &a);
    const int joined = f.cx + i.cx;
    const std::vector<int> single = {f.cx, i.cx};
    struct Case {
        const char* text;
        std::vector<int> stored, expected;
    };
    // "fi" with the width of both letters and 0 is split, but "fa" with the width of f alone
    // stays, and so do accents, which have no width of their own.
    for (const Case& each : {Case{"fi", {joined, 0}, single}, Case{"afi", {a.cx, joined, 0}, {a.cx, f.cx, i.cx}},
                             Case{"fa", {f.cx, 0}, {f.cx, 0}}, Case{"a\u0301a", {a.cx, 0, a.cx}, {a.cx, 0, a.cx}},
                             Case{"\u05E9\u05B8", {a.cx, 0}, {a.cx, 0}}}) {
        std::vector<int> advances = each.stored;
        shareWidths(dc, each.text, advances);
        EXPECT_EQ(advances, each.expected) << each.text;
    }
    // The DC still has the font selected, so it goes first.
    DeleteDC(dc);
    DeleteObject(font);
}

TEST(TextParts, StandWhereTheLineHasThem) {
    // Ends of the letters, not single widths: with an em of 10, they lie at 5, 10 and 15.
    const std::vector<double> three = {0.5, 1, 1.5}, five = {0.5, 1, 1.5, 2, 2.5};
    struct Case {
        const char* text;
        std::vector<double> advances, widths;
        const char* parts;
    };
    // In "abcde", letters begin 4 units apart instead of 5, so the stretch is 0.8 and the 25
    // natural units end at 20. "AV" is too short to tell that and is cut.
    const Case cases[] = {
        {"abc", {5, 5, 5}, three, "abc 0-15 "},
        {"abc", {5, 5, 30000}, three, "abc 0-15 "}, // the width of the last letter is arbitrary
        {"abc", {5, 5, 0}, three, "abc 0-15 "},
        {"abcde", {4, 4, 4, 4, 0}, five, "abcde 0-20 "},                         // written with a narrower font
        {"AV", {4, 0}, {0.5, 1}, "A 0-5 V 4-9 "},                                // a pair with kerning
        {"AVAL", {4, 4, 5, 0}, {0.5, 1, 1.5, 2}, "A 0-5 V 4-9 A 8-13 L 13-18 "}, // pairs with kerning
        {"abc", {9, 9, 0}, three, "a 0-5 b 9-14 c 18-23 "},
        {"ab cd", {5, 5, 15, 5, -7}, five, "ab 0-10 cd 25-35 "},
        {"=/", {0, 5}, {0.5, 1}, "= 0-5 / 0-5 "}, // one letter above the other
        {"a\u0301b", {9, 0, 0}, {0.5, 0.5, 1}, "a\u0301 0-5 b 9-14 "},
    };
    for (const Case& each : cases)
        EXPECT_EQ(partsWith(each.text, each.advances, each.widths), each.parts) << each.advances.back();
}
