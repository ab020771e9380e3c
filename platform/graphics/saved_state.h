// Colours, clip, mapping and objects of a context are as before at the end of the block.
#pragma once

#include "platform/graphics/gdi.h"

class SavedState {
public:
    explicit SavedState(HDC dc)
        : dc(dc)
        , state(SaveDC(dc)) {}
    ~SavedState() { RestoreDC(dc, state); }
    SavedState(const SavedState&) = delete;
    SavedState& operator=(const SavedState&) = delete;

private:
    HDC dc;
    int state;
};
