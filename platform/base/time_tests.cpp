/*
 * Checks the time conversions, and also the functions that write dates and read numbers. Fields
 * and ticks are compared with fixed values in both directions, and local time under a time zone
 * set for the test. The date and number tests expect American forms unless they choose another
 * language. The time zone and the language apply to the whole process, so both are reset after
 * use.
 */
#include "platform/base/time.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <ctime>

#include "platform/base/locale.h"

namespace {
TEST(Time, ConvertsBetweenFieldsAndTicks) {
    struct {
        // The weekday stands between month and day. The year 2000 is a leap year although it is
        // divisible by 100, because 400 divides it, too.
        SYSTEMTIME fields;
        uint64_t ticks;
    } cases[] = {
        {{1601, 1, 1, 1, 0, 0, 0, 0}, 0},
        {{1970, 1, 4, 1, 0, 0, 0, 0}, 116444736000000000},
        {{2000, 2, 2, 29, 23, 59, 59, 999}, 125963423999990000},
        {{2024, 12, 2, 31, 12, 0, 0, 1}, 133801200000010000},
    };
    for (const auto& row : cases) {
        auto ticks = SystemTimeToFileTime(row.fields);
        ASSERT_TRUE(ticks);
        EXPECT_EQ(ticks->ticks, row.ticks);
        SYSTEMTIME back = FileTimeToSystemTime(*ticks);
        // Comparing bytes works because the record is eight WORDs without gaps; it covers the
        // weekday, too.
        EXPECT_EQ(std::memcmp(&back, &row.fields, sizeof back), 0) << row.fields.wYear;
    }
    // Year too early, 29 February outside a leap year, month 13, hour 24, and fields that are all
    // zero.
    for (SYSTEMTIME bad : {SYSTEMTIME{1600, 1, 0, 1}, SYSTEMTIME{2001, 2, 0, 29}, SYSTEMTIME{2001, 13, 0, 1},
                           SYSTEMTIME{2001, 1, 0, 1, 24}, SYSTEMTIME{}})
        EXPECT_FALSE(SystemTimeToFileTime(bad));
    EXPECT_EQ(toUnixTime(fromUnixTime(-5)), -5);
}

TEST(Time, KnowsSummerTimeOfTheDayInQuestion) {
    // The rule is written out, so no time zone database is needed. In this notation -1 means one
    // hour ahead of UTC; summer time runs from the last Sunday in March to the last in October.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    for (auto [month, hours] : {std::pair(1, 1), std::pair(7, 2)}) {
        FILETIME utc = *SystemTimeToFileTime({2005, WORD(month), 0, 15, 12, 0, 0, 0});
        FILETIME local = FileTimeToLocalFileTime(utc);
        // An hour has 36,000,000,000 ticks.
        EXPECT_EQ((local.ticks - utc.ticks) / 36'000'000'000, uint64_t(hours));
        EXPECT_EQ(LocalFileTimeToFileTime(local), utc);
    }
    unsetenv("TZ");
    tzset();
}

TEST(Locale, WritesDatesForPeople) {
    SYSTEMTIME time{2005, 3, 5, 4, 15, 7, 9, 0};
    EXPECT_EQ(dateText(time), "3/4/2005");
    EXPECT_EQ(dateText(time, DateStyle::longDate), "Friday, March 4, 2005");
    EXPECT_EQ(timeText(time), "3:07:09 PM");
    EXPECT_EQ(timeText(time, TimeStyle::withoutSeconds), "3:07 PM");
    EXPECT_EQ(formatDate(time, "ddd dd.MM.yy 'at' HH''mm"), "Fri 04.03.05 at 15'07");
    // 0 means Sunday, which contradicts the date.
    time.wDayOfWeek = 0;
    EXPECT_EQ(formatDate(time, "dddd"), "Friday") << "the date says more than a weekday that nobody kept";
    time.wMonth = 8; // the same word in both languages
    for (const auto& [language, text] : {std::pair("de_AT", "4. August 2005"), {"en_GB", "4 August 2005"}}) {
        setUserLocale(language);
        EXPECT_EQ(dateText(time, DateStyle::longDate), text);
        EXPECT_NE(dateText(time).find("2005"), std::string::npos) << dateText(time);
    }
    setUserLocale("");
}

TEST(Locale, NumbersHaveAPointEverywhere) {
    EXPECT_EQ(formatNumber("%16.6f", 1.5), "        1.500000");
    // Reading stops at the first character that doesn't fit, so "1,5" gives 1 and "0x10" gives 0.
    // Integers lose their fraction and are held at the limits of 32 bits.
    struct {
        const char* text;
        double real;
        int32_t whole;
    } cases[] = {{" 12.5x", 12.5, 12},
                 {"-3e2", -300, -3},
                 {"1,5", 1, 1},
                 {"inf", 0, 0},
                 {"0x10", 0, 0},
                 {"", 0, 0},
                 {"+7", 7, 7},
                 {"99999999999", 99999999999.0, 2147483647},
                 {"-99999999999", -99999999999.0, -2147483647 - 1},
                 {"--1", 0, 0}};
    for (const auto& row : cases) {
        EXPECT_EQ(parseNumber(row.text), row.real) << row.text;
        EXPECT_EQ(parseInteger(row.text), row.whole) << row.text;
    }
}
} // namespace
