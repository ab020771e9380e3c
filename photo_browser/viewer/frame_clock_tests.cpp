// Tests which frame is shown at what time.
#include <gtest/gtest.h>

#include "photo_browser/viewer/frame_clock.h"

namespace {
// Returns the frames in the order in which they are shown, with ticks every 25 ms; "." for the end.
std::string play(FrameClock& clock, uint32_t milliseconds) {
    std::string shown = std::to_string(clock.GetFrame());
    clock.Start();
    for (uint32_t now = 5000; now <= 5000 + milliseconds; now += 25)
        if (clock.Tick(now)) shown += std::to_string(clock.GetFrame());
    return shown + (clock.IsFinished() ? "." : "");
}

TEST(FrameClock, PlaysItsLoopsAndThenStaysOnTheLastFrame) {
    const struct {
        int loops;
        const char *first, *again;
    } cases[] = {{1, "012.", "012."}, {2, "012012.", "012012."}, {FrameClock::forever, "01201201201", "01201201201"}};
    for (const auto& wanted : cases) {
        FrameClock clock({100, 100, 100}, wanted.loops);
        EXPECT_EQ(play(clock, 1000), wanted.first);
        clock.Rewind();
        EXPECT_EQ(play(clock, 1000), wanted.again);
    }
}

TEST(FrameClock, KeepsTimeOnTheWhole) {
    const auto framesIn = [](int delay, int tick, uint32_t milliseconds) {
        FrameClock clock(std::vector<int>(2000, delay), 1);
        for (uint32_t now = 0; now <= milliseconds; now += uint32_t(tick))
            clock.Tick(now);
        return clock.GetFrame();
    };
    EXPECT_EQ(framesIn(100, 25, 10'000), 100);
    EXPECT_EQ(framesIn(110, 25, 11'000), 100); // the delay isn't a multiple of the tick
    EXPECT_EQ(framesIn(10, 25, 10'000), 1000); // several frames in each tick
}

TEST(FrameClock, DoesNotRushThroughWhatWasMissed) {
    FrameClock clock(std::vector<int>(100, 100), 1);
    clock.Tick(1000);
    clock.Tick(60'000);
    EXPECT_EQ(clock.GetFrame(), 1);
    clock.Tick(60'050);
    EXPECT_EQ(clock.GetFrame(), 1);
    clock.Tick(60'100);
    EXPECT_EQ(clock.GetFrame(), 2);
}
} // namespace
