// Keeps the controls of a resizable dialog in place when its size changes.
#pragma once

#include <vector>

#include "platform/base/types.h"

class CAnchorLayout {
public:
    enum Anchor { Near, Far, Half }; // the left or top edge, the right or bottom edge, or half of the parent's growth
    enum Option : unsigned { Plain = 0, Invalidate = 1, EraseGround = 2 };

    // To be called for all controls while the parent still has its initial size.
    bool AddControl(HWND control, Anchor left, Anchor top, Anchor right, Anchor bottom, unsigned options = Plain);
    bool RemoveControl(HWND control);
    void RemoveAll() { entries.clear(); }
    void Reposition(HWND parent) const;

private:
    struct Entry {
        HWND control;
        Anchor left, top, right, bottom;
        RECT offsets; // of the control's edges from their anchors
        unsigned options;
    };
    std::vector<Entry> entries;
    RECT registered; // the parent's client area when the last control was added
};
