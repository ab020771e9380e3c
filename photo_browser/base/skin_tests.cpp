/*
 * Checks loading and drawing with the real skin files. The first test makes damaged copies of the
 * default skin and expects each failure to leave the loaded skin as it was; the second draws into
 * a memory bitmap and compares single pixels with the theme's colours.
 */
#include <gtest/gtest.h>

#include "photo_browser/base/test_program.h"
#include "platform/base/file.h"
#include "platform/base/places.h"
#include "platform/classes/device_contexts.h"

namespace {
// The program must stay the first member: members are initialised in this order, and the reference
// is taken from the program's current skin.
struct Skins : testing::Test {
    TestProgram program;
    CSkin& skin = *GetAppSkin();
};
} // namespace

TEST_F(Skins, OneThatIsDamagedLeavesTheOtherAlone) {
    const std::string name = "damaged.ksk", file = GetSkinsFolder() + name; // in the folder of the real skins
    // Not the default skin, so that an unwanted return to the default would show in the name.
    ASSERT_TRUE(skin.Load("light.ksk"));
    const COLORREF window = skin.GetTheme()[Color::Window];
    std::string bytes = readTextFile(GetSkinsFolder() + defaultSkinName).valueOr({});
    bytes[2500] ^= 0x55; // damages one of the images for this resolution
    // One changed byte, a file cut off after 3000 bytes, and an empty file.
    for (const std::string& damaged : {bytes, bytes.substr(0, 3000), std::string()}) {
        ASSERT_TRUE(File::open(file, FileMode::create)->write(damaged));
        const auto loaded = skin.Load(name);
        ASSERT_FALSE(loaded);
        EXPECT_NE(loaded.error().text.find(name), std::string::npos) << loaded.error().text;
        EXPECT_EQ(skin.GetTheme()[Color::Window], window);
        EXPECT_EQ(skin.GetName(), "light.ksk");
    }
    EXPECT_TRUE(deleteFile(file));
    EXPECT_TRUE(skin.Load("gone.ksk"));
    EXPECT_EQ(skin.GetName(), defaultSkinName);
    EXPECT_TRUE(skin.Load("../Skins/light.ksk")); // names must not lead out of the folder
    EXPECT_EQ(skin.GetName(), defaultSkinName);
}

TEST_F(Skins, FramesFillTheirEdgesAndButtonsTheirStates) {
    const CMemoryDC dc(nullptr, {200, 100});
    const COLORREF before = RGB(1, 2, 3);
    FillSolidRect(dc, RECT{0, 0, 200, 100}, before);
    skin.DrawMainFrame(dc, 10, 10, 190, 90);
    const COLORREF line = skin.GetTheme()[Color::WindowBorder];
    // The right and bottom sides of the frame are exclusive, so its last pixels are at 189 and 89.
    for (const POINT at : {POINT{10, 10}, {189, 10}, {10, 89}, {189, 89}, {100, 10}, {100, 89}, {10, 50}, {189, 50}})
        EXPECT_EQ(GetPixel(dc, at.x, at.y), line) << at.x << " " << at.y;
    EXPECT_EQ(GetPixel(dc, 100, 60), before); // the window's content isn't painted over
    // A frame of width 0 must draw nothing, not even its corners.
    skin.DrawMainFrame(dc, 50, 60, 50, 80);
    EXPECT_EQ(GetPixel(dc, 50, 70), before);

    FillSolidRect(dc, RECT{0, 0, 200, 100}, before);
    skin.DrawButton(dc, {0, 0}, SkinClose, SkinNormal);
    EXPECT_EQ(GetPixel(dc, 4, 14), before); // transparent
    skin.DrawButton(dc, {0, 0}, SkinClose, SkinHot);
    EXPECT_EQ(GetPixel(dc, 4, 14), skin.GetTheme()[Color::CaptionHot]);
    EXPECT_EQ(skin.GetPartSize(SkinClose), (SIZE{34, 28}));
    // The count is one past the last element and therefore out of range.
    EXPECT_EQ(skin.GetElement(SkinElementCount), 0);
}
