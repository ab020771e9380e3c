// Determines when the frames of an animation are shown. Delays don't add up: after a late frame, the next one is shown
// for a shorter time.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

class FrameClock {
public:
    static constexpr int forever = -1;

    FrameClock(std::vector<int> delays, int loops) // delays: in milliseconds; loops: total number of runs
        : delays(std::move(delays))
        , loops(loops)
        , loopsLeft(loops) {}

    void Start() { isTiming = false; } // restarts the current frame's time with the next Tick()
    bool Tick(uint32_t now);           // returns whether the frame has changed; `now` may wrap around
    bool Show(int frame);              // clamps the index; returns whether the frame has changed
    void Rewind();                     // to the first frame; restores the number of loops

    int GetFrame() const { return current; }
    int GetCount() const { return int(delays.size()); }
    bool IsFinished() const { return loopsLeft == 0 && current == GetCount() - 1; }

private:
    int next();

    const std::vector<int> delays;
    const int loops;
    int loopsLeft;
    int current = 0;
    bool isTiming = false;
    uint32_t shownAt = 0; // when the current frame should have been shown
};
