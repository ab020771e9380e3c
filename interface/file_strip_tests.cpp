#include "interface/mass_file_frame.h"
#include "interface/own_messages.h"
#include "interface/test_ground.h"
#include "interface/test_image.h"
#include "platform/windows/theme.h"

#include <gtest/gtest.h>

namespace {
struct Dialog : ControlGround {
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == MSG_STRIP_FILE_CHOSEN) hear(reinterpret_cast<const CThumbItem*>(lParam)->path);
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

std::vector<CThumbItem> files(int count) {
    std::vector<CThumbItem> all;
    for (int i = 0; i < count; ++i)
        all.push_back({"/photos/" + std::to_string(i), placeImage(40, 20, 200)});
    return all;
}

struct Strip : CFileStrip {
    Strip()
        : CFileStrip(Arrangement::Column, 4) {}
    using CItemScrollView::GetItemRect;
    using CItemScrollView::IsItemVisible;
};

TEST(FileStrip, TellsItsDialogWhichFileIsChosen) {
    Dialog dialog;
    CMassFileFrame frame;
    frame.list.SetItems(files(3)); // before the window is created
    EXPECT_TRUE(frame.Create(dialog, {0, 0, 100, 250}));
    EXPECT_EQ(frame.list.GetSelection(), 0);
    EXPECT_EQ(GetNextDlgTabItem(dialog, nullptr, false), HWND(frame.list));

    memoryHost().click(frame.list, {20, 80});
    EXPECT_EQ(takeHeard(), "/photos/1");
    memoryHost().click(frame.list, {20, 80});
    EXPECT_EQ(takeHeard(), "") << "it is the chosen one already";
    memoryHost().click(frame.list, {20, 20}, 2);
    EXPECT_EQ(takeHeard(), "/photos/0") << "with the right button, too";
    EXPECT_EQ(frame.list.GetSelection(), 0);

    EXPECT_FALSE(frame.list.SelectItem(3));
    EXPECT_TRUE(frame.list.SelectItem(2, CFileStrip::Notify::Nobody));
    frame.list.RemoveSelected();
    EXPECT_EQ(takeHeard(), "/photos/1") << "the new last one";
    frame.list.RemoveSelected(CFileStrip::Notify::Nobody);
    frame.list.RemoveSelected();
    EXPECT_EQ(takeHeard(), "");
    EXPECT_EQ(frame.list.GetSelectedItem(), nullptr);
}

TEST(FileStrip, FitsPicturesIntoTheirCells) {
    Dialog dialog;
    Strip strip;
    strip.SetItems(files(10));
    strip.Create(dialog, 1, {0, 0, 80, 200});
    memoryHost().pump();
    EXPECT_EQ(strip.GetItemRect(1), (RECT{4, 66, 62, 124}));
    EXPECT_TRUE(strip.IsItemVisible(3));
    EXPECT_FALSE(strip.IsItemVisible(4));
    // A thumbnail of 40 x 20 is enlarged to 58 x 29 and centred.
    const std::pair<POINT, bool> isPicture[] = {
        {{4, 19}, true}, {{61, 46}, true}, {{33, 16}, false}, {{33, 49}, false}};
    for (const auto& [point, expected] : isPicture)
        EXPECT_EQ(GetBValue(pixelAt(strip, point.x, point.y)) == 200, expected) << point.x << ", " << point.y;
    EXPECT_EQ(pixelAt(strip, 3, 3), GetSysColor(COLOR_HIGHLIGHT));
    EXPECT_NE(pixelAt(strip, 3, 65), GetSysColor(COLOR_HIGHLIGHT));
}
} // namespace
