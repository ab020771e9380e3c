// The picture of an animation at one of its frames. Each frame only changes the one before, so going on is quick, and
// going back starts at the first.
#pragma once

#include <memory>

#include "browser_core/events.h"

class FrameCanvas {
public:
    virtual ~FrameCanvas();
    FrameCanvas(const FrameCanvas&) = delete;
    FrameCanvas& operator=(const FrameCanvas&) = delete;
    HIMAGE Compose(int frame); // stays the canvas's own

protected:
    explicit FrameCanvas(HIMAGE canvas) // becomes its own
        : canvas(canvas) {}
    virtual void clear() = 0;
    virtual void add(int frame) = 0;
    const HIMAGE canvas;

private:
    int last = -1;
};
