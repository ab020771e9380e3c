/*
 * Checks the lookup of language files in a temporary folder with real files and settings, and then
 * the loading of resources up to the end of the process. The fixture writes guide files, libraries
 * and a small shell script that plays the selector, and stores the language code under the value
 * name that the guides contain.
 */
#include "common/language/language_files.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "common/language/language_resources.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/settings_store.h"
#include "platform/base/test_folder.h"
#include "platform/desktop/memory_host.h"

namespace {
class LanguageFilesTest : public testing::Test {
protected:
    void put(const std::string& name, std::string_view text) {
        ASSERT_TRUE(replaceFile(folder.path + "/" + name, text));
    }
    // The key is spelled in a different case than in the code under test, so these tests also rely
    // on key names ignoring case.
    void choose(std::string_view code) {
        ASSERT_TRUE(
            SettingsStore::shared().setText(SettingsRoot::user, "Software\\Kavex\\language", "TestLanguage", code));
    }
    // Must be declared before `files`, which is initialised with its path.
    TestFolder folder;
    LanguageFiles files{folder.path};
};

TEST_F(LanguageFilesTest, WithoutAGuideThePlainLibraryCounts) {
    EXPECT_EQ(files.find("AppRes").error().code, LanguageError::nothingThere);
    put("AppRes.res", "x");
    EXPECT_EQ(files.find("AppRes").valueOr(""), folder.path + "/AppRes.res");
}

TEST_F(LanguageFilesTest, TheGuideNamesTheSettingWithTheLanguage) {
    put("a.LNG", "TestLanguage\r\nmore");
    put("AppRes.ENU", "x");
    // With a guide present, the plain library must not win over the one of the chosen language.
    put("AppRes.res", "x");
    EXPECT_EQ(files.ReadGuideFile().valueOr(""), "TestLanguage");
    choose("ENU");
    EXPECT_EQ(files.find("AppRes").valueOr(""), folder.path + "/AppRes.ENU");
    for (const char* code : {"", "/../AppRes.ENU"}) {
        choose(code);
        EXPECT_FALSE(files.ReadLanguageCode());
    }
    // Names that are too short: nine characters, none, and four before the first non-ASCII byte.
    for (const char* guide : {"NineChars\r\n", "", "Nine\xC3\xA9more text"}) {
        put("a.LNG", guide);
        EXPECT_FALSE(files.ReadGuideFile());
    }
}

TEST_F(LanguageFilesTest, TheSelectorGetsOneChance) {
    put("a.lng", "TestLanguage");
    choose("CSY");
    // There is no selector in the folder yet, so starting it fails.
    EXPECT_EQ(files.find("AppRes").error().code, LanguageError::selectorFailed);
    // The script notes its argument in "ran" and creates only AppRes.CSY, so the search for
    // OtherRes still fails afterwards.
    put("LangSel5", "#!/bin/sh\ncd \"${0%/*}\" && echo \"$1\" >> ran && touch \"AppRes.CSY\"\n");
    std::filesystem::permissions(folder.path + "/LangSel5", std::filesystem::perms::owner_all);
    EXPECT_EQ(files.find("OtherRes").error().code, LanguageError::stillMissing);
    EXPECT_EQ(files.find("AppRes").valueOr(""), folder.path + "/AppRes.CSY");
    // A single line proves that the second search found its file without starting the selector
    // again.
    EXPECT_EQ(readTextFile(folder.path + "/ran").valueOr(""), "/silent\n");
}

void startWithoutTexts() {
    MemoryHost& desktop = memoryHost();
    desktop.later([&] { desktop.press(VK_RETURN); }); // closes the message box
    HMODULE module;
    LoadLanguageResources("NoSuchRes", &module);
}

TEST(LanguageResources, EndTheProgramWhenTheyAreMissing) {
    // The statement runs in a child process, so this test goes on after the exit. The exit code -1
    // arrives as 255, its low eight bits.
    EXPECT_EXIT(startWithoutTexts(), testing::ExitedWithCode(255),
                "GuideFile and DefaultResources\\(.dll\\) are missing!\nCurrent module:/.*\nBasePath extract");
    HMODULE module = nullptr;
    ASSERT_EQ(LoadLanguageResources("Platform", &module), S_OK);
    EXPECT_EQ(FreeLanguageResources(module), S_OK);
}
} // namespace
