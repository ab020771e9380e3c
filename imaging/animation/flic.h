// Reads FLIC animations (.fli, .flc) frame by frame. A stream may be used by one thread at a time.
#pragma once

#include "platform/base/types.h"

// The part of an open animation that callers may read.
struct FLICSTREAM {
    bool paletteChanged = true; // whether the last frame, or the return to the start, has changed it
    int frameCount = 0, currentFrame = 0;
    int width = 0, height = 0;
    uint32_t delay = 20; // milliseconds
};

#pragma GCC visibility push(default)

extern "C" {
// 0 = done, -1 = can't be opened or read, 1 = not a FLIC file, 2 = not 8 bits.
int FLICFileOpen(FLICSTREAM** out, const char* path);
int FLICFileRelease(FLICSTREAM* flic); // flic may be null
// Returns 0, or 1 if there is no frame. After the last frame, the animation goes on with the second one, since the data
// at the end of the file lead back to the first.
int FLICStreamGetNextFrame(FLICSTREAM* flic);
int FLICStreamSetCurFrame(FLICSTREAM* flic); // returns to the start, whatever frame was set before
// Copies the frame into an image of 8 bits and the same size; returns -1 for other images.
int FLICStreamFillImage8(FLICSTREAM* flic, HIMAGE image, int paletteOnlyWhenChanged);
}

#pragma GCC visibility pop
