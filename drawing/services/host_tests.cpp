/*
 * Tests the host services with the real library, an in-memory desktop and temporary files, along
 * with the measure of similar texts. Tests that need texts or message boxes start the library
 * themselves and stop it at the end, while the rest call plain functions directly.
 */
#include "drawing/services/host.h"

#include <gtest/gtest.h>

#include "drawing/services/library.h"
#include "drawing/services/text_similarity.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/test_window.h"

namespace {
TEST(HostServices, FindTexts) {
    EXPECT_EQ(KmfLoadString(2046), nullptr); // before the library has started
    KmfInit(0, 0, nullptr);
    char* text = KmfLoadString(2046);
    const char* shown = nullptr;
    EXPECT_EQ(GetSpecialNameText("@#!BASE_LAYER", &shown), S_OK);
    ASSERT_TRUE(text && shown);
    EXPECT_STREQ(text, shown);
    KmfFreeLoadedString(text);
    // Names must match exactly, including case. The pointer left by the successful call must also
    // be reset to null.
    for (const char* other : {"@#!base_layer", "@#!", "Layer", ""}) {
        EXPECT_EQ(GetSpecialNameText(other, &shown), S_FALSE) << other;
        EXPECT_EQ(shown, nullptr);
    }
    EXPECT_EQ(KmfLoadString(1), nullptr);
    EXPECT_STREQ(KmfGetResourceLngExt(), ".res");
    EXPECT_GT(KmfGetSystemDiskFreeSpaceInMB(), 0);
    KmfDone(0);
}

TEST(HostServices, AskInFrontOfTheWindowThatIsUsed) {
    MemoryHost& desktop = memoryHost();
    KmfInit(0, 0, nullptr);
    const TestWindow main{"main", {0, 0, 400, 300}, {.style = WS_VISIBLE | WS_POPUP}};
    const TestWindow large{"large", {0, 0, 500, 400}, {.style = WS_VISIBLE | WS_POPUP}};
    // The two windows take turns in front, so an owner chosen once, or by size, would fail in one
    // of the rounds.
    for (const HWND used : {main.handle, large.handle}) {
        SetForegroundWindow(used);
        desktop.pump();
        // Queued beforehand, as KmfMessageBox() returns only when the box is closed. The task runs
        // while the box is open, and its Return key ends it with IDOK.
        desktop.later([&] {
            EXPECT_EQ(GetWindow(GetActiveWindow(), GW_OWNER), used);
            EXPECT_FALSE(IsWindowEnabled(used));
            desktop.press(VK_RETURN);
        });
        EXPECT_EQ(KmfMessageBox(2046, MB_OK, 0), IDOK);
    }
    KmfDone(0);
}

TEST(HostServices, ScrollNearEdges) {
    const RECT area = {0, 0, 100, 100};
    // 80 lies within 25 of the bottom, and a corner scrolls in both directions. The mouse at 100
    // is already outside, because the right edge doesn't belong to the area.
    const struct {
        POINT mouse;
        SIZE step;
    } cases[] = {{{10, 50}, {-20, 0}}, {{50, 80}, {0, 20}}, {{99, 0}, {20, -20}}, {{50, 50}, {}}, {{100, 50}, {}}};
    for (const auto& test : cases) {
        SIZE step;
        EXPECT_EQ(KmfDetectAutoScrollingDirect(&area, &test.mouse, &step), test.step != SIZE{});
        EXPECT_EQ(step, test.step) << test.mouse.x;
    }
}

TEST(HostServices, KnowEmptyDrawingFiles) {
    const TestFolder folder;
    // The upper-case extension shows that case doesn't matter.
    const std::string empty = folder.path + "/new.KMF", full = folder.path + "/full.kmf";
    (void)replaceFile(empty, "");
    (void)replaceFile(full, "x");
    EXPECT_TRUE(IsNativeDocumentFile(empty));
    EXPECT_FALSE(IsNativeDocumentFile(full));
    EXPECT_FALSE(IsNativeDocumentFile(folder.path + "/missing.kmf"));
    EXPECT_EQ(SwapDoubleByteChar(0x82A0), 0xA082);
    EXPECT_EQ(SwapDoubleByteChar(0x41), 0x41);
}

TEST(TextSimilarity, CountsWhatBothHave) {
    EXPECT_EQ(StringSimilarity("", ""), 1);
    EXPECT_EQ(StringSimilarity("abc", ""), 0);
    EXPECT_EQ(StringSimilarity("abc", "xyz"), 0);
    // Twice the common characters, divided by the length of both texts: 2 * 3 / 8 here, and 2 * 5
    // / 15 for the font names below. Two empty texts count as equal.
    EXPECT_EQ(StringSimilarity("abcd", "abed"), 0.75);
    EXPECT_EQ(StringSimilarity("Arial", "Arial Bold"), 10.0 / 15);
    EXPECT_EQ(StringSimilarity("same", "same"), 1);
}
} // namespace
