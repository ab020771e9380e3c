#include "platform/windows/resources.h"

#include <gtest/gtest.h>

#include "Platform_ids.h"

TEST(Resources, StringsAreCutAndMissingOnesAreEmpty) {
    HMODULE module = LoadResourceLibrary("Platform");
    ASSERT_TRUE(module);
    EXPECT_EQ(LoadString(module, Platform_ids::RetryText), "Try again");
    char buffer[5] = "xxxx";
    EXPECT_EQ(LoadString(module, Platform_ids::RetryText, buffer, 5), 4);
    EXPECT_STREQ(buffer, "Try ");
    EXPECT_EQ(LoadString(module, 1, buffer, 5), 0);
    EXPECT_STREQ(buffer, "");
    EXPECT_TRUE(FreeResourceLibrary(module));
    EXPECT_FALSE(FreeResourceLibrary(module));
    EXPECT_EQ(LoadString(module, Platform_ids::RetryText), "");
    EXPECT_FALSE(LoadResourceLibrary("NoSuchLibrary"));
}

TEST(Resources, FormatsNeverReadWhatIsNotThere) {
    const struct {
        const char* format;
        std::string expected;
    } cases[] = {
        {"%s has %d of %I64i (%.1f%%)", "Prints has 7 of 36 (19.4%)"},
        {"%5s|%-3d|%03ld|%g", "Prints|7  |036|19.4444"},
        {"%s", "Prints"},                     // arguments that nobody asks for are left out
        {"%d pictures", "%d pictures"},       // wrong kind
        {"%s %d %d %f %s", "%s %d %d %f %s"}, // one too many
        {"%n", "%n"},
        {"%99999999d", "%99999999d"},
        {"100%", "100%"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(formatText(test.format, {"Prints", 7, 36LL, 19.4444}), test.expected) << test.format;
}
