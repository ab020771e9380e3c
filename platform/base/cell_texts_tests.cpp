/*
 * Checks both directions of the conversion with tabs and with semicolons, including line ends and
 * quotation marks that the program itself wouldn't write.
 */
#include "platform/base/cell_texts.h"

#include <gtest/gtest.h>

TEST(CellTexts, GoToSpreadsheetsAndComeBack) {
    const struct {
        const char* text;
        CellTexts cells;
        bool isOurs; // our own writer gives the same text
    } cases[] = {
        {"a\t\tb\r\nc\td\t\r\n", {{"a", "", "b"}, {"c", "d", ""}}, true},
        {"\"two\nlines\"\t\"a \"\"b\"\"\"\r\n\"\"\"\"\r\n", {{"two\nlines", "a \"b\""}, {"\""}}, true},
        {"\r\n", {{""}}, true},
        {"x\t\ty", {{"x", "", "y"}}, false},
        {"1\n\n2\r3", {{"1"}, {""}, {"2"}, {"3"}}, false},
        {"\"Lake\" Aur\t\"open\n5\" x 7\"", {{"\"Lake\" Aur", "\"open"}, {"5\" x 7\""}}, false},
        {"a\t", {{"a", ""}}, false},
        {"", {}, true},
    };
    // Each text must give the cells beside it. Joining them must restore the text where isOurs is
    // set, and must give a different one elsewhere.
    for (const auto& [text, cells, isOurs] : cases) {
        EXPECT_EQ(splitCells(text, '\t'), cells) << text;
        EXPECT_EQ(joinCells(cells, '\t') == text, isOurs) << text;
    }
    // With semicolons as separators, tabs and commas are ordinary letters and need no quotation
    // marks.
    const CellTexts semicolons = {{"a;b", "c\td"}, {"", "1,5"}};
    EXPECT_EQ(joinCells(semicolons, ';'), "\"a;b\";c\td\r\n;1,5\r\n");
    EXPECT_EQ(splitCells("\"a;b\";c\td\r\n;1,5\r\n", ';'), semicolons);
}
