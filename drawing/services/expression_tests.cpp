/*
 * Runs tables of expressions through vnxCalculate(), first with the built-in functions only and
 * then with keywords of a caller. The tables fix the rules for precedence, signs, unclosed
 * parentheses and unknown words. Very long inputs make sure that nesting can't exhaust the stack.
 */
#include "drawing/services/expression.h"

#include <gtest/gtest.h>

#include <cmath>
#include <optional>

namespace {
TEST(Expressions, AreCalculated) {
    // Some limits in this table: "10^400" overflows to infinity and is an error, while
    // "(-2147483648)#(-1)" is 0 because the remainder is calculated with doubles and not with
    // 32-bit integers.
    const struct {
        std::string text;
        std::optional<double> result; // no value: an error is expected
    } cases[] = {
        {"1+2*3", 7},
        {"(1+2)*3", 9},
        {"2^3^2", 64},
        {"7#3", 1},
        {"-7.9#3", -1},
        {"2,5+1", 3.5},
        {" 1 000 ", {}},
        {"-3*2", -6},
        {"2-(-3)", 5},
        {"-2^2", -4},
        {"2*-3", {}},
        {"((1+2", 3},
        {"1)", {}},
        {"2(3)", {}},
        {"sin(30)", 0.5},
        {"SIN(30)*2+cos(60)", 1.5},
        {"tg45", 1},
        {"atg(1)", 45},
        {"10 rad", 572.9577951308232},
        {"round(2.5)", 3},
        {"trunc(-2.7)", -2},
        {"2*(sin(90)+1)-1", 3},
        {"7/0", {}},
        {"5#0.5", {}},
        {"(-2147483648)#(-1)", 0},
        {"10^400", {}},
        {"", {}},
        {"+", {}},
        {"apples", {}},
        {"3 apples", 3},
        {std::string(100000, '(') + "1" + std::string(100000, ')'), 1},
        {"sin(" + std::string(100000, 's'), {}},
    };
    for (const auto& test : cases) {
        // Not 0, so that the comparison with 0 after an error proves that the function has written
        // the result.
        double result = -1;
        EXPECT_EQ(vnxCalculate(test.text, &result), test.result.has_value()) << test.text.substr(0, 40);
        EXPECT_NEAR(result, test.result.value_or(0), 1e-12) << test.text.substr(0, 40);
    }
    // Each "sin(" opens a nested calculation, unlike the plain parentheses above, which only fill
    // a list. The depth limit must stop this.
    std::string nested;
    for (int i = 0; i < 100000; ++i)
        nested += "sin(";
    double result = -1;
    EXPECT_FALSE(vnxCalculate(nested, &result));
}

TEST(Expressions, KnowTheWordsOfTheirCaller) {
    // "mm" changes the value before it and adds none; "w" adds a value of its own.
    const std::vector<vnxKWItem> words = {{"mm",
                                           [](const vnxKWItem::Call& call) {
                                               call.top *= 1000;
                                               call.replaceTop = true;
                                               return false;
                                           }},
                                          {"w", [](const vnxKWItem::Call& call) {
                                               call.result = 2.5;
                                               return true;
                                           }}};
    // A keyword changes only the last value: 2*(1+1 mm)+3 is 2*(1+1000)+3 = 2005. After a
    // parenthesis that is its whole result, so (2*w)mm is 5*1000. In "2*(mm)" there is no value to
    // change, the parenthesis stays empty and the result is 0 as an error.
    const struct {
        const char* text;
        double result;
    } cases[] = {{"10mm", 10000}, {"10mmx+1", 10001}, {"2*(1+1 mm)+3", 2005}, {"(10mm)*2", 20000},
                 {"w*2", 5},      {"(2*w)mm", 5000},  {"sin(w*12)", 0.5},     {"2*(mm)", 0}};
    for (const auto& test : cases) {
        double result = -1;
        vnxCalculate(test.text, &result, words);
        EXPECT_NEAR(result, test.result, 1e-9) << test.text;
    }
}
} // namespace
