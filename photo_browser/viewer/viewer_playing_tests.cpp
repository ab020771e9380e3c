// Tests of animations and films in the viewer.
#include "photo_browser/viewer/test_viewer.h"
#include "platform/media/player.h"
#include "platform/windows/controls/track_bar.h"

namespace {
const std::string fixtures = "photo_browser/viewer/fixtures/";

struct ViewerPlaying : ViewerTest {
    // Returns the colours of three cells in the middle, each 20 pixels wide: red, green, blue, yellow or white.
    std::string cells() {
        // Handles pending messages first, so that the pixels show the result of the last change.
        desktop.pump();
        const RECT area = viewer.GetDisplayRect();
        std::string seen;
        for (const int x : {-20, 0, 20}) {
            const COLORREF color = desktop.pixel(viewer, {area.width() / 2 + x, area.height() / 2});
            // Each channel above 200 adds its bit: red 1, green 2, blue 4. Yellow is 1 + 2 = 3 and
            // picks y, white is 7 and picks w. Blue alone is 4 and is mapped to index 5, where the
            // string has its b.
            const int channels = (GetRValue(color) > 200) + 2 * (GetGValue(color) > 200) + 4 * (GetBValue(color) > 200);
            seen += "-rgy b w"[channels == 4 ? 5 : channels];
        }
        return seen;
    }
    std::string at(double position) {
        viewer.SeekTo(position);
        return cells();
    }
    int frameNow() const { return int(viewer.GetPlayback()->GetPosition()); }
    void click() { SendMessage(viewer, WM_LBUTTONDOWN); } // sent directly, so that no time passes
};

TEST_F(ViewerPlaying, FramesLookAlikeFromEverySide) {
    show(fixtures + "cells.gif");
    viewer.Pause();
    const std::string frames[] = {"rrr", "grr", "wbr", "wry"};
    // Jumps forwards, backwards and over several frames, since a frame must not depend on what was
    // shown before it.
    for (const int frame : {0, 1, 2, 3, 1, 3, 2, 0, 3, 0})
        EXPECT_EQ(at(frame), frames[frame]) << frame;
    // Positions are rounded to the nearest frame, 1.5 upwards to 2, and limited to the first and
    // the last frame.
    EXPECT_EQ(at(1.4), "grr");
    EXPECT_EQ(at(1.5), "wbr");
    EXPECT_EQ(at(100), "wry");
    EXPECT_EQ(at(-1), "rrr");
    // The title counts from 1, so frame 0 is the first of four.
    EXPECT_EQ(title(), "cells.gif (1/4)");
}

TEST_F(ViewerPlaying, AnimationsPlayTheirLoopsInTime) {
    show(fixtures + "cells.gif"); // four frames of 100, 50, 100 and 100 ms, two loops
    EXPECT_TRUE(viewer.IsPlaying());
    const int start = frameNow();
    EXPECT_EQ(start, 0);
    // One loop takes 350 ms. The next 150 ms cover frames 0 and 1 of the second loop, and 25 ms
    // more lead into frame 2.
    desktop.advance(350 + 150 + 25);
    EXPECT_EQ(frameNow(), 2);
    // Now 1525 ms have passed, more than the 700 ms of both loops, so the animation rests on its
    // last frame.
    desktop.advance(1000);
    EXPECT_EQ(frameNow(), 3);
    EXPECT_FALSE(viewer.IsPlaying()) << "its button offers to play it again";
    desktop.advance(1000);
    EXPECT_EQ(frameNow(), 3);

    click(); // starts again with both loops
    EXPECT_TRUE(viewer.IsPlaying());
    EXPECT_EQ(frameNow(), 0);
    // This is 25 ms into the second loop. If only one loop were played again, frame 3 would be
    // seen here.
    desktop.advance(350 + 25);
    EXPECT_EQ(frameNow(), 0);
    desktop.advance(125);
    click();
    EXPECT_FALSE(viewer.IsPlaying());
    // The click came 500 ms after the start, which is 150 ms into the second loop and just where
    // frame 1 changes to frame 2. The test therefore reads the frame and only checks that it
    // stays.
    const int paused = frameNow();
    desktop.advance(1000);
    EXPECT_EQ(frameNow(), paused);
}

TEST_F(ViewerPlaying, TheSliderAndItsButtonsWork) {
    show(fixtures + "cells.gif");
    std::vector<HWND> controls; // play, stop and the slider
    // Nested windows are visited too, so the bar is found together with its controls.
    EnumChildWindows(viewer, [&](HWND child) {
        if (IsWindowVisible(child)) controls.push_back(child);
        return true;
    });
    ASSERT_EQ(controls.size(), 4u); // the three controls and their bar
    // The ids repeat those of viewer_play_bar.cpp, where they are local: 25035 is the play button,
    // 25036 the slider and 25037 the stop button.
    const auto find = [&](int id) {
        return *std::ranges::find_if(controls, [&](HWND each) { return GetWindowLong(each, GWL_ID) == id; });
    };
    desktop.click(find(25035), {8, 8});
    EXPECT_FALSE(viewer.IsPlaying());
    const HWND slider = find(25036);
    RECT thumb;
    SendMessage(slider, TBM_GETTHUMBRECT, 0, LPARAM(&thumb));
    // The drag must start on the thumb, since a press beside it would move the slider by a page.
    const POINT grip{(thumb.left + thumb.right) / 2, (thumb.top + thumb.bottom) / 2};
    desktop.drag(slider, grip, {GetClientRect(slider).right, grip.y});
    EXPECT_EQ(frameNow(), 3);
    SetFocus(slider);
    desktop.press(VK_LEFT);
    EXPECT_EQ(frameNow(), 2);
    desktop.click(find(25037), {8, 8});
    EXPECT_EQ(frameNow(), 0);
}

TEST_F(ViewerPlaying, TheNextFilePlaysIfThisOneDid) {
    const std::string gif = fixtures + "cells.gif", flic = fixtures + "colors.flc";
    show(gif);
    viewer.Pause();
    show(flic);
    EXPECT_FALSE(viewer.IsPlaying());
    EXPECT_TRUE(isNear(middle(), RGB(255, 0, 0)));
    viewer.Play();
    desktop.advance(40 + 2 * 25);
    EXPECT_TRUE(isNear(middle(), RGB(0, 255, 0)));
    // A still picture can't play, but it doesn't end the playing mode either: the GIF after it
    // starts by itself, because the animation before it was playing.
    show(picture("still.jpg", RGB(9, 9, 9)));
    EXPECT_FALSE(viewer.IsPlaying());
    show(gif);
    EXPECT_TRUE(viewer.IsPlaying());
}

TEST_F(ViewerPlaying, FilmsShowTheirPictureAndAreNeverKept) {
    if (!mediaAvailable()) GTEST_SKIP() << "built without media";
    const std::string film = "platform/media/fixtures/film.avi"; // red for 0.3 seconds, then blue for the same time
    // Polls until the colour appears. The limits of 200 and 90 also accept colours that aren't
    // pure.
    const auto shows = [&](auto strong, auto weak) {
        return pumpUntil([&] {
            desktop.pump();
            return strong(middle()) > 200 && weak(middle()) < 90;
        });
    };
    const auto isRed = [&] { return shows(GetRValue, GetBValue); };
    const auto isBlue = [&] { return shows(GetBValue, GetRValue); };
    show(film);
    EXPECT_TRUE(viewer.IsPlaying());
    EXPECT_TRUE(isBlue());
    viewer.Stop();
    EXPECT_TRUE(isRed());
    // 0.45 seconds lie in the blue part, which lasts from 0.3 to 0.6 seconds.
    viewer.SeekTo(0.45);
    EXPECT_TRUE(isBlue());
    EXPECT_EQ(title(), "film.avi (00:00)");

    // Pausing the loading drops the film. Afterwards it is loaded anew and shows its red start
    // instead of the blue position from before, and it doesn't play, since it had been stopped.
    viewer.PauseLoading(true);
    EXPECT_FALSE(viewer.GetShown());
    viewer.PauseLoading(false);
    EXPECT_TRUE(isRed());
    EXPECT_FALSE(viewer.IsPlaying());
}
} // namespace
