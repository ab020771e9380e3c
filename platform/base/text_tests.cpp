/*
 * Checks the text functions against tables of inputs and expected results: character borders,
 * invalid bytes, case, accents, code pages and sort orders. The tests of the language's order keep
 * their names in the expected sequence and compare neighbours, both directly and by key. Two tests
 * also run other programs: localedef builds a German locale, and ls supplies a reference order.
 * The user's language, the old code page and LOCPATH outlast a test, so the tests that change them
 * set them back at their end.
 */
#include "platform/base/text.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "platform/base/debug.h"
#include "platform/base/file.h"
#include "platform/base/locale.h"
#include "platform/base/random.h"
#include "platform/base/searched_text.h"
#include "platform/base/test_folder.h"

namespace {
TEST(Text, CutsAndWalksAtCharacterBorders) {
    // The characters take 1, 2, 3 and 4 bytes, which gives the borders below. The last one also
    // needs a surrogate pair in UTF-16.
    std::string text = "a\u00e9\u20ac\U0001F600";
    size_t borders[] = {0, 1, 3, 6, 10};
    size_t next = 0;
    for (size_t length = 0; length <= text.size(); ++length) {
        // A cut inside a character must fall back to its start: lengths 3, 4 and 5 all give 3.
        if (next < 4 && length == borders[next + 1]) ++next;
        EXPECT_EQ(cutText(text, length).size(), borders[next]) << length;
    }
    for (size_t i = 0; i < 4; ++i) {
        EXPECT_EQ(nextBorder(text, borders[i]), borders[i + 1]);
        EXPECT_EQ(previousBorder(text, borders[i + 1]), borders[i]);
    }
    EXPECT_EQ(codePointCount(text), 4u);
    EXPECT_EQ(fromUtf16(toUtf16(text)), text);
}

TEST(Text, TakesNoBadBytesForCharacters) {
    // Single and missing continuation bytes, overlong forms, halves of surrogate pairs, numbers beyond Unicode.
    for (std::string_view bad :
         {"\x80", "\xC3", "\xC0\xAF", "\xE0\x80\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xFF"}) {
        EXPECT_FALSE(isUtf8(bad));
        EXPECT_TRUE(isUtf8(displayText(bad)));
        size_t end = 0;
        // Each byte has to be a step of its own. The limit of 5 exceeds the longest entry, 4
        // bytes, and ends the loop if the position stops moving.
        for (int steps = 0; end < bad.size() && steps < 5; ++steps)
            EXPECT_EQ(nextCodePoint(bad, end), 0xFFFDu);
        EXPECT_EQ(end, bad.size());
    }
    // Both bytes are displayed as U+FFFD, so this fails if the comparison looks at code points
    // alone.
    EXPECT_FALSE(equalNoCase("\xFF", "\xFE"));
    EXPECT_EQ(fromUtf16(u"a\xD800z"), "a\uFFFDz");
}

TEST(Text, ComparesWithoutCase) {
    struct {
        const char *a, *b;
        int order;
    } cases[] = {{"Photo.JPG", "photo.jpg", 0},
                 {"\u010cesk\u00c9", "\u010d\u0045SK\u00e9", 0},
                 {"\u03a3", "\u03c2", 0},
                 {"a", "B", -1},
                 {"ab", "A", 1},
                 {"i", "\u0130", -1},
                 {"\u042f", "\u044f", 0}};
    for (const auto& row : cases) {
        EXPECT_EQ(compareNoCase(row.a, row.b), row.order) << row.a;
        EXPECT_EQ(compareNoCase(row.b, row.a), -row.order) << row.a;
    }
    EXPECT_EQ(findNoCase("Dov\u00c1\u010d", "\u00e1\u010c"), 3u);
    EXPECT_EQ(findNoCase("abc", "d"), std::string::npos);
    EXPECT_EQ(upperText("\u017elu\u0165"), "\u017dLU\u0164");
}

TEST(Text, IsSearchedHoweverAccentsAreWritten) {
    const std::pair<const char*, const char*> cases[] = {
        {"cafe\u0301.jpg", "caf\u00e9.jpg"},
        {"Vie\u0323\u0302t", "Vi\u1ec7t"}, // two accents
        {"\u1112\u1161\u11ab", "\ud55c"},  // Korean syllables consist of letters
        {"\u0130 I\u0307 i\u0307 \u0131", "I I i i"},
        {"q\u0301 \u0301", "q\u0301 \u0301"}, // there is no such letter
        {"\xff\u0301e\xcc", "\xff\u0301e\xcc"},
    };
    for (const auto& [text, searched] : cases)
        EXPECT_EQ(searchedText(text), searched);
}

TEST(Text, ConvertsOldCodePages) {
    struct {
        UINT page;
        // Both directions are checked with each row. In the row for 932, the second byte of a
        // character is the same as an ASCII brace, so bytes can't be converted one by one.
        const char *bytes, *text;
    } cases[] = {{1250, "P\xF8\xEDli\x9A \x9Elu\x9D", "P\u0159\u00edli\u0161 \u017elu\u0165"},
                 {1252, "\x80 na\xEFve", "\u20ac na\u00efve"},
                 {852, "\xFD\xE7", "\u0159\u0161"},
                 {437, "\xE1\xC9", "\u00df\u2554"},
                 {1251, "\xC6\xF3\xEA", "\u0416\u0443\u043a"},
                 {932, "\x93\xFA\x96{ A", "\u65e5\u672c A"}, // Japanese, Chinese, Korean
                 {936, "\xD6\xD0", "\u4e2d"},
                 {949, "\xC7\xD1", "\ud55c"},
                 {950, "\xA4\xA4", "\u4e2d"},
                 {CP_UTF8, "\xC5\x99", "\u0159"}};
    for (const auto& row : cases) {
        EXPECT_EQ(toUtf8(row.bytes, row.page), row.text) << row.page;
        EXPECT_EQ(fromUtf8(row.text, row.page), row.bytes) << row.page;
    }
    // One question mark stands for each character, not for each of its bytes in UTF-8.
    EXPECT_EQ(fromUtf8("\u0159x\u4e00", 1252), "?x?");
    EXPECT_EQ(fromUtf8("\u0159x\u4e00", 932), "?x\x88\xEA");
    EXPECT_EQ(toUtf8("a\x93", 932), "a\uFFFD"); // half a character at the end

    // Without a page argument the language decides: the same byte is read as 1250 for Czech and as
    // 1252 after the reset.
    setUserLocale("cs_CZ.UTF-8");
    EXPECT_EQ(toUtf8("\xF8"), "\u0159");
    setUserLocale("");
    EXPECT_EQ(toUtf8("\xF8"), "\u00f8");
    // A page set by the program takes precedence over the language, which would still give 1252
    // here.
    setOldTextCodePage(codePageOfCharset(238));
    EXPECT_EQ(toUtf8("\xF8"), "\u0159");
    setOldTextCodePage(0);
    // Each byte of each code page survives the conversion to UTF-8 and back.
    for (UINT page : {437u, 850u, 852u, 866u, 1250u, 1251u, 1252u, 1254u})
        for (int byte = 1; byte < 256; ++byte)
            EXPECT_EQ(fromUtf8(toUtf8(std::string(1, char(byte)), page), page), std::string(1, char(byte))) << page;
}

TEST(Text, SortsByLettersThenAccentsThenCase) {
    const std::string_view sorted[] = {"2 b",     "a",       "A",           "\u00e1",    "ab",    "\u00c1c",
                                       "b",       "cote",    "cot\u00e9",   "c\u00f4te", "Cz",    "e\u0301a",
                                       "\u00e9b", "Strasse", "Stra\u00dfe", "strb",      "\u0416"};
    for (const char* language : {"en_US", "xx_XX"}) { // the second one is never installed
        setUserLocale(language);
        for (size_t i = 1; i < std::size(sorted); ++i) {
            EXPECT_LT(compareLocale(sorted[i - 1], sorted[i]), 0) << sorted[i - 1] << " " << sorted[i];
            EXPECT_GT(compareLocale(sorted[i], sorted[i - 1]), 0) << sorted[i - 1] << " " << sorted[i];
            // Keys are compared as plain strings and must give the same order as compareLocale().
            EXPECT_LT(localeKey(sorted[i - 1]), localeKey(sorted[i])) << sorted[i - 1] << " " << sorted[i];
        }
    }
    setUserLocale("");
    EXPECT_NE(compareLocale("\xFE", "\xFF"), 0); // names with different invalid bytes are different
}

TEST(Text, SortsBlanksAndSignsBeforeDigitsInEachLanguage) {
    const TestFolder locales;
    const std::string make = "localedef -i de_DE -f UTF-8 " + locales.path + "/de_DE.UTF-8 2> /dev/null";
    ASSERT_EQ(std::system(make.c_str()), 0) << "the package locales is missing";
    // Makes the C library look for locales in the folder just filled, so it must be set before the
    // language is chosen.
    setenv("LOCPATH", locales.path.c_str(), 1);
    const std::string_view sorted[] = {"Bild 1.jpg",  "Bild 10.jpg",  "Bild 2.jpg", "Bild.jpg",
                                       "Bild1.jpg",   "bilder",       "Bilder",     "Mull 3",
                                       "M\u00fcll 3", "Mu\u0308ll 4", "Mull 5",     "Mullah"};
    for (const char* language : {"en_US", "de_DE"}) {
        setUserLocale(language);
        for (size_t i = 1; i < std::size(sorted); ++i) {
            EXPECT_LT(compareLocale(sorted[i - 1], sorted[i]), 0) << sorted[i - 1] << " " << sorted[i];
            EXPECT_LT(localeKey(sorted[i - 1]), localeKey(sorted[i])) << sorted[i - 1] << " " << sorted[i];
        }
    }
    // If the dash were ignored, 2 would be compared with 1 and the order would be reversed.
    EXPECT_LT(compareLocale("Bild\u20132", "Bild10"), 0) << "a dash is a sign, too";
    setUserLocale("");
    unsetenv("LOCPATH");
}

TEST(Text, SortsNumbersAsLsDoes) {
    const TestFolder disk, other;
    Random random(3);
    std::vector<std::string> names;
    for (int i = 0; i < 200; ++i) {
        std::string name;
        for (int part = 0; part < 3; ++part) {
            name += "abc"[random.next() % 3];
            // The first number has only 12 values, so many names share their beginning and the
            // later parts decide.
            name += std::to_string(random.next() % (part ? 2000 : 12));
        }
        names.push_back(name);
        std::ofstream(disk.path + "/" + name);
    }
    std::ranges::sort(names, {}, naturalKey);
    // Equal names are neighbours after sorting. The folder holds such a file once, so the list may
    // name it only once, too.
    names.erase(std::unique(names.begin(), names.end()), names.end());
    std::string sorted;
    for (const std::string& name : names)
        sorted += name + "\n";
    // The shell creates the list before ls starts; in the same folder it would appear in its own
    // listing.
    const std::string list = other.path + "/list";
    ASSERT_EQ(std::system(("LC_ALL=C ls -v " + disk.path + " > " + list).c_str()), 0);
    EXPECT_EQ(sorted, *readTextFile(list));
    EXPECT_LT(naturalKey("file1"), naturalKey("file01"));
    // The values are equal and only the places of the zeros differ, which the key must still
    // record.
    EXPECT_NE(naturalKey("a1b01"), naturalKey("a01b1"));
    // These numbers don't fit into 64 bits, so they can't be compared as integers.
    EXPECT_LT(naturalKey("IMG_99999999999999999998"), naturalKey("img_99999999999999999999"));
    EXPECT_LT(naturalKey("img"), naturalKey("img 2"));
    EXPECT_LT(naturalKey("Ägypten 10"), naturalKey("Azoren 2"));
    // In byte order the blank would precede the point and put the copy first.
    EXPECT_LT(naturalKey("Christmas.jpg"), naturalKey("Christmas (1).jpg"));
    EXPECT_LT(naturalKey("Lake.jpg.lnk"), naturalKey("Lake (1).jpg.lnk")) << "as in albums";
    // If ".10" were taken for an ending, "2026" alone would remain and come first; as numbers, 5
    // precedes 10.
    EXPECT_LT(naturalKey("2026.05.01 Lake"), naturalKey("2026.10")) << "a date has no ending";
    EXPECT_LT(naturalKey("1 House"), naturalKey("1.1 Kitchen"));
}
} // namespace
