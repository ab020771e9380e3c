// Runs slide shows on a desktop in memory, while a script simulates user input.
#include <deque>
#include <thread>

#include "photo_browser/base/application.h"
#include "photo_browser/slides/slide_caption.h"
#include "photo_browser/slides/slide_show_window.h"
#include "photo_browser/slides/slide_strip.h"
#include "photo_browser/viewer/test_viewer.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/media/player.h"
#include "platform/windows/modal_loop.h"

namespace {
// Time that passes per unsuccessful check of a condition. The show's own timer has 100 ms, so it
// ticks at about every second check.
constexpr int tick = 50;  // milliseconds
constexpr int cell = 102; // width of a thumbnail in the strip

// Runs a test's script inside the show. A test first queues parts with then(), thenWait() and
// thenPress(); run() then blocks in RunSlideShow(), while follow() has the desktop call it again
// and again to carry out the parts. Expected captions have the form "2/5 b": position, count and
// letter of the slide. shows() derives the expected colours and the framed thumbnail from them.
struct SlideShows : ViewerTest {
    SlideShows() {
        GetApplicationState().cache = core.cache;
        SetIdleHook([](int) { return KpxCheckForEvents(0) != 0; });
        params.header = {.shown = true, .text = "{II}/{IC} {NAME}"};
        SetForegroundWindow(frame);
        desktop.pump();
    }
    // Both are global, so they mustn't outlast the fixture.
    ~SlideShows() override {
        SetIdleHook({});
        GetApplicationState().cache = nullptr;
    }

    // Adds a slide for each letter, each with its own colour.
    void add(const std::string& names) {
        for (const char name : names)
            slides.append(picture(std::string(1, name) + ".jpg", colorFor(name)));
    }
    // Gives 'a' (0, 200, 90) and 'e' (160, 80, 90). The values stay within 0 to 255 for the
    // letters a to g.
    static COLORREF colorFor(char name) { return RGB(40 * (name - 'a'), 200 - 30 * (name - 'a'), 90); }
    std::string listed() const {
        std::string names;
        for (const auto* node = slides.GetFirst(); node; node = slides.GetNext(node))
            names += path::baseName(node->item.path);
        return names;
    }

    // ---- the script ----
    struct Part {
        std::string what;
        std::function<void()> action;
        std::function<bool()> until;
        // 0 until the action has been started; afterwards the start of the time limit in follow().
        uint64_t begun = 0;
    };
    // Adds a step to the script. The next step begins when its `until` returns true; until then, the clock advances.
    // The last step doesn't have a condition.
    Part& then(const std::string& what, std::function<void()> action) {
        // The reference lets the caller set `until` afterwards. Without it, the part counts as
        // done as soon as its action starts.
        return parts.emplace_back(Part{what, std::move(action)});
    }
    void thenWait(const std::string& what, std::function<bool()> until) {
        then(what, [] {}).until = std::move(until);
    }
    // The caption is the one expected after the key has taken effect. It is captured by value,
    // because the script runs long after this call has returned.
    void thenPress(int key, const std::string& caption) {
        then("key " + std::to_string(key) + " " + caption, [=, this] { desktop.press(key); }).until = [=, this] {
            return shows(caption);
        };
    }
    // Needs at least one part, since follow() looks at the front of the queue. The result is empty
    // if the last slide shown was deleted.
    std::string run() {
        follow();
        const std::string last = RunSlideShow(context, slides, params);
        EXPECT_TRUE(parts.empty()) << "over before: " << parts.front().what;
        return path::baseName(last);
    }
    // Does one thing per call: starts a part, finishes it, gives up or lets time pass. Then it
    // queues itself again if parts are left. Working in such small turns lets the show handle its
    // messages in between.
    void follow() {
        desktop.later([this] {
            Part& part = parts.front();
            if (!part.begun) {
                // A test may call run() twice, so the window is looked up again when the earlier
                // one is gone.
                if (!IsWindow(show)) show = GetForegroundWindow();
                part.begun = GetTickCount64();
                // Copied, because pop_front() destroys the part and its function before the call.
                const auto action = part.action;
                if (!part.until) parts.pop_front();
                action();
            } else if (part.until()) {
                parts.pop_front();
            } else if (GetTickCount64() - part.begun > 60'000) {
                ADD_FAILURE() << "never came: " << part.what << ", but " << caption();
                parts.clear();
                // WM_DESTROY ends the show, so that run() returns and the test fails instead of
                // hanging.
                DestroyWindow(show);
            } else {
                desktop.pass(tick);
            }
            if (!parts.empty()) follow();
        });
    }

    // ---- visible state ----
    template <typename Type>
    Type* inside() const {
        Type* found = nullptr;
        // Returning false stops the enumeration at the first child of the wanted type.
        EnumChildWindows(show, [&](HWND child) { return !(found = objectOf<Type>(child)); });
        return found;
    }
    std::string caption() const { return GetWindowText(*inside<CSlideCaption>()); }
    // Checks the caption, the picture and, if it is visible, the strip: it must show all remaining slides, with a frame
    // around the current one.
    bool shows(const std::string& wanted) {
        // The last character of the caption names the slide and so its colour. The point lies near
        // the middle of the 1280 x 800 window.
        if (caption() != wanted || !isNear(desktop.pixel(show, {640, 420}), colorFor(wanted.back()))) return false;
        const CSlideStrip& strip = *inside<CSlideStrip>();
        if (!strip.IsShown()) return true;
        // "3/5 c" gives index 2. This takes one digit, so tests need fewer than ten slides.
        const int index = wanted[0] - '1';
        const std::string names = listed();
        for (int i = 0; i < int(names.size()); ++i) {
            // The middle of a thumbnail: index 1 is checked at x = 152.
            if (!isNear(desktop.pixel(strip, {i * cell + 50, 50}), colorFor(names[size_t(i)]))) return false;
            // One pixel from the left edge of the cell lies the frame, if there is one.
            const bool isFramed = desktop.pixel(strip, {i * cell + 1, 50}) == RGB(239, 239, 239);
            if (isFramed != (i == index)) return false;
        }
        // Behind the last thumbnail the strip must be black; otherwise a deleted slide would still
        // be there.
        return desktop.pixel(strip, {int(names.size()) * cell + 50, 50}) == RGB(0, 0, 0);
    }

    std::deque<Part> parts;
    SlideList slides;
    SlideShowParams params;
    HWND show = nullptr;
};

TEST_F(SlideShows, ListCaptionAndStripStayInStep) {
    add("abcde");
    params.stripShown = true;
    params.startIndex = 1;
    // With the focus in the strip, the following keys only work because Run() redirects them to
    // the viewer.
    then("focus inside", [this] { SetFocus(*inside<CSlideStrip>()); }).until = [this] { return shows("2/5 b"); };
    thenPress(VK_SPACE, "3/5 c");
    thenPress(VK_DELETE, "3/5 c");
    thenPress(VK_ESCAPE, "3/5 c"); // closes only the question
    thenPress(VK_DELETE, "3/5 c");
    // Confirms the question. Slide d moves up to the place of c, so the position stays 3 while the
    // count drops to 4.
    thenPress(VK_RETURN, "3/4 d");
    thenPress(VK_HOME, "1/4 a");
    thenPress(VK_LEFT, "1/4 a");
    then("click", [this] {
        desktop.click(*inside<CSlideStrip>(), {3 * cell + 50, 50});
    }).until = [this] { return shows("4/4 e"); };
    thenPress(VK_DELETE, "4/4 e");
    // Nothing follows e, so the show falls back to the new last slide, d.
    thenPress(VK_RETURN, "3/3 d");
    then("wheel", [this] { desktop.wheel(show, {600, 500}, 120); }).until = [this] { return shows("2/3 b"); };
    // Going on from the last slide ends the show, as params.loop isn't set here.
    then("the end", [this] { desktop.press(VK_END), desktop.press(VK_RIGHT); });
    EXPECT_EQ(run(), "d");
    EXPECT_EQ(listed(), "abd");
    EXPECT_FALSE(fileExists(disk.path + "/c.jpg"));
    EXPECT_TRUE(fileExists(disk.path + "/d.jpg"));
}

TEST_F(SlideShows, WhoDeletesAllHasSeenTheEnd) {
    const std::string link = disk.path + "/link.jpg";
    add("a");
    const std::string target = slides.GetFirst()->item.path;
    std::filesystem::create_symlink(target, link);
    // The slide is shown by its path, but deleteSlide() passes GetItem() to the file operation, so
    // the link must go and the picture must remain.
    slides.GetFirst()->item.item = link;
    thenPress(VK_DELETE, "1/1 a");
    then("confirm", [this] { desktop.press(VK_RETURN); });
    EXPECT_EQ(run(), "");
    // The list is empty now. No script is needed, since the show ends at once when there is no
    // first slide.
    EXPECT_EQ(RunSlideShow(context, slides, params), "");
    EXPECT_FALSE(std::filesystem::is_symlink(link)) << "what stood in the folder goes";
    EXPECT_TRUE(fileExists(target)) << "what it led to stays";
}

TEST_F(SlideShows, SlidesAdvanceUnlessTheUserHoldsThem) {
    add("abc");
    params.loop = true;
    params.advanceDelay = 1000;
    uint64_t since = 0;
    const auto now = [this] { return desktop.milliseconds(); };
    // The assignment in the condition records the time at which the slide was first seen; it
    // counts as true because the time isn't 0.
    thenWait("first", [&] { return shows("1/3 a") && (since = now()); });
    thenWait("second", [this] { return caption() == "2/3 b"; });
    // Counting begins with a tick, and onTick() requires more than 1000 ms, so the change comes
    // with the tick at 1100.
    then("in time", [&] { EXPECT_NEAR(double(now() - since), 1100, 150); }).until = [this] { return shows("2/3 b"); };
    thenPress(VK_PAUSE, "2/3 b");
    then("long pause", [&] { since = now(); }).until = [&] { return now() - since > 5000; };
    thenPress(VK_PAUSE, "2/3 b");
    // Ending the pause sets countedSince to 0. The five seconds of the pause don't count, and the
    // slide is shown for its whole delay again.
    then("full time", [&] { since = now(); }).until = [this] { return caption() == "3/3 c"; };
    then("again", [&] { EXPECT_GT(now() - since, 900U); }).until = [this] { return caption() == "1/3 a"; };
    then("menu", [this] { desktop.click(show, {600, 500}, 2); });
    // An open menu must hold the slide as a pause does, here for five times its delay.
    then("open menu", [&] { since = now(); }).until = [&] { return now() - since > 5000; };
    thenPress(VK_ESCAPE, "1/3 a");
    then("end", [this] { desktop.press(VK_ESCAPE); });
    EXPECT_EQ(run(), "a");
}

TEST_F(SlideShows, DeleteTakesWhatTheUserHasLookedAt) {
    add("abcd");
    params.advanceDelay = 2000;
    thenWait("second", [this] { return caption() == "2/4 b"; });
    then("pressed just before, but handled now", [this] {
        // The key gets a time 200 ms in the past, before the change to b. That is within
        // timeToNotice, so deleteSlide() goes back to a and asks about that.
        const auto time = uint32_t(desktop.milliseconds()) - 200;
        hostClient().key(uint64_t(show), {.virtualKey = VK_DELETE, .down = true, .time = time});
        desktop.releaseKey(VK_DELETE);
    }).until = [this] { return shows("1/4 a"); };
    thenPress(VK_ESCAPE, "1/4 a"); // closes the question
    thenWait("second again", [this] { return caption() == "2/4 b"; });
    // Pressed right after the change, this still means a, which is deleted by the next key.
    thenPress(VK_DELETE, "1/4 a");
    thenPress(VK_RETURN, "1/3 b");
    uint64_t since = 0;
    thenWait("third", [&] { return caption() == "2/3 c" && (since = desktop.milliseconds()); });
    // More than the 500 ms of timeToNotice, but less than the delay of 2000, so Delete now means c
    // itself.
    thenWait("a second later", [&] { return desktop.milliseconds() - since > 1000; });
    thenPress(VK_DELETE, "2/3 c");
    thenPress(VK_RETURN, "2/2 d");
    then("end", [this] { desktop.press(VK_ESCAPE); });
    run();
    EXPECT_EQ(listed(), "bd");
}

TEST_F(SlideShows, AWindowThatTheDesktopActivatesComesInFront) {
    add("a");
    // Both windows cover this point near the corner of the main window, so the one found there is
    // in front.
    const auto isInFront = [this](HWND window) {
        const RECT place = GetWindowRect(frame);
        return GetTopLevel(WindowFromPoint({place.left + 5, place.top + 5})) == window;
    };
    thenWait("first", [this] { return shows("1/1 a"); });
    then("the focus goes first", [this] { desktop.activateOther(); }).until = [] { return !GetActiveWindow(); };
    then("main window", [this] {
        SetActiveWindow(frame);
        // Puts the window where onFocusLost() would have left it. The next tick must notice that
        // it is active and raise it above the show.
        SetWindowPos(frame, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE); // as it was lowered
    }).until = [=, this] { return isInFront(frame); };
    then("back", [this] { SetForegroundWindow(show); }).until = [=, this] { return isInFront(show); };
    then("end", [this] { desktop.press(VK_ESCAPE); });
    EXPECT_EQ(run(), "a");
}

TEST_F(SlideShows, GoOnWhenASlideNeverComes) {
    // This program never finishes, so isReady stays false and onTick() waits for mostPatience, 30
    // seconds, instead of the delay of one second.
    ASSERT_TRUE(replaceFile(disk.path + "/endless.ps", "%!PS\n{} loop\n"));
    slides.append(disk.path + "/endless.ps");
    add("b");
    params.advanceDelay = 1000;
    thenWait("next", [this] {
        // The picture is loaded in real time, but the clock of the desktop in memory is much faster, so slow it down.
        if (caption() == "2/2 b") std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return shows("2/2 b");
    });
    then("end", [this] { desktop.press(VK_ESCAPE); });
    EXPECT_EQ(run(), "b");
}

// Returns a sound file with one second of silence: 8000 samples of 8 bits.
std::string silence() {
    const auto number = [](uint32_t value, size_t bytes) {
        return std::string(reinterpret_cast<char*>(&value), bytes);
    };
    // The RIFF size of 8036 is 4 for "WAVE", 24 for the format chunk, 8 for the header of the data
    // and 8000 samples. Unsigned 8-bit samples have their zero line at 0x80.
    return "RIFF" + number(8036, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(8000, 4) +
           number(8000, 4) + number(1, 2) + number(8, 2) + "data" + number(8000, 4) + std::string(8000, '\x80');
}

TEST_F(SlideShows, AudioNotesAreHeardToTheirEnd) {
    if (!mediaAvailable()) GTEST_SKIP() << "built without media";
    add("ab");
    ASSERT_TRUE(replaceFile(disk.path + "/a.WAV", silence()));
    params.sound = true;
    params.advanceDelay = 100;
    // Pictures are loaded and notes are played in real time, so the clock of the desktop in memory mustn't be faster.
    const auto inTrueTime = [] {
        // Sleeps as long as follow() then advances the clock, which keeps both at about the same
        // pace. It must stand first in a condition to run at each check.
        std::this_thread::sleep_for(std::chrono::milliseconds(tick));
        return true;
    };
    thenWait("second", [&] { return inTrueTime() && caption() == "2/2 b"; });
    then("end", [this] { desktop.press(VK_ESCAPE); });
    const uint64_t since = GetTickCount64();
    run();
    // The delay is only 100 ms, so nearly all of this time is due to the note of one second.
    EXPECT_GT(GetTickCount64() - since, 800U);

    // A note that is shorter than the slide's time doesn't extend it.
    params.advanceDelay = 1500;
    uint64_t appeared = 0;
    thenWait("first", [&] { return inTrueTime() && shows("1/2 a") && (appeared = desktop.milliseconds()); });
    thenWait("second", [&] { return inTrueTime() && caption() == "2/2 b"; });
    then("end", [&] {
        // The slide's time runs on during the note: the change is due at about 1600 ms. If it
        // began after the note, it would take about 2500.
        EXPECT_LT(desktop.milliseconds() - appeared, 1900U);
        desktop.press(VK_ESCAPE);
    });
    run();
}

TEST_F(SlideShows, ItCoversEverythingButWhatTheUserGoesTo) {
    add("ab");
    params.cursorHideDelay = 1000;
    const auto isOnTop = [this] { return desktop.surface(show)->options.topMost; };
    then("covers", [] { EXPECT_TRUE(IsAnythingModal()) << "cards would be offered over it"; }).until = [&] {
        return isOnTop() && GetWindowRect(show) == RECT{0, 0, 1280, 800};
    };
    then("pointer rests", [this] { desktop.moveTo(show, {600, 500}); }).until = [this] { return desktop.cursor == -1; };
    then("pointer moves", [this] { desktop.moveTo(show, {610, 500}); }).until = [this] { return desktop.cursor != -1; };
    then("other program", [this] { desktop.activateOther(); }).until = [&] {
        const auto pile = desktop.pile();
        // onFocusLost() puts the show on top of the main window; the pile is listed from the
        // bottom, so the main window comes first.
        return !isOnTop() && std::ranges::find(pile, uint64_t(HWND(frame))) < std::ranges::find(pile, uint64_t(show));
    };
    then("back", [this] { desktop.activateOther(false); }).until = isOnTop;
    then("pointer rests", [this] { desktop.moveTo(show, {600, 500}); }).until = [this] { return desktop.cursor == -1; };
    then("end", [this] { desktop.press(VK_ESCAPE); });
    run();
    // The show has ended with the pointer hidden, and the pointer must come back over other
    // windows.
    desktop.moveTo(frame, {20, 20});
    EXPECT_NE(desktop.cursor, -1);
}

TEST_F(SlideShows, AProgramThatEndsTakesTheShowAlong) {
    add("ab");
    then("quit", [] { PostQuitMessage(0); });
    EXPECT_EQ(run(), "a");
    // The loop of the show ends on WM_QUIT but must leave it in the queue for the loop outside.
    MSG message;
    EXPECT_TRUE(PeekMessage(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
    then("close", [this] { desktop.close(show); });
    EXPECT_EQ(run(), "a");
    // Closing the window ends only the show, so no WM_QUIT may be left this time.
    EXPECT_FALSE(PeekMessage(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
}
} // namespace
