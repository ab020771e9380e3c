/*
 * Checks reading on one deliberately untidy text, then follows a real file through a series of
 * writes and compares its full content, so that a change to any other line would show.
 */
#include "platform/base/ini_file.h"

#include <gmock/gmock.h>

#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

using testing::ElementsAre;

namespace {
TEST(IniFile, ReadsAsCallersWroteIt) {
    // Holds a key before any section, a comment, a pair of outer quotes, text after a bracket, a
    // repeated key, an empty name, a repeated section and an unclosed heading.
    IniText ini("\xEF\xBB\xBFlost=1\r\n[General]\r\n; note=2\r\n  Name = \"A\", \"B\"  \r\n\r\n[fonts ] x\r\n"
                "      7=' x '\r\n7=second\r\nempty=\r\n=nothing\r\n[general]\r\nName=later\r\n[open");
    struct {
        const char *section, *key;
        std::optional<std::string> value;
    } cases[] = {
        {"GENERAL", "name", "A\", \"B"},
        {"Fonts", "      7", " x "},
        {"fonts", "empty", ""},
        {"general", "; note", {}},
        {"", "lost", {}},
        {"fonts", "", {}},
    };
    for (const auto& row : cases)
        EXPECT_EQ(ini.value(row.section, row.key), row.value) << row.key;
    EXPECT_THAT(ini.sections(), ElementsAre("General", "fonts", "general", "open"));
    EXPECT_THAT(ini.keys("Fonts"), ElementsAre("7", "7", "empty"));
}

TEST(IniFile, ChangesOnlyWhatIsAsked) {
    TestFolder folder;
    std::string file = folder.path + "/a.ini";
    ASSERT_TRUE(replaceFile(file, "; mine\n[A]\nx=1\n\n[B]\ny=2\n"));
    // The line break in the value must become a blank, or "[C]" would turn into a section of its
    // own.
    ASSERT_TRUE(WritePrivateProfileString("a", "z", "3\n[C]", file));
    // The blank is written as given, hence "Y= 4" below, and is dropped only on reading.
    ASSERT_TRUE(WritePrivateProfileString("B", "Y", " 4", file));
    ASSERT_TRUE(WritePrivateProfileString("New", "k", "v", file));
    EXPECT_EQ(*readTextFile(file), "; mine\n[A]\nx=1\nz=3 [C]\n\n[B]\nY= 4\n[New]\nk=v\n");
    EXPECT_EQ(GetPrivateProfileInt("b", "y", 9, file), 4);
    EXPECT_EQ(GetPrivateProfileInt("b", "missing", 9, file), 9);

    ASSERT_TRUE(WritePrivateProfileString("A", "x", std::nullopt, file));
    ASSERT_TRUE(WritePrivateProfileString("B", std::nullopt, std::nullopt, file));
    EXPECT_EQ(*readTextFile(file), "; mine\n[A]\nz=3 [C]\n\n[New]\nk=v\n");
    // The path is that of a folder, so the write must report an error.
    EXPECT_FALSE(WritePrivateProfileString("A", "x", "1", folder.path));
    EXPECT_EQ(GetProfileString("windows", "device", "none"), "none");
}
} // namespace
