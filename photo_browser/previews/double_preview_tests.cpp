/*
 * Checks the double preview through its public methods, its buttons and its two panes, which the
 * fixture finds among the child windows. A typical test sets a picture, stores a filter in the
 * fixture and calls SetResult(0), which makes the preview fetch that filter and run it in the
 * background. The checks therefore pump messages until the expected state is reached. Uniform grey
 * pictures make a single pixel enough to tell which result is on view, and atomic counters tell
 * how often and at which scale the filter ran.
 */
#include "photo_browser/previews/double_preview.h"

#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/core/image_sources.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/stopping.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/widgets/test_widgets.h"
#include "platform/base/events.h"

#include <atomic>
#include <gtest/gtest.h>

namespace {
constexpr const char* section = "Test\\Preview";
// Passed to advance() where a test waits for the run on the whole picture that follows the quick
// one.
constexpr int restTime = 300;

HIMAGE grey(int width, int height, int level = 0) {
    const HIMAGE image = KBLCreateImageFast(width, height, 24, 0);
    IPLImageFillByColor(image, 0, RGB(level, level, level));
    return image;
}

struct Preview : testing::Test {
    Preview() {
        // The mode is kept in the settings, and the last test leaves 2 there. Without this reset a
        // later fixture could start with a hidden pane.
        SettingsWriteInt(section, "previewMode", 0);
        create();
    }
    void create() {
        preview.Create(ground, {0, 0, 406, 228}, section, [this] { return filter; }); // each pane has 200 x 200 pixels
        std::vector<CImagePreview*> panes;
        for (HWND child = GetWindow(preview, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            if (auto* pane = objectOf<CImagePreview>(child)) panes.push_back(pane);
        ASSERT_EQ(panes.size(), 2u);
        // The order of the child windows isn't relied on: the left pane is the source. This holds
        // side by side, which the constructor has just set.
        if (GetWindowRect(*panes[0]).left > GetWindowRect(*panes[1]).left) std::swap(panes[0], panes[1]);
        source = panes[0], result = panes[1];
    }
    // Waits until the middle of the result pane shows the expected level, and returns the level shown at last.
    int shown(int expected) {
        const auto level = [&] { return int(GetRValue(memoryHost().pixel(*result, {99, 99}))); };
        pumpUntil([&] {
            memoryHost().pump();
            return level() == expected;
        });
        return level();
    }
    // Sets a filter that returns a uniform image of that level.
    void useLevel(int level, PreviewFilter::Reach reach = PreviewFilter::Pixels) {
        // The level is copied into the filter, so a run that started earlier keeps its own level
        // when a test calls useLevel again.
        filter = {reach, [this, level](HIMAGE part, float scale, const std::stop_token&) {
                      lastWidth = KBLWidth(part);
                      lastScale = scale;
                      ++runs;
                      return grey(KBLWidth(part), KBLHeight(part), level);
                  }};
    }

    // The order of these members matters: they are destroyed from last to first, so the preview
    // goes before the counters and the filter that it uses, and before the window that it lies on.
    WidgetGround ground{500, 300};
    PreviewFilter filter;
    std::atomic<int> runs = 0, lastWidth = 0;
    std::atomic<float> lastScale = 0;
    CDoublePreview preview;
    CImagePreview *source = nullptr, *result = nullptr;
};

TEST_F(Preview, FiltersWhatIsSeenAsLargeAsItIsSeen) {
    preview.SetImage(grey(2000, 1000));
    useLevel(50);
    preview.SetResult(0);
    EXPECT_EQ(shown(50), 50);
    // The pane is 200 pixels wide with a border of 1 pixel on both sides, which leaves 198. The
    // scale is 198 / 2000 = 0.099.
    EXPECT_EQ(lastWidth, 198) << "inside of the pane's frame";
    EXPECT_NEAR(lastScale, 0.099, 0.001);
    EXPECT_EQ(GetRValue(memoryHost().pixel(*source, {99, 99})), 0);

    // Another zoom shows another part, so the filter must run again without a call of SetResult.
    preview.SetZoom(1);
    EXPECT_TRUE(pumpUntil([&] { return memoryHost().pump(), runs == 2; }));
    EXPECT_EQ(lastWidth, 198);
    EXPECT_EQ(lastScale, 1);
    preview.SetZoom(4);
    EXPECT_TRUE(pumpUntil([&] { return memoryHost().pump(), runs == 3; }));
    // 198 pixels of the pane show 198 / 4 = 49.5 pixels of the picture.
    EXPECT_NEAR(lastWidth, 50, 1) << "not enlarged before it is filtered";
    EXPECT_EQ(shown(50), 50);

    filter = {}; // the dialog doesn't return a filter now
    preview.SetResult(grey(100, 100, 90));
    EXPECT_EQ(shown(90), 90);
    preview.SetZoom(1);
    EXPECT_EQ(shown(90), 90) << "a whole result isn't filtered again";
}

TEST_F(Preview, TheNewestSettingsWinAndTheWholePictureFollows) {
    preview.SetImage(grey(2000, 1000));
    Event allAreAskedFor(Event::manualReset);
    // The first run is held until all 100 settings have been requested, so that they pile up
    // behind it. The event stays set once it is set, so further runs of this filter would not
    // block.
    filter = {PreviewFilter::Neighbours, [&](HIMAGE part, float, const std::stop_token&) {
                  allAreAskedFor.wait();
                  return grey(KBLWidth(part), KBLHeight(part));
              }};
    preview.SetResult(0);
    for (int level = 1; level <= 100; ++level) {
        useLevel(level, PreviewFilter::Neighbours);
        preview.SetResult(0);
    }
    allAreAskedFor.set();
    EXPECT_EQ(shown(100), 100);
    EXPECT_LT(runs, 20) << "most settings were old before their turn";
    // Counts from here, to tell the run on the whole picture from the quick ones.
    runs = 0;
    EXPECT_TRUE(pumpUntil([&] { return memoryHost().advance(restTime), runs > 0; }));
    EXPECT_EQ(lastScale, 1);
    EXPECT_TRUE(
        pumpUntil([&] { return memoryHost().pump(), colorOf(preview.GetResultImage()) == RGB(100, 100, 100); }));
    EXPECT_EQ(KBLWidth(preview.GetResultImage()), 2000);
    preview.SetZoom(1);
    memoryHost().advance(restTime);
    EXPECT_EQ(shown(100), 100);
    // The one run is that on the whole picture. Its result serves for the new zoom as well, so
    // neither the zoom nor the pause may start another.
    EXPECT_EQ(runs, 1) << "it is all there";
}

TEST_F(Preview, ASlowFilterGivesWayToNewSettings) {
    preview.SetImage(grey(300, 300));
    std::atomic<bool> started = false, stopped = false;
    filter = {PreviewFilter::Pixels, [&](HIMAGE, float, const std::stop_token& stop) {
                  started = true;
                  // This filter doesn't end by itself: the test can go on only if the newer
                  // settings request a stop.
                  while (!stop.stop_requested())
                      Sleep(1);
                  stopped = StoppableEffects::AreStopped(); // then the effects of the imaging library stop, too
                  return HIMAGE(0);
              }};
    preview.SetResult(0);
    EXPECT_TRUE(pumpUntil([&] { return started.load(); }));
    useLevel(70);
    preview.SetResult(0);
    EXPECT_TRUE(pumpUntil([&] { return memoryHost().advance(10), stopped.load(); }));
    EXPECT_EQ(shown(70), 70);
}

TEST_F(Preview, ShowsResultsOfAnotherSize) {
    preview.SetImage(grey(2000, 1000));
    filter = {PreviewFilter::Picture, [](HIMAGE part, float scale, const std::stop_token&) {
                  // The filter gets the whole picture in reduced size; 1 pixel is allowed for
                  // rounding.
                  EXPECT_LE(KBLWidth(part), 2000 * scale + 1);
                  return grey(KBLWidth(part) / 2, KBLHeight(part), 60); // half as wide, like a filter that crops
              }};
    preview.SetResult(0);
    EXPECT_EQ(shown(60), 60);
    // The size is worked out from the reduced result: 99 / 0.099 = 1000. One pixel at this scale
    // stands for about 10 of the picture, hence the tolerance.
    EXPECT_NEAR(result->GetPictureSize().cx, 1000, 10);
    EXPECT_EQ(source->GetPictureSize().cx, 2000);
    EXPECT_TRUE(pumpUntil([&] { return memoryHost().advance(restTime), KBLWidth(preview.GetResultImage()) == 1000; }));
    EXPECT_EQ(result->GetPictureSize(), (SIZE{1000, 1000}));
}

TEST_F(Preview, PanesMoveTogether) {
    preview.SetImage(grey(2000, 1000));
    preview.SetZoom(1);
    // Half of the picture less half of the pane: 1000 - 99 = 901 and 500 - 99 = 401.
    EXPECT_EQ(source->GetOffset(), (POINT{901, 401})) << "the middle stays in the middle";
    memoryHost().drag(*source, {100, 100}, {50, 80});
    // The picture follows the pointer, so the offset grows by the distance moved left and up: 901
    // + 50 and 401 + 20.
    EXPECT_EQ(source->GetOffset(), (POINT{951, 421}));
    EXPECT_EQ(result->GetOffset(), source->GetOffset());

    preview.SetResult(grey(1000, 500)); // half the size
    memoryHost().drag(*source, {100, 100}, {90, 100});
    EXPECT_EQ(source->GetOffset(), (POINT{961, 421}));
    // Vertically, the middle is at 421 + 99 = 520 in the source, thus at 260 in the result, and
    // 260 - 99 = 161.
    EXPECT_EQ(result->GetOffset(), (POINT{431, 161})) << "961 + 99 is 530 * 2";
    memoryHost().drag(*result, {100, 100}, {900, 900});
    // Dragging beyond the corner stops at the edge of the picture.
    EXPECT_EQ(result->GetOffset(), (POINT{0, 0}));
    preview.SetZoom(0);
    memoryHost().drag(*source, {100, 100}, {50, 80});
    EXPECT_EQ(source->GetZoom(), 0);
}

TEST_F(Preview, ZoomsInSteps) {
    // The lists hold the zoom after each press of a button, starting from the fitted picture. A
    // value repeated at the end means that the limit is reached. The fitted scale is 198 divided
    // by the longer side, but at most 1: 198 / 300 = 0.66 lies between the steps 0.5 and 1.
    const struct {
        SIZE picture;
        std::vector<float> in, out;
    } cases[] = {{{660, 330}, {0.5F, 1, 2, 4, 8, 16, 16}, {0.25F, 0.125F, 0.125F}}, // fits at 0.3
                 {{300, 300}, {1, 2}, {0.5F, 0.25F}},
                 {{396, 396}, {1}, {0.25F}}, // fits at 0.5
                 {{100, 100}, {2, 4}, {0.5F}},
                 {{4000, 4000}, {0.25F}, {0}}}; // fitted size is smaller than the smallest step
    for (const auto& each : cases) {
        preview.SetImage(grey(each.picture.cx, each.picture.cy));
        for (const auto& [button, steps] : {std::pair(100, each.in), {101, each.out}}) {
            // Both directions start from the fitted size, not from where the other one ended.
            preview.SetZoom(0);
            for (const float step : steps) {
                SendMessage(preview, WM_COMMAND, WPARAM(button));
                EXPECT_EQ(source->GetZoom(), step) << each.picture.cx;
                EXPECT_EQ(result->GetZoom(), step) << each.picture.cx;
            }
        }
    }
}

TEST_F(Preview, RemembersWhichPanesAreShown) {
    // Reads the pane's own style, since IsWindowVisible would also depend on the windows around
    // it.
    const auto isShown = [](HWND pane) { return bool(GetWindowLong(pane, GWL_STYLE) & WS_VISIBLE); };
    // Button, visibility of source and result, and size of the result pane, which is checked even
    // while that pane is hidden. One above the other, the gap of 6 pixels leaves (200 - 6) / 2 =
    // 97 for the height.
    const std::tuple<int, bool, bool, SIZE> modes[] = {{105, true, true, {406, 97}},
                                                       {106, true, false, {406, 200}},
                                                       {107, false, true, {406, 200}},
                                                       {104, true, true, {200, 200}}};
    for (const auto& [button, before, after, size] : modes) {
        SendMessage(preview, WM_COMMAND, WPARAM(button));
        EXPECT_EQ(isShown(*source), before);
        EXPECT_EQ(isShown(*result), after);
        const RECT place = GetWindowRect(*result);
        EXPECT_EQ((SIZE{place.width(), place.height()}), size);
    }
    SendMessage(preview, WM_COMMAND, 106);
    DestroyWindow(preview);
    // 2 is BeforeOnly, the mode that button 106 has chosen.
    EXPECT_EQ(SettingsReadInt(section, "previewMode", 0), 2);
}
} // namespace
