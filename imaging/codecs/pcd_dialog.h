// Photo CD files contain the picture in several sizes. This dialog asks which one to open.
#pragma once

#include "imaging/core/codec.h"

struct PcdChoice {
    int resolutions = 0; // before: a bit for each available size; afterwards: the chosen size
    int depth = 24;      // 24, 8, or 9 for grey
    bool upright = false;
};

// If the user cancels or the dialog is missing, chooses the base size in full colour.
void ChoosePcdResolution(HWND parent, PcdChoice& choice);
