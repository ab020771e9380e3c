// Composes the picture of an animation at a given frame. Each frame changes only parts of the previous one, so stepping
// forward is fast, and stepping back begins at the first frame.
#pragma once

#include <memory>

#include "browser_core/events.h"

class FrameCanvas {
public:
    virtual ~FrameCanvas();
    FrameCanvas(const FrameCanvas&) = delete;
    FrameCanvas& operator=(const FrameCanvas&) = delete;
    HIMAGE Compose(int frame); // the canvas keeps the ownership of the image

protected:
    explicit FrameCanvas(HIMAGE canvas) // takes ownership of the image
        : canvas(canvas) {}
    virtual void clear() = 0;
    virtual void add(int frame) = 0;
    const HIMAGE canvas;

private:
    int last = -1;
};
