// Photo CD files hold one picture in several sizes: which one is to be opened?
#pragma once

#include "imaging/core/codec.h"

struct PcdChoice {
    int resolutions = 0; // a bit for each; afterwards the chosen one
    int depth = 24;      // 24, 8, or 9 for grey
    bool upright = false;
};

// Cancelling gives the base size in full colour, and so does a missing dialog.
void ChoosePcdResolution(HWND parent, PcdChoice& choice);
