/*
 * Tests the rebar that keeps its layout in the settings, the toolbar with pictures and the button
 * with a menu. The tests create real windows on a WidgetGround and read back band data or single
 * pixels. Both rebar tests use the same settings section and therefore delete it before they
 * begin. Toolbar and button tests send input or change states first, then compare colours at fixed
 * positions, so they depend on the sizes of buttons and pictures.
 */
#include "interface/drop_down_button.h"
#include "interface/image_list_toolbar.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/widgets/persistent_rebar.h"
#include "photo_browser/widgets/test_widgets.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/graphics/scale.h"

namespace {

// ---- the rebar ------------------------------------------------------------------------------------------------------

const std::string testSection = "Rebars\\Test";

struct Bar : CPersistentReBar {
    explicit Bar(HWND parent)
        : CPersistentReBar(testSection) {
        Create({0, 0, 400, 0}, parent, 1);
        for (int id : {1, 2, 3}) {
            // The child has to exist before its band, which takes its window handle. Index -1
            // appends the band, so a new bar has the order "123".
            children[id - 1].Create(*this, id);
            InsertBand(-1, {.fMask = RBBIM_STYLE | RBBIM_CHILD | RBBIM_CHILDSIZE | RBBIM_SIZE | RBBIM_ID,
                            .fStyle = RBBS_GRIPPERALWAYS,
                            .hwndChild = children[id - 1],
                            .cxMinChild = 50,
                            .cyMinChild = 22,
                            .cx = 100,
                            .wID = UINT(id)});
        }
    }
    // Returns the ids of the bands, with a slash before each band that begins a line: "12/3".
    std::string order() const {
        std::string all;
        for (int i = 0; i < GetBandCount(); ++i) {
            REBARBANDINFO band{.fMask = RBBIM_STYLE | RBBIM_ID};
            GetBandInfo(i, band);
            all += (band.fStyle & RBBS_BREAK ? "/" : "") + std::to_string(band.wID);
        }
        return all;
    }
    CStatic children[3];
};

TEST(PersistentReBar, KeepsTheArrangement) {
    SettingsDeleteKeyTree(testSection);
    WidgetGround ground;
    {
        Bar bar(ground);
        bar.LoadLayout();
        EXPECT_EQ(bar.order(), "123") << "nothing is stored yet";
        // The third band goes to the front: "123" becomes "312". Index 1 is then the band with id
        // 1, and its line break below makes this "3/12".
        bar.MoveBand(2, 0);
        // RBBIM_STYLE replaces the whole style, so the gripper has to be named again or it would
        // be lost.
        REBARBANDINFO second{.fMask = RBBIM_STYLE | RBBIM_SIZE, .fStyle = RBBS_BREAK | RBBS_GRIPPERALWAYS, .cx = 150};
        bar.SetBandInfo(1, second);
        // Nothing is saved explicitly, so the arrangement must be in the settings once the window
        // is destroyed.
        DestroyWindow(bar);
    }
    Bar bar(ground);
    bar.LoadLayout();
    EXPECT_EQ(bar.order(), "3/12");
    REBARBANDINFO band{.fMask = RBBIM_SIZE};
    bar.GetBandInfo(1, band);
    EXPECT_EQ(band.cx, 150);

    // The larger scale applies only while the layout is loaded: the stored width of 150 becomes
    // 150 * 1.5 = 225. It is reset at once so that later tests run at scale 1.
    setScreenScale(1.5);
    bar.LoadLayout();
    setScreenScale(1);
    bar.GetBandInfo(1, band);
    EXPECT_EQ(band.cx, 225);
}

TEST(PersistentReBar, TakesWhatADamagedLayoutStillSays) {
    SettingsDeleteKeyTree(testSection);
    WidgetGround ground;
    // The count is far above the three bands of the bar, and only entries 0 and 1 are written.
    SettingsWriteInt(testSection, "BandCount", 70);
    SettingsWriteInt(testSection, "ID_0", 2);
    SettingsWriteInt(testSection, "cx_0", 70000);
    // There is no such band, so the width and the line break apply to the second one.
    SettingsWriteInt(testSection, "ID_1", 99);
    SettingsWriteInt(testSection, "cx_1", 120);
    SettingsWriteDword(testSection, "BreakLine_1", 1);
    Bar bar(ground);
    bar.LoadLayout();
    // Entry 0 moves band 2 to the front, which gives "213". The break of entry 1 then falls on the
    // band at index 1, whose id is 1.
    EXPECT_EQ(bar.order(), "2/13");
    REBARBANDINFO band{.fMask = RBBIM_SIZE};
    bar.GetBandInfo(0, band);
    // The stored 70000 is limited to 65535.
    EXPECT_EQ(band.cx, 65535);
}

// ---- toolbars -------------------------------------------------------------------------------------------------------

enum Command : UINT { First = 1, Second, Place, Fourth, Narrow };

// Five buttons but only three pictures, so a test can see which buttons take one. The index of a
// button is its command less 1: Fourth is at index 3.
struct ToolBar : CImageListToolBar {
    explicit ToolBar(HWND parent) {
        CWnd::Create(parent, 7, {0, 0, 400, 22}, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN);
        for (int command : {First, Second, Place, Fourth, Narrow})
            InsertButton(command - 1, {command - 1, command});
        for (const UINT picture : {BackPicture, CropPicture, SavePicture})
            AddImage(picture);
    }
    // Checks whether a button shows this picture, comparing all pixels that aren't transparent.
    bool shows(int index, UINT picture, int shift) {
        // Lets pending paint messages through before pixels are read.
        memoryHost().pump();
        const RECT rect = GetItemRect(index);
        const CBitmap bitmap = LoadBitmap(GetResourceModule(), picture);
        const CMemoryDC source(nullptr);
        const Selected selected(source, bitmap);
        for (int y = 0; y < 15; ++y)
            for (int x = 0; x < 16; ++x) {
                const COLORREF color = GetPixel(source, x, y);
                const POINT at{rect.left + 3 + shift + x, rect.top + 3 + shift + y};
                // This grey counts as transparent, so the ground behind the picture doesn't
                // matter.
                if (color != RGB(192, 192, 192) && memoryHost().pixel(*this, at) != color) return false;
            }
        return true;
    }
};

TEST(ImageListToolBar, ControlsTakeNoPictures) {
    WidgetGround ground;
    ToolBar bar(ground);
    CStatic control;
    control.Create(bar, 50, {0, 0, 145, 20}, WS_CHILD);
    bar.PlaceControl(control, Place, 145, 1);
    RECT place;
    GetWindowRect(control, &place);
    EXPECT_EQ(place.left, bar.GetItemRect(2).left);
    EXPECT_EQ(place.top, 1);
    // The control was created without WS_VISIBLE, so PlaceControl() has shown it.
    EXPECT_TRUE(IsWindowVisible(control));
    EXPECT_TRUE(bar.shows(0, BackPicture, 0));
    EXPECT_TRUE(bar.shows(3, SavePicture, 0)) << "the fourth button has the third picture";

    // Hidden so that it can't cover the pixels read below when the buttons move.
    ShowWindow(control, SW_HIDE);
    // A separator of 8 pixels is drawn as a line; other widths leave room for a control.
    for (const int width : {8, 9}) {
        bar.SetButtonInfo(1, Second, TBSTYLE_SEP, width);
        memoryHost().pump();
        const int x = bar.GetItemRect(1).left + 3;
        EXPECT_EQ(pixelAt(bar, x, 10) == GetSysColor(COLOR_BTNSHADOW), width == 8);
        // At width 9 the second button takes no picture any more, so the fourth gets the second
        // one, CropPicture. At width 8 it doesn't.
        EXPECT_EQ(bar.shows(3, CropPicture, 0), width == 9);
    }
}

TEST(ImageListToolBar, ShowsStates) {
    WidgetGround ground;
    ToolBar bar(ground);
    memoryHost().pump();
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    EXPECT_EQ(pixelAt(bar, 0, 0), face) << "no frame at rest";

    bar.SetButtonState(0, TBSTATE_ENABLED | TBSTATE_CHECKED);
    EXPECT_TRUE(bar.shows(0, BackPicture, 1)) << "lower and to the right";
    EXPECT_EQ(pixelAt(bar, 0, 0), GetSysColor(COLOR_BTNSHADOW));
    // The last pixel of a button of 23 by 22. Shadow at the upper left and highlight at the lower
    // right make it look pressed.
    EXPECT_EQ(pixelAt(bar, 22, 21), GetSysColor(COLOR_BTNHIGHLIGHT));
    // This pixel is inside the frame but outside the picture, which begins at 4 when shifted.
    // RGB() keeps only 8 bits per channel, so the face colour must not exceed 215 in any of them.
    EXPECT_EQ(pixelAt(bar, 2, 2), RGB(GetRValue(face) + 40, GetGValue(face) + 40, GetBValue(face) + 40));

    // Without TBSTATE_ENABLED the button is disabled.
    bar.SetButtonState(0, 0);
    EXPECT_FALSE(bar.shows(0, BackPicture, 0));
    int brightest = 0;
    for (int y = 0; y < 22; ++y)
        for (int x = 0; x < 23; ++x)
            brightest = std::max<int>(brightest, GetRValue(pixelAt(bar, x, y)));
    EXPECT_NEAR(brightest, GetRValue(themeColor(Color::IconDisabled)), 2);
}

// ---- buttons with a menu --------------------------------------------------------------------------------------------

TEST(DropDownButton, PictureGivesTheCommandAndArrowTheMenu) {
    WidgetGround ground;
    CDropDownButton button(BackPicture);
    button.Create(ground, 9, {0, 0, CDropDownButton::GetWidth(), 22});
    ShowWindow(button, SW_SHOW);
    // The handler captures this by reference, so the test can change its answer between clicks.
    int answer = 1;
    button.SetDropDownHandler([&](HWND) {
        hear("menu");
        // The click that closes the menu is still in the queue when the menu has closed.
        if (answer == 0) PostMessage(button, WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(30, 10));
        return answer;
    });
    memoryHost().click(button, {10, 10});
    // The 9 is the id of the button; the menu handler wasn't called.
    EXPECT_EQ(takeHeard(), "9:0");
    memoryHost().click(button, {30, 10});
    EXPECT_EQ(takeHeard(), "menu");
    answer = 0;
    // The handler now posts another press on the arrow. If the button took it, "menu" would be
    // heard twice.
    memoryHost().click(button, {30, 10});
    EXPECT_EQ(takeHeard(), "menu") << "it doesn't open again";

    const COLORREF face = GetSysColor(COLOR_BTNFACE), light = GetSysColor(COLOR_BTNHIGHLIGHT);
    memoryHost().moveTo(button, {30, 10});
    EXPECT_EQ(pixelAt(button, 0, 5), light);
    // The arrow's part begins at x = 23, so this is its left edge.
    EXPECT_EQ(pixelAt(button, 23, 5), light) << "both parts have a frame";
    memoryHost().moveTo(ground, {200, 200});
    EXPECT_EQ(pixelAt(button, 0, 5), face);
}
} // namespace
