#include "photo_browser/filters/filter_dialog.h"

#include "KPX5Res_filters_ids.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/effects/pixel_effects.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/widgets/test_widgets.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"

using namespace KPX5Res_ids;

namespace {
constexpr COLORREF color = RGB(200, 120, 40);
constexpr int pngFormat = 100;

void click(int control) { memoryHost().click(GetDlgItem(GetActiveWindow(), control), {8, 8}); }

COLORREF colorOfFile(const std::string& path) {
    const OwnedImage image(KBLLoadImage(nullptr, path.c_str(), nullptr));
    return colorOf(image.get());
}

COLORREF sepiaOf(COLORREF plain) {
    const TestFolder folder;
    savePicture(folder.path + "/a.png", plain, 60, 40, pngFormat);
    const OwnedImage image(KBLLoadImage(nullptr, (folder.path + "/a.png").c_str(), nullptr));
    Sepia(image.get(), image.get(), {0, 0, 59, 39}, 35);
    return colorOf(image.get());
}

struct FilterDialog : testing::Test {
    WidgetGround ground{1200, 780};
    const TestFolder folder;
    std::vector<std::string> files;
    RunningCore core;

    void SetUp() override {
        SettingsWriteInt("Dialogs\\Filters\\Sepia", "SepiaAge", 35);
        SettingsWriteDword("Dialogs\\Filter", "AutoPreview", 0);
    }
    void add(const std::string& name, int format = pngFormat) {
        files.push_back(folder.path + "/" + name);
        savePicture(files.back(), color, 60, 40, format);
    }
    int run(const std::vector<std::function<void()>>& steps) {
        for (const auto& step : steps)
            memoryHost().later(step);
        return CFilterDlg(ground, SepiaPage, nullptr, files).DoModal();
    }
};

TEST_F(FilterDialog, ChangesTheFileAndKeepsItsSettings) {
    add("a.png");
    EXPECT_EQ(run({[] { click(AutoPreview); }, [] { click(ApplyFilter); }}), IDOK);
    EXPECT_EQ(colorOfFile(files[0]), sepiaOf(color));
    EXPECT_EQ(SettingsReadDword("Dialogs\\Filter", "AutoPreview", 7), 1u);
    EXPECT_EQ(run({[] { EXPECT_FALSE(IsWindowEnabled(GetDlgItem(GetActiveWindow(), PreviewNow))); },
                   [] { memoryHost().press(VK_ESCAPE); }}),
              IDCANCEL);
    EXPECT_EQ(colorOfFile(files[0]), sepiaOf(color)) << "cancelled";
}

TEST_F(FilterDialog, HasNothingToDoWithAFileThatCantBeRead) {
    add("a.png");
    ASSERT_TRUE(replaceFile(files[0], "no picture"));
    EXPECT_EQ(run({[] { click(ApplyFilter); }, [] { memoryHost().press(VK_ESCAPE); }}), IDCANCEL);
    EXPECT_EQ(readTextFile(files[0]).valueOr({}), "no picture");
}

TEST_F(FilterDialog, TakesOneFileAfterTheOther) {
    add("a.png");
    add("b.jpeg", 90);
    EXPECT_EQ(run({[&] { click(ApplyFilter); },
                   [&] {
                       EXPECT_EQ(colorOfFile(files[0]), sepiaOf(color));
                       EXPECT_TRUE(GetWindowText(GetActiveWindow()).ends_with("b.jpeg"));
                       click(ApplyFilter);
                   }}),
              IDOK);
    EXPECT_TRUE(isNear(colorOfFile(files[1]), sepiaOf(color))) << "under its own name";
}

TEST_F(FilterDialog, ChangesAllFilesUpToOneThatFails) {
    for (const char* name : {"a.png", "b.png", "c.png", "d.png"})
        add(name);
    ASSERT_TRUE(replaceFile(files[2], "no picture"));
    EXPECT_EQ(run({[] { click(ApplyToAll); }, [] { memoryHost().press(VK_RETURN); }, // the message
                   [] { memoryHost().press(VK_ESCAPE); }}),
              IDCANCEL);
    EXPECT_EQ(colorOfFile(files[1]), sepiaOf(color));
    EXPECT_EQ(colorOfFile(files[3]), color);
    files = {files[0], files[3]};
    EXPECT_EQ(run({[] { click(ApplyToAll); }}), IDOK);
    EXPECT_EQ(colorOfFile(files[1]), sepiaOf(color));
}

TEST_F(FilterDialog, GivesTheEditorItsPicture) {
    const OwnedImage image(KBLCreateImage(30, 20, 24));
    CFilterDlg dialog(ground, NegativePage, image.get(), "new.png");
    memoryHost().later([] { click(ApplyFilter); });
    ASSERT_EQ(dialog.DoModal(), IDOK);
    const OwnedImage result(dialog.TakeResult());
    EXPECT_EQ(colorOf(result.get()), RGB(255, 255, 255));
    EXPECT_EQ(colorOf(image.get()), 0u);
}
} // namespace
