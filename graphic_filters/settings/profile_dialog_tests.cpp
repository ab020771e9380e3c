/*
 * Runs the profile dialogs on a desktop in memory and checks what they write to the user's file. A
 * test first queues the steps of the user with later() and then calls edit(), which opens the
 * dialog and returns once it is closed; the queued steps run meanwhile, in their order. SetUp()
 * writes the same psexport.ini before each test, and changes() tells how the file differs from
 * that text. A step that opens a second dialog or a message needs later steps that close it.
 */
#include <gtest/gtest.h>

#include "FltGdi32Res_profiles_ids.h"
#include "graphic_filters/framework/export_settings.h"
#include "graphic_filters/settings/profile_window.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/classes/choice_controls.h"
#include "platform/desktop/memory_host.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
namespace ids = FltGdi32Res_ids;

// Usual is both the current profile and the default, Other has a key that no dialog knows (Mine),
// and the 20 of Coarse lies below the least resolution of 32. Modes are stored as button ids, so
// 106 is ColorsGray.
constexpr const char* start = "; Kept as it is\n"
                              "[psexport]\n~Mode=Usual\n~Default Mode=Usual\n~Header=EPS\nUsual=psexport.1\n"
                              "Other=psexport.1\nCoarse=psexport.1\n\n"
                              "[Usual]\nDriver=psexport.1\nAI=0\nBitmap Mode=215\nCompression Mode=226\n"
                              "Resolution Mode=310\n\n"
                              "[Other]\nDriver=psexport.1\nColor Mode=106\nMine=kept\n\n"
                              "[Coarse]\nDriver=psexport.1\nX Resolution=20\n";

class ProfileWindows : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(replaceFile(file, start)); }
    void TearDown() override { (void)deleteFile(file); }

    std::string text() const { return readTextFile(file).valueOr(""); }
    // The differences to the original file: removed lines, then new ones.
    std::string changes() const {
        std::string told;
        // Compares whole lines: the newline in front of both texts keeps AI=0 from being found at
        // the end of a longer line. Sections, order and repetitions don't count, so a line that
        // moves to another section goes unnoticed.
        for (const auto& [from, to, sign] : {std::tuple(std::string(start), text(), '-'), {text(), start, '+'}})
            for (size_t at = 0, end; (end = from.find('\n', at)) != from.npos; at = end + 1)
                if (const std::string line = from.substr(at, end + 1 - at); ("\n" + to).find("\n" + line) == to.npos)
                    told += sign + line;
        return told;
    }
    static void click(int id) { SendDlgItemMessage(GetActiveWindow(), id, BM_CLICK); }
    // For buttons that open another dialog: their steps must not run within the current step.
    static void open(int id) { PostMessage(GetDlgItem(GetActiveWindow(), id), BM_CLICK); }
    static void choose(int combo, const char* item) {
        const HWND list = GetDlgItem(GetActiveWindow(), combo);
        SendMessage(list, CB_SETCURSEL, WPARAM(SendMessage(list, CB_FINDSTRINGEXACT, WPARAM(-1), LPARAM(item))));
        // CB_SETCURSEL doesn't notify the dialog, so the message that a user's choice would cause
        // is made by hand. It is posted, because the dialog may answer with a message box, which
        // must not open within the current step.
        PostMessage(GetActiveWindow(), WM_COMMAND, MAKEWPARAM(combo, CBN_SELCHANGE), LPARAM(list));
    }
    static bool isEnabled(int id) { return IsWindowEnabled(GetDlgItem(GetActiveWindow(), id)); }
    static bool isChosen(int id) { return IsDlgButtonChecked(GetActiveWindow(), id); }
    bool edit(const ProfileWindow& window = epsProfiles) {
        desktop.pump();
        const auto agreed = editProfiles(window, nullptr);
        EXPECT_TRUE(agreed);
        // A step left over means that the dialog closed earlier than the test expected.
        EXPECT_FALSE(desktop.stepsLeft());
        return agreed && *agreed;
    }

    MemoryHost& desktop = memoryHost();
    const std::string file = path::join(configFolder(), "psexport.ini");
};
} // namespace

TEST_F(ProfileWindows, changesReachTheFileWithOkOnly) {
    // Switching the operators on writes AI=3 and enables the versions; Illustrator5 then makes it
    // 5. The grey pixels rule out the profile's compression 226, so the dialog falls back to
    // CompressionNone, saved as 224.
    const auto change = [&] {
        EXPECT_FALSE(isEnabled(ids::Illustrator5) || isEnabled(ids::DeleteProfile));
        click(ids::IllustratorOperators);
        click(ids::Illustrator5);
        click(ids::ColorsInverse);
        click(ids::PixelsGray16); // fax compressions aren't possible for greys
        EXPECT_TRUE(isChosen(ids::CompressionNone) && !isEnabled(ids::CompressionHuffman));
        SetDlgItemText(GetActiveWindow(), ids::ResolutionX, "150");
    };
    desktop.later(change);
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    EXPECT_FALSE(edit());
    EXPECT_EQ(text(), start);

    // The same steps again: if Escape had kept any of the changes, the first check in change would
    // fail.
    desktop.later(change);
    desktop.later([&] { desktop.press(VK_RETURN); });
    EXPECT_TRUE(edit());
    EXPECT_EQ(changes(), "-AI=0\n-Bitmap Mode=215\n-Compression Mode=226\n"
                         "+AI=5\n+Bitmap Mode=216\n+Compression Mode=224\n+Color Mode=104\n+X Resolution=150\n");
}

// Without a background, white letters would vanish on white paper.
TEST_F(ProfileWindows, inverseColorsComeWithABackground) {
    // The profile says 0 outright, so the background can't be off or on through a default.
    ASSERT_TRUE(replaceFile(file, "[psexport]\n~Mode=Usual\nUsual=psexport.1\n"
                                  "[Usual]\nDriver=psexport.1\nBackground Rect=0\n"));
    desktop.later([&] {
        EXPECT_FALSE(isChosen(ids::BackgroundRectangle));
        click(ids::ColorsInverse);
        EXPECT_TRUE(isChosen(ids::BackgroundRectangle));
        // The effect belongs to a change of the colours. Clicking the value that is already chosen
        // changes nothing, so the background stays off.
        click(ids::BackgroundRectangle);
        click(ids::ColorsInverse);
        EXPECT_FALSE(isChosen(ids::BackgroundRectangle)) << "it can be taken off again";
        desktop.press(VK_ESCAPE);
    });
    EXPECT_FALSE(edit());
}

TEST_F(ProfileWindows, profilesAreMadeFromOthersAndDeleted) {
    const auto name = [&](const char* text, bool isRefused) {
        // Captures by value, because the step runs after name() has returned and its parameters
        // are gone.
        desktop.later([=] { SetDlgItemText(GetActiveWindow(), ids::ProfileName, text); });
        desktop.later([&] { desktop.press(VK_RETURN); });
        if (isRefused) desktop.later([&] { desktop.press(VK_RETURN); }); // the message's button
    };
    desktop.later([&] { open(ids::NewProfile); });
    desktop.later([&] { choose(ids::TemplateProfile, "Other"); });
    // The name dialog stays open after a refusal, so the next name goes into the same field.
    name("", true);
    name("a=b", true);
    name("Web", false);
    desktop.later([&] {
        EXPECT_EQ(GetDlgItemText(GetActiveWindow(), ids::Profiles), "*Web");
        EXPECT_TRUE(isChosen(ids::ColorsGray) && isEnabled(ids::DeleteProfile));
        click(ids::ColorsInverse);
        open(IDOK);
    });
    EXPECT_TRUE(edit());
    const auto web = Profile::load("psexport");
    ASSERT_TRUE(web);
    EXPECT_EQ(web->name(), "*Web");
    // Keys that the dialog doesn't know are copied from the template too.
    EXPECT_EQ(web->text("Mine"), "kept");
    EXPECT_EQ(settingsOf<PsSettings>(*web).colors, ColorTranslation::Inverse);
    EXPECT_EQ(Profile::load("psexport", "Other")->number("Color Mode", 0), 106);

    desktop.later([&] { open(ids::NewProfile); });
    // Refused although the profile is called *Web: the star is added before the comparison, and
    // case doesn't count.
    name("web", true);
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    desktop.later([&] {
        click(ids::DeleteProfile);
        EXPECT_EQ(GetDlgItemText(GetActiveWindow(), ids::Profiles), "Usual");
        EXPECT_FALSE(isEnabled(ids::DeleteProfile));
        open(IDOK);
    });
    EXPECT_TRUE(edit());
    // The section and the list entry are gone and ~Mode is Usual again, so no line differs.
    EXPECT_EQ(changes(), "");
}

TEST_F(ProfileWindows, whatCannotBeSavedStaysAsItWas) {
    // A folder with the name of the user's file makes saving fail.
    const std::string place = path::join(configFolder(), "tiffexport.ini");
    ASSERT_TRUE(createFolder(place));
    desktop.later([&] {
        click(ids::PixelsGray256);
        desktop.press(VK_RETURN);
    });
    desktop.later([&] { desktop.press(VK_RETURN); }); // closes the message
    desktop.later([&] {
        EXPECT_TRUE(isChosen(ids::PixelsGray256)) << "nothing is lost";
        desktop.press(VK_ESCAPE);
    });
    EXPECT_FALSE(edit(tiffProfiles));
    // TearDown() deletes psexport.ini alone, so the folder has to be removed here.
    EXPECT_TRUE(removeFolder(place));
}

TEST_F(ProfileWindows, numbersBeyondTheirLimitsAreReplaced) {
    desktop.later([&] { choose(ids::Profiles, "Coarse"); });
    // The 20 of Coarse is below 32, so choosing the profile already brings up a message, which
    // Return closes. The field then shows the default, 72.
    desktop.later([&] { desktop.press(VK_RETURN); });
    desktop.later([&] {
        EXPECT_EQ(GetDlgItemText(GetActiveWindow(), ids::ResolutionX), "72");
        SetDlgItemText(GetActiveWindow(), ids::ResolutionY, "401");
        open(IDOK);
    });
    desktop.later([&] { desktop.press(VK_RETURN); });
    desktop.later([&] {
        ASSERT_TRUE(GetDlgItem(GetActiveWindow(), ids::ResolutionY)) << "it stays open for another number";
        EXPECT_EQ(GetDlgItemText(GetActiveWindow(), ids::ResolutionY), "72");
        open(IDOK);
    });
    EXPECT_TRUE(edit());
    EXPECT_EQ(Profile::load("psexport")->number("Y Resolution", 0), 72);
}

TEST_F(ProfileWindows, sizesMayHaveADecimalComma) {
    desktop.later([&] {
        click(ids::SizeOwn);
        SetDlgItemText(GetActiveWindow(), ids::PictureWidth, "6,5");
        open(IDOK);
    });
    EXPECT_TRUE(edit(tiffProfiles));
    const auto profile = Profile::load("tiffexport");
    ASSERT_TRUE(profile);
    EXPECT_EQ(settingsOf<TiffSettings>(*profile).width, 6.5);
}

TEST_F(ProfileWindows, fontsJoinTheUsualOnes) {
    desktop.later([&] { open(ids::Fonts); });
    desktop.later([&] {
        const HWND lines = GetDlgItem(GetActiveWindow(), ids::FontLines);
        SendMessage(lines, LB_SETCURSEL, 20);
        SetDlgItemText(GetActiveWindow(), ids::FontName, "Swiss:Inter");
        click(ids::AssignFont);
        std::string line;
        SendMessage(lines, LB_GETTEXT, 20, LPARAM(&line));
        EXPECT_EQ(line, "21: Swiss:Inter");
        open(IDOK);
    });
    desktop.later([&] { open(IDOK); });
    EXPECT_TRUE(edit());
    const auto fonts = Profile::load("psexport")->fonts();
    ASSERT_EQ(fonts.size(), 15u);
    EXPECT_EQ(fonts[0].wanted + fonts[0].used, "HelveticaSwiss:Helvetica");
    EXPECT_EQ(fonts[14].wanted + fonts[14].used, "Swiss:Inter");
}
