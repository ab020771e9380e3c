// Saves the state of a context and restores it at the end of the scope.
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
