/*
 * Checks the text, menu and picture loaders against the Platform and Gallery libraries, and
 * formatText against a table of awkward formats. The first two tests load a library, ask it for
 * known and unknown ids and free it again. The second one also switches the global theme, because
 * pictures take their colours from it while they are loaded.
 */
#include "platform/windows/resources.h"

#include <gtest/gtest.h>

#include "Gallery_dialogs_ids.h"
#include "Platform_texts_ids.h"
#include "platform/graphics/gdi.h"
#include "platform/windows/menu.h"
#include "platform/windows/theme.h"

TEST(Resources, StringsAreCutAndMissingOnesAreEmpty) {
    HMODULE module = LoadResourceLibrary("Platform");
    ASSERT_TRUE(module);
    EXPECT_EQ(LoadString(module, Platform_ids::RetryText), "&Try again");
    // Room for four characters and the final zero, so "&Try again" is cut to "&Try".
    char buffer[5] = "xxxx";
    EXPECT_EQ(LoadString(module, Platform_ids::RetryText, buffer, 5), 4);
    EXPECT_STREQ(buffer, "&Try");
    // A missing text must empty the buffer and not leave the "&Try" of the call before.
    EXPECT_EQ(LoadString(module, 1, buffer, 5), 0);
    EXPECT_STREQ(buffer, "");
    EXPECT_TRUE(FreeResourceLibrary(module));
    EXPECT_FALSE(FreeResourceLibrary(module));
    // The handle is stale here, and the lookup must still answer with an empty text.
    EXPECT_EQ(LoadString(module, Platform_ids::RetryText), "");
    EXPECT_FALSE(LoadResourceLibrary("NoSuchLibrary"));
}

TEST(Resources, MenusAndPicturesFollowTheTheme) {
    HMODULE module = LoadResourceLibrary("Gallery");
    HMENU menu = LoadMenu(module, Gallery_ids::SampleMenu);
    MenuItem item;
    ASSERT_TRUE(GetMenuItem(menu, Gallery_ids::Copy, MF_BYCOMMAND, &item));
    EXPECT_EQ(item.text, "&Copy\tCtrl+C");
    EXPECT_TRUE(GetBitmapInfo(item.icon));
    EXPECT_TRUE(GetMenuState(menu, Gallery_ids::Paste, MF_BYCOMMAND) & MF_GRAYED);
    EXPECT_EQ(GetMenuItemCount(GetSubMenu(menu, 6)), 2);
    DestroyMenu(menu);
    EXPECT_FALSE(LoadMenu(module, 1));

    // Pictures for toolbars are a row lower than icons, and transparent where nothing is drawn.
    constexpr UINT folder = 1018;
    for (const Theme& theme : {darkTheme(), lightTheme()}) {
        setTheme(theme);
        HBITMAP bitmap = LoadBitmap(module, folder);
        Pixels pixels = pixelsOfBitmap(bitmap);
        ASSERT_TRUE(pixels);
        EXPECT_EQ(pixels->width, 16);
        EXPECT_EQ(pixels->height, 15);
        // Row 0 is still empty, so it shows the 192 of the mask colour.
        EXPECT_EQ(pixels->row(0)[0], 192);
        // Four bytes per pixel with blue first: this is the blue byte of pixel 8.
        EXPECT_EQ(pixels->row(13)[4 * 8], GetBValue(theme[Color::Icon])) << "the lower line of the folder";
        DeleteObject(bitmap);
    }
    setTheme(darkTheme());
    FreeResourceLibrary(module);
}

TEST(Resources, FormatsNeverReadWhatIsNotThere) {
    const struct {
        const char* format;
        std::string expected;
    } cases[] = {
        {"%s has %d of %I64i (%.1f%%)", "Prints has 7 of 36 (19.4%)"},
        {"%5s|%-3d|%03ld|%g", "Prints|7  |036|19.4444"},
        {"%s", "Prints"},                     // superfluous arguments are ignored
        {"%d pictures", "%d pictures"},       // an argument of the wrong type
        {"%s %d %d %f %s", "%s %d %d %f %s"}, // more placeholders than arguments
        {"%n", "%n"},
        {"%99999999d", "%99999999d"},
        {"100%", "100%"},
    };
    // All formats get the same four arguments; one that does not fit them comes back unchanged.
    for (const auto& test : cases)
        EXPECT_EQ(formatText(test.format, {"Prints", 7, 36LL, 19.4444}), test.expected) << test.format;
}
