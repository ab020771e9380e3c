// When which frame of an animation is due. It keeps time on the whole: a frame that came late makes the next one
// shorter.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

class FrameClock {
public:
    static constexpr int forever = -1;

    FrameClock(std::vector<int> delays, int loops) // milliseconds; how often it is played in all
        : delays(std::move(delays))
        , loops(loops)
        , loopsLeft(loops) {}

    void Start() { isTiming = false; } // the frame gets its whole time from the next tick on
    bool Tick(uint32_t now);           // true: another frame. Times may wrap around
    bool Show(int frame);              // nearest that exists; true: another one
    void Rewind();                     // with all its loops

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
    uint32_t shownAt = 0; // when the current frame was due
};
