// FLIC animations (.fli, .flc), played frame by frame. One thread at a time.
#pragma once

#include "platform/base/types.h"

// What a caller may read of an open animation.
struct FLICSTREAM {
    bool paletteChanged = true; // by the last frame, or by starting again
    int frameCount = 0, currentFrame = 0;
    int width = 0, height = 0;
    uint32_t delay = 20; // milliseconds
};

#pragma GCC visibility push(default)

extern "C" {
int FLICFileOpen(FLICSTREAM** out, const char* path); // 0; -1 no such file, 1 no FLIC file, 2 not 8 bits
int FLICFileRelease(FLICSTREAM* flic);                // null is fine
// 0; 1 when there is no frame. Behind the last one comes the second: the file's last data lead back to the first.
int FLICStreamGetNextFrame(FLICSTREAM* flic);
int FLICStreamSetCurFrame(FLICSTREAM* flic); // back to the start
// Into an image of 8 bits and the same size; -1 for others.
int FLICStreamFillImage8(FLICSTREAM* flic, HIMAGE image, int paletteOnlyWhenChanged);
}

#pragma GCC visibility pop
